import { pageDialogs, toast } from './dialogs'
import { drawHeic } from './heic'
import { lazyComponent } from './lazyComponent'
import { createPageCheck } from './pages/openPages'
import { rejectAfter, wait } from './timers'

const PicturePreview = lazyComponent(() => import('./dialogs/PicturePreview.vue'))
const VideoScreen = lazyComponent(() => import('./dialogs/VideoScreen.vue'))

export async function previewImages(images: string[], start = 0) {
  const list = images.filter(Boolean)
  if (!list.length) return toast('暂无可预览图片')
  await pageDialogs().showPhoneScreen(PicturePreview, { images: list, startPosition: Math.max(0, list.indexOf(images[start])) })
}

export const playVideo = async (video: HTMLVideoElement) => Promise.resolve(video.play()).catch(() => {})

/** An iPhone shows full-screen videos only in its own player. */
type FullScreenVideo = HTMLVideoElement & { webkitEnterFullscreen?: () => void }

/** Settles when the user leaves the full screen. Returns false if the phone has none or ends it at once, as some shells do. */
async function fillScreen(video: FullScreenVideo) {
  if (video.requestFullscreen) await video.requestFullscreen()
  else if (video.webkitEnterFullscreen) video.webkitEnterFullscreen()
  else return false
  const start = performance.now()
  video.controls = true
  await new Promise<void>((resolve) => {
    const changed = () => document.fullscreenElement !== video && resolve()
    video.onfullscreenchange = changed
    video.addEventListener('webkitendfullscreen', changed, { once: true })
  })
  video.controls = false
  return performance.now() - start > 500
}

export async function showFullScreen(video: FullScreenVideo) {
  const { showPhoneScreen } = pageDialogs()
  const isOnTop = createPageCheck()
  if (await fillScreen(video).catch(() => false)) return
  video.pause()
  await showPhoneScreen(VideoScreen, { address: video.currentSrc || video.src })
  if (isOnTop()) void playVideo(video)
}

const ratios = new Map<string, number>()

/** Returns the width divided by the height, or 1 if the picture doesn't load in time. */
export async function pictureRatio(address: string, patience = 1500) {
  const known = ratios.get(address)
  if (known) return known
  const picture = new Image()
  picture.src = address
  const arrived = picture.decode?.().then(() => ratios.set(address, picture.naturalWidth / picture.naturalHeight || 1))
  await Promise.race([arrived?.catch(() => {}), wait(patience)])
  return ratios.get(address) ?? 1
}

export const readFile = async (address: string) => (await fetch(address)).blob()

/** The message tells the user why. The picture mustn't be added, since another try would end in the same way. */
export class RefusedPicture extends Error {}

/**
 * The phone can't read a file that was deleted or changed after the choice, or that is only in its cloud. Sometimes it never answers, or
 * only after it has slept, so a late answer is no reason to refuse the picture.
 */
async function readBytes(file: Blob) {
  const reading = file.arrayBuffer().catch(() => {
    throw new RefusedPicture('无法读取这张图片，请重新选择')
  })
  return new Uint8Array(await rejectAfter(60_000, reading))
}
/** Each byte becomes one character, so that places in the text are places in the file. */
const toText = (bytes: Uint8Array) => new TextDecoder('latin1').decode(bytes)

/** Cameras write the place where a picture was taken into one of these parts. */
const hasCameraData = async (file: File) => /exif|XMP |xmpmeta|adobe\.xmp|Raw profile/i.test(toText(await readBytes(file)))

/** The place is a table of its own in the camera's data. This returns the parts of the file that hold the table and its values. */
function findPlaceTable(bytes: Uint8Array, start: number) {
  const data = new DataView(bytes.buffer, start)
  const isLittle = bytes[start] === 0x49
  const number = (at: number) => data.getUint32(at, isLittle)
  const entriesAt = (table: number) => Array.from({ length: data.getUint16(table, isLittle) }, (_, index) => table + 2 + index * 12)
  const pointer = entriesAt(number(4)).find(entry => data.getUint16(entry, isLittle) === 0x8825)
  if (!pointer) return []
  const sizes = [0, 1, 1, 2, 4, 8, 1, 1, 2, 4, 8, 4, 8]
  return entriesAt(number(pointer + 8)).flatMap((entry) => {
    const size = sizes[data.getUint16(entry + 2, isLittle)] * number(entry + 4)
    return [[start + entry, 12], ...size > 4 ? [[start + number(entry + 8), size]] : []]
  })
}

