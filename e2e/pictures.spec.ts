/*
 * Uploads real, damaged, huge and turned pictures and checks what the fields show and what arrives
 * on the server. Most tests open the repair form with `openRepair`, choose files, and tell
 * pictures that are still on the phone from uploaded ones by whether their address starts with
 * `blob`. The contents are then examined in the browser by drawing a picture on a canvas, or read
 * as bytes. Tests about bad moments cut the network, hold back the HEIC reader or delete the
 * chosen file, and the order matters there: the app must have reached a certain step before the
 * file goes.
 */
import type { Locator, Page } from '@playwright/test'
import { readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { expect, holdUploads, photo, topPage, signInAs, test } from './app.ts'

/** Taken upright, with its place, by a phone that stores photos as HEIC, which Chromium can't draw. Its top right corner is red. */
const heic = readFileSync(new URL('photo.heic', import.meta.url))
/**
 * `namedJpeg` has HEIC content under a JPEG name and type, so the app can't rely on either.
 * `damaged` keeps only the first 1000 bytes.
 */
const files = {
  heic: { name: 'IMG_1.heic', mimeType: 'image/heic', buffer: heic },
  namedJpeg: { name: 'IMG_2.jpg', mimeType: 'image/jpeg', buffer: heic },
  damaged: { name: 'IMG_3.heic', mimeType: 'image/heic', buffer: heic.subarray(0, 1000) },
}

async function openRepair(page: Page) {
  const top = topPage(page)
  await signInAs(page, '13800000001')
  await page.goto('/#/pagespropertyServices/repairRequest/repairRequest')
  await expect(top.getByText('添加照片')).toBeVisible()
  // Previews from the phone have a `blob:` address, so `sent` finds only pictures that have
  // another one, which they get after the upload.
  return { input: top.locator('input[type=file]'), sent: top.locator('.van-uploader__preview img:not([src^=blob])') }
}

test('pictures have loaded before the user swipes or scrolls to them', async ({ page }) => {
  const top = topPage(page)
  await signInAs(page, '13800000001')
  for (const [path, count] of [['pages/home/home', 20], ['pagesneighborhood/usedMarket/list', 15]] as const) {
    await page.goto(`/#/${path}`)
    const pictures = top.locator('.me-image img')
    const states = () => pictures.evaluateAll((all: HTMLImageElement[]) => all.map(({ complete }) => complete))
    // The number must be right first: an empty list doesn't contain `false` either, so the next
    // check would pass before any picture is there.
    await expect.poll(async () => (await states()).length, { message: path }).toBeGreaterThan(count)
    await expect.poll(states, { message: path }).not.toContain(false)
  }
})

test('the start page shows the logo without loading a file for it', async ({ page }) => {
  const loaded: string[] = []
  // Listens before `goto`, so that no early request is missed.
  page.on('request', request => loaded.push(new URL(request.url()).pathname))
  await page.goto('/')
  await topPage(page).waitFor()
  expect(loaded).not.toContain('/icon.svg')
})

/** The right half has random colours, so that the file is large and the app must shrink it. The left half is transparent. */
async function drawHalf(page: Page, width: number, height: number) {
  const drawing = await page.evaluate(([width, height]) => {
    const canvas = Object.assign(document.createElement('canvas'), { width, height })
    const pen = canvas.getContext('2d')!
    const noise = pen.createImageData(width / 2, height)
    // Each pixel has four numbers, and the fourth is its opacity. Index 3, 7, 11 and so on get
    // 255, the others a random colour. With a width of 800 the noise covers x from 400 to 799, and
    // the rest of the canvas stays transparent.
    noise.data.forEach((_, index) => (noise.data[index] = index % 4 === 3 ? 255 : Math.random() * 256))
    pen.putImageData(noise, width / 2, 0)
    // Without an argument the canvas gives a PNG, which keeps the transparency. The part after the
    // comma is the base64 data.
    return canvas.toDataURL().split(',')[1]
  }, [width, height])
  return { name: 'drawing.png', mimeType: 'image/png', buffer: Buffer.from(drawing, 'base64') }
}

test('the transparent parts of a picture are white after it was uploaded', async ({ page }) => {
  const top = topPage(page)
  await signInAs(page, '13800000001')
  await page.goto('/#/pagespropertyServices/repairRequest/repairRequest')
  await expect(top.getByText('添加照片')).toBeVisible()
  await top.locator('input[type=file]').setInputFiles(await drawHalf(page, 800, 600))
  const sent = top.locator('.van-uploader__preview img:not([src^=blob])')
  await expect(sent).toBeVisible()
  expect(await sent.evaluate(async (picture: HTMLImageElement) => {
    await picture.decode()
    const pen = document.createElement('canvas').getContext('2d')!
    pen.drawImage(picture, 0, 0)
    // The point (100, 100) lies in the transparent left half. A canvas that is saved as JPEG turns
    // such parts black unless something white was painted below them.
    return [...pen.getImageData(100, 100, 1, 1).data]
  })).toEqual([255, 255, 255, 255])
})

test('a long screenshot stays readable after it was uploaded, and no picture tells where it was taken', async ({ page }) => {
  const top = topPage(page)
  await signInAs(page, '13800000001')
  await page.goto('/#/pagespropertyServices/repairRequest/repairRequest')
  await expect(top.getByText('添加照片')).toBeVisible()
  // The long picture is reduced to a width of 1080, which makes its height 8000 × 1080 / 1170 =
  // 7384.6, cut to 7384. It isn't squeezed further for its height, or its text would be too small
  // to read. The low one keeps its size, although it is as wide.
  for (const [height, uploadedSize] of [[8000, [1080, 7384]], [300, [1170, 300]]] as const) {
    const drawing = await page.evaluate((height) => {
      const canvas = Object.assign(document.createElement('canvas'), { width: 1170, height })
      return canvas.toDataURL('image/jpeg').split(',')[1]
    }, height)
    const picture = Buffer.from(drawing, 'base64')
    // With 'latin1' each character becomes one byte. The data goes in directly behind the first
    // two bytes of the JPEG, which mark its start.
    const cameraData = Buffer.from('\xFF\xE1\0\x14Exif\0\0GPS 30.2108', 'latin1')
    await top.locator('input[type=file]').setInputFiles({
      name: 'photo.jpg', mimeType: 'image/jpeg', buffer: Buffer.concat([picture.subarray(0, 2), cameraData, picture.subarray(2)]),
    })
    const sent = top.locator('.van-uploader__preview img:not([src^=blob])').last()
    // Polled, because the size is 0 until the picture has loaded, and in the second round `last()`
    // is still the first picture until the new one is uploaded.
    await expect.poll(() => sent.evaluate(({ naturalWidth, naturalHeight }: HTMLImageElement) => [naturalWidth, naturalHeight]))
      .toEqual(uploadedSize)
    expect(await sent.evaluate(async ({ src }: HTMLImageElement) => (await fetch(src)).text())).not.toContain('GPS')
  }
})

test('a field shows a large photo upright, and only after the app has made it smaller, since the photo itself takes too much memory', async ({ page }) => {
  const { input } = await openRepair(page)
  // The red square is at the top left of a picture that lies on its side. Turned to the right, it
  // has to appear at the top right.
  const drawing = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 4032, height: 3024 })
    const pen = canvas.getContext('2d')!
    pen.fillStyle = '#f00'
    pen.fillRect(0, 0, 1000, 1000)
    return canvas.toDataURL('image/jpeg').split(',')[1]
  })
  const picture = Buffer.from(drawing, 'base64')
  const turnedRight = Buffer.from('\xFF\xE1\0\x22Exif\0\0MM\0*\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0\x06\0\0\0\0\0\0', 'latin1')
  // The upload never ends, so the picture in the field must be the one that the app has made on
  // the phone.
  await page.route('**/oss/upload', () => {})
  await input.setInputFiles({
    name: 'photo.jpg', mimeType: 'image/jpeg', buffer: Buffer.concat([picture.subarray(0, 2), turnedRight, picture.subarray(2)]),
  })
  const shown = topPage(page).locator('.van-uploader__preview img')
  await expect(shown).toBeVisible()
  expect(await shown.evaluate(async (picture: HTMLImageElement) => {
    await picture.decode()
    const pen = document.createElement('canvas').getContext('2d')!
    // A new canvas measures 300 × 150, so the whole picture is squeezed into it. The red square
    // then covers about x 201 to 300 and y 0 to 37, which includes the point (290, 10).
    pen.drawImage(picture, 0, 0, 300, 150)
    const [red, green] = pen.getImageData(290, 10, 1, 1).data
    // Turning makes 3024 × 4032 out of 4032 × 3024, and shrinking it to a height of 1920 gives a
    // width of 1440. The colour limits leave room for the losses of JPEG.
    return { size: [picture.naturalWidth, picture.naturalHeight], isRed: red > 200 && green < 50 }
  })).toEqual({ size: [1440, 1920], isRed: true })
})

