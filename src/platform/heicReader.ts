/** Runs in a worker. Its file holds little more than the library, which must stay a file of its own because of its licence (LGPL). */
import loadLibrary from 'libheif-js/libheif-wasm/libheif-bundle.mjs'

async function draw(photo: Blob) {
  const library = loadLibrary()
  const file = library.heif_context_alloc()
  library.heif_context_read_from_memory(file, await photo.arrayBuffer())
  // The library also turns the picture upright.
  const { channels: [{ data, stride, width, height }] } = await library.heif_js_decode_image2(
    library.heif_js_context_get_primary_image_handle(file),
    library.heif_colorspace.heif_colorspace_RGB, library.heif_chroma.heif_chroma_interleaved_RGBA,
  )
  const pixels = new Uint8ClampedArray(data.buffer, data.byteOffset, stride * height)
  return createImageBitmap(new ImageData(pixels, stride / 4, height), 0, 0, width, height)
}

self.onmessage = async ({ data: photo }) => {
  try {
    const picture = await draw(photo)
    postMessage(picture, { transfer: [picture] })
  } catch (error) {
    console.warn('a HEIC photo can\'t be drawn', error)
    postMessage(undefined)
  }
}
postMessage('ready')