/** Leaves everything else in the file as it is. */
async function removePlace(file: File) {
  const bytes = await readBytes(file)
  const text = toText(bytes)
  for (const { index } of text.matchAll(/II\*\0\x08\0\0\0|MM\0\*\0\0\0\x08/g)) {
    try {
      for (const [start, size] of findPlaceTable(bytes, index)) bytes.fill(0, start, start + size)
    } catch { /* These bytes only look like a camera's data, or are damaged. */ }
  }
  for (const { index, 0: found, 1: name } of text.matchAll(/(GPS\w+(?:="|>))[^"<]+/g))
    bytes.fill(0x20, index + name.length, index + found.length)
  return new File([bytes], file.name, { type: file.type })
}

/** In pixels. An iPhone can't draw larger pictures. */
const largestArea = 16_000_000

type Size = Record<'width' | 'height', number>
const limitArea = ({ width, height }: Size) => Math.min(1, Math.sqrt(largestArea / (width * height)))

/** A long screenshot stays wide enough to be read. */
const findUploadScale = ({ width, height }: Size) =>
  Math.min(limitArea({ width, height }), Math.max(1920 / Math.max(width, height), 1080 / Math.min(width, height)))

export function drawOnCanvas(picture: HTMLImageElement | ImageBitmap, scale = limitArea(picture)) {
  const canvas = document.createElement('canvas')
  canvas.width = Math.floor(picture.width * scale)
  canvas.height = Math.floor(picture.height * scale)
  const pen = canvas.getContext('2d')!
  pen.drawImage(picture, 0, 0, canvas.width, canvas.height)
  if ('close' in picture) picture.close()
  // If a JPEG is damaged, or too large for the phone, the canvas stays empty without an error.
  else if (!pen.getImageData(canvas.width / 2, canvas.height / 2, 1, 1).data[3]) throw new Error('this JPEG can\'t be drawn')
  // Without a white background, transparent parts would turn black.
  pen.globalCompositeOperation = 'destination-over'
  pen.fillStyle = '#fff'
  pen.fillRect(0, 0, canvas.width, canvas.height)
  return canvas
}

/** The new picture has no camera data. */
async function redraw(file: File, picture: HTMLImageElement | ImageBitmap) {
  const canvas = drawOnCanvas(picture, findUploadScale(picture))
  const drawn = await new Promise<Blob | null>(resolve => canvas.toBlob(resolve, 'image/jpeg', 0.82))
  return drawn && new File([drawn], file.name.replace(/\.\w+$/, '.jpg'), { type: drawn.type })
}

/** The first bytes of JPEG, PNG, WebP and GIF, which every browser can draw, and of HEIC, which only Apple's can. */
const commonKinds = /^(\xFF\xD8|.PNG|RIFF.{4}WEBP|GIF8)/s
const heic = /^.{4}ftyp(hei|hev|mif|msf)/s

const readStart = async (file: File) => toText(await readBytes(file.slice(0, 12)))

/**
 * `createImageBitmap` reads every pixel, and a large photo then takes more memory than a phone has. From an `<img>`, Chrome reads a JPEG
 * only in the size that is drawn, if both sides are multiples of 16. Other JPEGs would take even more memory there, and stop the page for
 * seconds.
 */
async function openJpeg(file: File) {
  const picture = new Image()
  const address = URL.createObjectURL(file)
  try {
    await new Promise((resolve, reject) => Object.assign(picture, { onload: resolve, onerror: reject, src: address }))
    return picture.width % 16 || picture.height % 16 ? await createImageBitmap(file) : picture
  } finally {
    URL.revokeObjectURL(address)
  }
}

/** Returns nothing if the picture can't be drawn. If a part of the app that it needs doesn't load, this rejects as `http` does. */
export async function openPicture(file: File) {
  const start = await readStart(file)
  const open = start.startsWith('\xFF\xD8') ? openJpeg : createImageBitmap
  return open(file).catch(() => heic.test(start) ? drawHeic(file) : undefined)
}

/** Some damaged pictures can't be redrawn, but a part of them shows. */
async function canShow(file: File) {
  const picture = new Image()
  picture.src = URL.createObjectURL(file)
  const isShown = await picture.decode().then(() => true, () => false)
  URL.revokeObjectURL(picture.src)
  return isShown
}

let lastDrawing: Promise<unknown> = Promise.resolve()

/** One after another, because a large photo can take 500 MB of memory. If one never loads, the next waits only 20 seconds for it. */
function drawInTurn<Result>(draw: () => Promise<Result>) {
  const drawn = lastDrawing.then(() => rejectAfter(120_000, draw()))
  lastDrawing = lastDrawing.then(() => rejectAfter(20_000, drawn)).catch(() => {})
  return drawn
}

/** The phone may delete the photo before it is sent. */
const copyFile = async (file: File) => new File([await readBytes(file)], file.name, { type: file.type })

async function redrawPhoto(file: File, isCommon: boolean) {
  const picture = await openPicture(file)
  const drawn = picture && await redraw(file, picture).catch(() => null)
  // Drawing costs quality, so a picture that the app has already made smaller, and stored over a reload, isn't replaced.
  if (drawn) return !isCommon || drawn.size < file.size * 0.9 || await hasCameraData(file) ? drawn : copyFile(file)
  if (isCommon && await canShow(file)) return removePlace(file)
  await readBytes(file) // This tells a damaged picture from one that the phone can't read to its end.
  throw new RefusedPicture('无法显示这张图片，请上传它的截图')
}

const readyPictures = new WeakSet<File>()

/**
 * Makes a large picture smaller, and removes the place where it was taken, which is often the user's home. Everybody's browser can draw the
 * result. Rejects with a `RefusedPicture` if that isn't possible. Returns nothing if the picture isn't needed any more when its turn comes.
 */
export async function compressImage(file: File, isStillNeeded = () => true) {
  if (readyPictures.has(file)) return file
  // SVG pictures aren't allowed, because a harmful one could freeze every phone that shows it.
  if (/svg/i.test(file.type)) throw new RefusedPicture('不支持SVG图片，请换一张')
  // Names and types can be wrong: some phones call a HEIC photo ".jpg".
  const start = await readStart(file)
  const isCommon = commonKinds.test(start)
  if (!file.type.startsWith('image/') && !isCommon && !heic.test(start)) return file
  // Small GIFs keep moving.
  const staysSame = start.startsWith('GIF') && file.size < 2_000_000
    // To search a large file would take a weak phone a second, so the app only does it where it matters.
    || isCommon && file.size < 500_000 && !await hasCameraData(file)
  const picture = staysSame ? await copyFile(file) : await drawInTurn(async () => isStillNeeded() ? redrawPhoto(file, isCommon) : undefined)
  if (picture) readyPictures.add(picture)
  return picture
}

export async function drawPicture(picture: HTMLImageElement, width: number) {
  await picture.decode()
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = width * picture.naturalHeight / picture.naturalWidth
  canvas.getContext('2d')!.drawImage(picture, 0, 0, canvas.width, canvas.height)
  return canvas.toDataURL()
}

/** Tells the user if they have chosen too many pictures. Returns true, so that the first ones are taken. */
export function tellSurplus(chosen: File | File[], maxCount: number, taken = 0) {
  if ([chosen].flat().length + taken > maxCount) toast(`最多支持上传${maxCount}张图片`)
  return true
}

/** Older phones don't report that the user has chosen nothing. Then the promise never settles, so no button may wait for it. */
export const chooseImages = ({ count = 1, onlyCamera = false }) => new Promise<File[]>((resolve) => {
  const input = Object.assign(document.createElement('input'), { type: 'file', accept: 'image/*', multiple: count > 1, hidden: true })
  if (onlyCamera) input.capture = 'environment'
  const answer = () => {
    input.remove()
    const files = [...input.files ?? []]
    tellSurplus(files, count)
    resolve(files.slice(0, count))
  }
  input.addEventListener('change', answer)
  input.addEventListener('cancel', answer)
  // An iPhone may not report the choice if the field isn't in the document.
  document.body.append(input)
  input.click()
})