/** Chooses a photo that the phone can delete. */
async function choosePhoneFile(input: Locator, { name, buffer }: typeof photo) {
  // Giving the browser a path instead of a buffer lets the returned function take the file away
  // later. The process number keeps parallel runs apart.
  const file = join(tmpdir(), `welmo-${process.pid}-${name}`)
  writeFileSync(file, buffer)
  await input.setInputFiles(file)
  return () => rmSync(file)
}

test('a photo that the phone can\'t read any more leaves the field, and the user learns to choose it again', async ({ page }) => {
  const { input } = await openRepair(page)
  const previews = topPage(page).locator('.van-uploader__preview')
  // While the reader is held back, the HEIC photo can't be finished, so the large photo behind it
  // is still unread when its file is deleted. Both previews must show before that, or the photo
  // might not have been taken at all.
  const loadReader = await holdUploads(page, '**/heicReader*')
  await input.setInputFiles(files.heic)
  const deleteFile = await choosePhoneFile(input, largePhoto)
  await expect(previews).toHaveCount(2)
  deleteFile()
  loadReader()
  await expect(page.getByText('无法读取这张图片，请重新选择')).toBeVisible()
  // Only the deleted photo goes. The HEIC photo, whose reader has now arrived, keeps its place.
  await expect(previews).toHaveCount(1)
})

