/*
 * Tests the picture preview and how compressImage treats pictures that it can't redraw.
 * createImageBitmap is replaced by versions that fail or hang, so the pictures reach the fallback,
 * where the image's decode method decides whether a file can still be shown.
 */
import { waitFor } from '@testing-library/dom'
import { expect, test, vi } from 'vitest'
import { openApp } from '~/test/app'
import { compressImage, previewImages } from './media'

async function readContent(file: File) {
  const bytes = new Uint8Array(await file.arrayBuffer())
  return { bytes, text: new TextDecoder('latin1').decode(bytes) }
}

test('the preview begins with the picture that the user has opened', async () => {
  await openApp()
  void previewImages(['/1.jpg', '/2.jpg', '/3.jpg'], 1)
  await waitFor(() => expect(document.querySelector('.van-image-preview__index')?.textContent).toBe('2 / 3'))
})

test('an SVG is refused, since it could block the phones that show it', async () => {
  await expect(compressImage(new File(['<svg/>'], 'me.svg', { type: 'image/svg+xml' }))).rejects.toThrow('不支持SVG图片')
})

test('a picture that can\'t be redrawn loses only the place where it was taken; one that nobody could see is refused', async () => {
  const canShow = vi.fn(async () => {})
  vi.stubGlobal('createImageBitmap', async () => { throw new Error('damaged') })
  HTMLImageElement.prototype.decode = canShow
  // Six 16-bit numbers make one entry of 12 bytes. The zeros are the upper halves of the 32-bit
  // count and value.
  const entry = (tag: number, type: number, count: number, value: number) => [tag, type, 0, count, 0, value]
  const latitude = [0, 30, 0, 1, 0, 12, 0, 1, 0, 38, 0, 1]
  // Offsets count from 0x4D4D. The header takes 8 bytes and the first table 2 + 12 + 4 = 18, so
  // the place table starts at 26. Its own 18 bytes put the latitude at 44, and three values of 8
  // bytes end it at 68.
  const tables = [0x4D4D, 42, 0, 8, 1, ...entry(0x8825, 4, 1, 26), 0, 0, 1, ...entry(2, 5, 3, 44), 0, 0, ...latitude]
  const cameraData = new Uint8Array(tables.flatMap(number => [number >> 8, number & 255]))
  const parts = [new Uint8Array([0x89]), 'PNG Exif\0\0', cameraData, '<x exif:GPSLatitude="30,12.6N" tiff:Model="M1"/>pixels']
  const file = new File(parts, '1.png', { type: 'image/png' })
  const { bytes, text } = await readContent((await compressImage(file))!)
  // Values are overwritten in place, so the file keeps its length.
  expect(bytes).toHaveLength(file.size)
  expect(text).toMatch(/^.PNG Exif.*<x exif:GPSLatitude=" {8}" tiff:Model="M1"\/>pixels$/s)
  // The camera data starts after 1 + 10 = 11 bytes. In it, the entry at 28 to 40 and the latitude
  // at 44 to 68 are cleared; the four bytes between them were zero already.
  expect(bytes.slice(11 + 28, 11 + 68)).toEqual(new Uint8Array(40))

  const refusal = '无法显示这张图片，请上传它的截图'
  canShow.mockRejectedValue(new Error('damaged'))
  // Only results are remembered as ready, so the same file goes through the whole check again.
  await expect(compressImage(file)).rejects.toThrow(refusal)
  // These bytes match no common kind, so the file is refused without a try to show it.
  await expect(compressImage(new File(['scan'], '1.jpg', { type: 'image/jpeg' }))).rejects.toThrow(refusal)
})

test('photos are opened one after another, without those that the user has removed; one that never loads doesn\'t stop the others', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const opened: string[] = []
  let fail = () => {}
  vi.stubGlobal('createImageBitmap', ({ name }: File) => {
    opened.push(name)
    // Each opened picture replaces fail, so the call below ends the damaged one, the only one
    // opened by then.
    return new Promise((_, reject) => (fail = () => reject(new Error('damaged'))))
  })
  HTMLImageElement.prototype.decode = async () => { throw new Error('damaged') }
  const [damaged, removed] = ['damaged', 'removed', 'hanging', 'last'].map(name =>
    compressImage(new File([new Uint8Array([0x89]), 'PNG Exif'], name, { type: 'image/png' }), () => name !== 'removed'))
  await vi.advanceTimersByTimeAsync(1000)
  expect(opened).toEqual(['damaged'])
  fail()
  await expect(damaged).rejects.toThrow('无法显示这张图片')
  expect(await removed).toBeUndefined()
  await vi.advanceTimersByTimeAsync(1000)
  expect(opened).toEqual(['damaged', 'hanging'])
  // The hanging picture holds up the queue for only 20 seconds, although its own limit is 120.
  await vi.advanceTimersByTimeAsync(20_000)
  expect(opened).toEqual(['damaged', 'hanging', 'last'])
  vi.useRealTimers()
})
