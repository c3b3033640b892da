import { expect, topPage, signInAs, test } from './app.ts'

test('pictures have loaded before the user swipes or scrolls to them', async ({ page }) => {
  const top = topPage(page)
  await signInAs(page, '13800000001')
  for (const [path, count] of [['pages/home/home', 20], ['pagesneighborhood/usedMarket/list', 15]] as const) {
    await page.goto(`/#/${path}`)
    const pictures = top.locator('.me-image img')
    const states = () => pictures.evaluateAll((all: HTMLImageElement[]) => all.map(({ complete }) => complete))
    await expect.poll(async () => (await states()).length, { message: path }).toBeGreaterThan(count)
    await expect.poll(states, { message: path }).not.toContain(false)
  }
})

test('the start page shows the logo without loading a file for it', async ({ page }) => {
  const loaded: string[] = []
  page.on('request', request => loaded.push(new URL(request.url()).pathname))
  await page.goto('/')
  await topPage(page).waitFor()
  expect(loaded).not.toContain('/icon.svg')
})

test('the transparent parts of a picture are white after it was uploaded', async ({ page }) => {
  const top = topPage(page)
  await signInAs(page, '13800000001')
  await page.goto('/#/pagespropertyServices/repairRequest/repairRequest')
  await expect(top.getByText('添加照片')).toBeVisible()
  // The picture has random colours, so that its file is large and the app must shrink it.
  const drawing = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 800, height: 600 })
    const pen = canvas.getContext('2d')!
    const noise = pen.createImageData(400, 600)
    noise.data.forEach((_, index) => (noise.data[index] = index % 4 === 3 ? 255 : Math.random() * 256))
    pen.putImageData(noise, 400, 0)
    return canvas.toDataURL().split(',')[1]
  })
  await top.locator('input[type=file]').setInputFiles({
    name: 'drawing.png', mimeType: 'image/png', buffer: Buffer.from(drawing, 'base64'),
  })
  const sent = top.locator('.van-uploader__preview img:not([src^=blob])')
  await expect(sent).toBeVisible()
  expect(await sent.evaluate(async (picture: HTMLImageElement) => {
    await picture.decode()
    const pen = document.createElement('canvas').getContext('2d')!
    pen.drawImage(picture, 0, 0)
    return [...pen.getImageData(100, 100, 1, 1).data]
  })).toEqual([255, 255, 255, 255])
})

test('a long screenshot stays readable after it was uploaded, and no picture tells where it was taken', async ({ page }) => {
  const top = topPage(page)
  await signInAs(page, '13800000001')
  await page.goto('/#/pagespropertyServices/repairRequest/repairRequest')
  await expect(top.getByText('添加照片')).toBeVisible()
  for (const [height, uploadedSize] of [[8000, [1080, 7384]], [300, [1170, 300]]] as const) {
    const drawing = await page.evaluate((height) => {
      const canvas = Object.assign(document.createElement('canvas'), { width: 1170, height })
      return canvas.toDataURL('image/jpeg').split(',')[1]
    }, height)
    const picture = Buffer.from(drawing, 'base64')
    const cameraData = Buffer.from('\xFF\xE1\0\x14Exif\0\0GPS 30.2108', 'latin1')
    await top.locator('input[type=file]').setInputFiles({
      name: 'photo.jpg', mimeType: 'image/jpeg', buffer: Buffer.concat([picture.subarray(0, 2), cameraData, picture.subarray(2)]),
    })
    const sent = top.locator('.van-uploader__preview img:not([src^=blob])').last()
    await expect.poll(() => sent.evaluate(({ naturalWidth, naturalHeight }: HTMLImageElement) => [naturalWidth, naturalHeight]))
      .toEqual(uploadedSize)
    expect(await sent.evaluate(async ({ src }: HTMLImageElement) => (await fetch(src)).text())).not.toContain('GPS')
  }
})