test('once the user has removed a photo that doesn\'t load, the others upload', async ({ page }) => {
  const { input, sent } = await openRepair(page)
  // The reader is never released here, so the second photo can only go out because the first was
  // removed.
  await holdUploads(page, '**/heicReader*')
  await input.setInputFiles([files.heic, photo])
  await topPage(page).getByRole('button', { name: '取消上传' }).first().click()
  await expect(sent).toHaveCount(1)
})

test('photos that show in a field go out after the network was away, even if the phone has deleted them meanwhile', async ({ page }) => {
  const { input, sent } = await openRepair(page)
  const failed = topPage(page).getByText(/上传失败/)
  await page.context().setOffline(true)
  for (const [index, file] of [photo, largePhoto].entries()) {
    const deleteFile = await choosePhoneFile(input, file)
    // The failure shows that the app has already tried to send the photo. Only then may the file
    // disappear, because the app needs its own copy from that moment on.
    await expect(failed).toHaveCount(index + 1)
    deleteFile()
  }
  await page.context().setOffline(false)
  await expect(sent).toHaveCount(2)
})

test('a photo in a process is sent again even if the phone has deleted it', async ({ page }) => {
  const top = topPage(page)
  await signInAs(page, '13800000006')
  await page.goto('/#/wflow/submit/InitiateProcess?code=leave')
  await top.getByText('病假').click()
  await page.context().setOffline(true)
  const deleteFile = await choosePhoneFile(top.locator('input[type=file]').last(), largePhoto)
  await expect(top.getByText(/上传失败/)).toBeVisible()
  deleteFile()
  await page.context().setOffline(false)
  // Here the user taps the failed photo to send it again, while the repair form sends its photos
  // without a tap.
  await top.getByText(/上传失败/).click()
  await expect(page.getByText('上传图片成功')).toBeVisible()
})

test('a picture that the app has made smaller before stays as it is, because each drawing costs quality', async ({ page }) => {
  const { input, sent } = await openRepair(page)
  async function send(file: { name: string, mimeType: string, buffer: Buffer }, count: number) {
    await input.setInputFiles(file)
    await expect(sent).toHaveCount(count)
    // Fetches the bytes of the newest picture from the server, so that two uploads can be compared
    // exactly. The count has to be reached first, or `last()` would be an older picture.
    return (await page.request.get(await sent.last().evaluate(({ src }: HTMLImageElement) => src))).body()
  }
  const drawing = await drawHalf(page, 2000, 1500)
  const smaller = await send(drawing, 1)
  // Proves that the first upload was really made smaller. Otherwise the comparison below would say
  // nothing about a picture that the app has already processed.
  expect(smaller.length).toBeLessThan(drawing.buffer.length)
  expect((await send({ ...photo, buffer: smaller }, 2)).equals(smaller)).toBe(true)
})

test('a HEIC photo arrives as an upright picture that everybody can see, without its place; a damaged one is refused, the others go out', async ({
  page,
}) => {
  // Records whether the HEIC reader is loaded. An ordinary photo must not cause that download.
  const reader: string[] = []
  page.on('request', request => request.url().includes('heicReader') && reader.push(request.url()))
  const { input, sent } = await openRepair(page)
  await input.setInputFiles(photo)
  await expect(sent).toHaveCount(1)
  expect(reader).toEqual([])

  // The damaged file stands between two good ones, so the last one shows that a refusal doesn't
  // stop the rest. With the earlier photo, 1 + 2 = 3 pictures remain.
  await input.setInputFiles([files.heic, files.damaged, files.namedJpeg])
  await expect(page.getByText('无法显示这张图片，请上传它的截图')).toBeVisible()
  await expect(sent).toHaveCount(3)
  await expect(topPage(page).locator('.van-uploader__preview')).toHaveCount(3)
  // The first picture is the ordinary photo, which has neither this size nor the red corner.
  for (const picture of (await sent.all()).slice(1)) {
    expect(await picture.evaluate(async (picture: HTMLImageElement) => {
      await picture.decode()
      const pen = document.createElement('canvas').getContext('2d')!
      pen.drawImage(picture, 0, 0)
      // The upright picture is 120 wide, so x = 110 is near its right edge, in the corner that is
      // red.
      const [red, green] = pen.getImageData(110, 10, 1, 1).data
      const text = await (await fetch(picture.src)).text()
      return { size: [picture.naturalWidth, picture.naturalHeight], isRed: red > 200 && green < 50, hasCameraData: /exif|gps/i.test(text) }
    })).toEqual({ size: [120, 160], isRed: true, hasCameraData: false })
  }
})

