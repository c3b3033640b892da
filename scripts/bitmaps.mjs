async function paint(drawing) {
  const picture = new Image()
  picture.src = `data:image/svg+xml,${encodeURIComponent(drawing)}`
  await picture.decode()
  const canvas = document.createElement('canvas')
  canvas.width = picture.width
  canvas.height = picture.height
  canvas.getContext('2d').drawImage(picture, 0, 0)
  return canvas.toDataURL('image/webp').split(',')[1]
}

/** Turns SVG pictures into bitmaps, because the real server has bitmaps, and phones draw SVG slowly. */
export function bitmaps(browser) {
  const drawn = new Map()
  const drawingPage = browser.newPage()
  async function bitmapOf(address) {
    const answer = await fetch(address, { headers: { accept: 'image/svg+xml' } })
    if (answer.headers.get('content-type') !== 'image/svg+xml') return
    return Buffer.from(await (await drawingPage).evaluate(paint, await answer.text()), 'base64')
  }
  return {
    name: 'bitmaps',
    enforce: 'pre',
    configurePreviewServer: ({ middlewares }) => void middlewares.use('/cdn/', async (request, response, next) => {
      // This is the request of `bitmapOf`, which needs the SVG itself.
      if (request.headers.accept === 'image/svg+xml') return next()
      const address = `http://${request.headers.host}${request.originalUrl}`
      if (!drawn.has(address)) drawn.set(address, bitmapOf(address))
      const bitmap = await drawn.get(address)
      if (!bitmap) return next()
      response.setHeader('Content-Type', 'image/webp')
      response.setHeader('Cache-Control', 'max-age=86400')
      response.end(bitmap)
    }),
  }
}