test('a HEIC photo that was chosen without a network goes out by itself when the network is back', async ({ page }) => {
  const { input, sent } = await openRepair(page)
  await page.context().setOffline(true)
  await input.setInputFiles(files.heic)
  await expect(topPage(page).getByText(/上传失败/)).toBeVisible()
  await page.context().setOffline(false)
  // Nothing was tapped in between, so the app itself must have noticed that the network is back.
  await expect(sent).toHaveCount(1)
})

test('the scanner finds a code in a HEIC photo from the album', async ({ page }) => {
  await page.goto('/')
  await page.getByText('扫一扫').click()
  await page.locator('label', { hasText: '相册' }).locator('input').setInputFiles(fileURLToPath(new URL('code.heic', import.meta.url)))
  // Nobody is signed in, so this message can only come after the code was found and understood.
  await expect(page.getByText('请先登录后再扫码绑定邀请关系')).toBeVisible()
})

test('who chooses too many pictures reads how many fit', async ({ page }) => {
  const { input, sent } = await openRepair(page)
  // Of the 7 pictures the first 5 that fit are kept. The surplus doesn't make the app refuse the
  // whole choice.
  await input.setInputFiles(Array(7).fill(photo))
  await expect(page.getByText('最多支持上传5张图片')).toBeVisible()
  await expect(sent).toHaveCount(5)
})

test('a large GIF becomes a still picture, because everybody would load it, and a small one keeps moving', async ({ page }) => {
  const { input, sent } = await openRepair(page)
  const buffer = Buffer.from('R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7', 'base64')
  // The zeros behind the end of the GIF don't change the picture, only the size of the file, so
  // the size alone decides which one becomes a JPEG.
  for (const size of [100, 3_000_000])
    await input.setInputFiles({ name: 'me.gif', mimeType: 'image/gif', buffer: Buffer.concat([buffer, Buffer.alloc(size)]) })
  await expect(sent).toHaveCount(2)
  const types = sent.evaluateAll((all: HTMLImageElement[]) => Promise.all(all.map(async ({ src }) => (await (await fetch(src)).blob()).type)))
  expect(await types).toEqual(['image/gif', 'image/jpeg'])
})

/**
 * The added zeros bring the file above 10 MB, but the picture can still be drawn. The tests
 * further up may use this constant, because they run only after the whole module has been
 * evaluated.
 */
const largePhoto = { ...photo, buffer: Buffer.concat([photo.buffer, Buffer.alloc(15_000_000)]) }
// Each row has a name for the title, the address, and a step that has to come before the field can
// be used. That step does nothing for care.
for (const [name, path, prepare] of [
  ['a process, which allows 10 MB', 'wflow/submit/InitiateProcess?code=leave', (page: Page) => topPage(page).getByText('病假').click()],
  ['care, which stores pictures on the phone', 'pagesSub/store/certificationApplication/apply', () => {}],
] as const) {
  test(`in ${name}, photos are taken that the app can make smaller or draw, and only a damaged one is refused`, async ({ page }) => {
    await signInAs(page, '13800000006')
    await page.goto(`/#/${path}`)
    await prepare(page)
    const input = topPage(page).locator('input[type=file]').last()
    // Unlike `sent`, this also counts pictures with a `blob:` address, since care keeps its
    // pictures on the phone.
    const pictures = topPage(page).locator('.van-uploader__preview img')
    await input.setInputFiles(files.damaged)
    await expect(page.getByText('无法显示这张图片，请上传它的截图')).toBeVisible()
    await expect(pictures).toHaveCount(0)
    for (const file of [largePhoto, files.heic]) await input.setInputFiles(file)
    // The heights identify the pictures and their order: 1 for the large photo, 160 for the
    // upright HEIC photo.
    await expect.poll(() => pictures.evaluateAll((all: HTMLImageElement[]) => all.map(({ naturalHeight }) => naturalHeight))).toEqual([1, 160])
  })
}
