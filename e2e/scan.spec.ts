import { writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import encodeQR from 'qr'
import { findChromium } from '../scripts/chromium.mjs'
import { expect, test } from './app.ts'

/** Makes a film of a QR code. The browser uses the film as its camera. */
function film(text: string) {
  const code = encodeQR(text, 'raw', { ecc: 'medium', border: 4, scale: 10 })
  // `code` is a square grid, so one side gives both width and height. The scale of 10 keeps it
  // even, as the halved colour planes need.
  const size = code.length
  const light = Buffer.from(code.flat().map(dark => dark ? 20 : 235))
  // In 4:2:0 video the two colour planes together take half as many bytes as the brightness plane:
  // 136900 and 68450 for a side of 370. The value 128 means no colour.
  const frame = Buffer.concat([Buffer.from('FRAME\n'), light, Buffer.alloc(size * size / 2, 128)])
  // The process id keeps parallel workers from overwriting each other's film.
  const file = join(tmpdir(), `welmo-code-${process.pid}.y4m`)
  writeFileSync(file, Buffer.concat([Buffer.from(`YUV4MPEG2 W${size} H${size} F10:1 C420\n`), frame, frame]))
  return file
}

const invitation = film('{"type":"invite","code":"WM000002"}')
test.use({
  permissions: ['camera'],
  launchOptions: {
    executablePath: findChromium(),
    args: ['--use-fake-ui-for-media-stream', '--use-fake-device-for-media-stream', `--use-file-for-fake-video-capture=${invitation}`],
  },
})

test('the camera reads a QR code, even if the user allows it only later, in the phone\'s settings', async ({ page }) => {
  await page.addInitScript(() => {
    const { mediaDevices } = navigator
    const { getUserMedia } = mediaDevices
    mediaDevices.getUserMedia = async () => {
      // Puts the real function back before failing, so only the first request is refused and the
      // next one gets the film.
      mediaDevices.getUserMedia = getUserMedia
      throw new DOMException('', 'NotAllowedError')
    }
  })
  await page.goto('/')
  await page.getByText('扫一扫').click()
  await expect(page.getByText('没有相机权限')).toBeVisible()
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await expect(page.getByText('请先登录后再扫码绑定邀请关系')).toBeVisible()
  await expect(page.getByRole('dialog', { name: '扫一扫' })).toBeHidden()
})

test('on a phone held sideways, the scanner shows its text and its buttons', async ({ page }) => {
  await page.addInitScript(() => {
    MediaStreamTrack.prototype.getCapabilities = () => ({ torch: true } as object)
    navigator.mediaDevices.getUserMedia = async () => document.createElement('canvas').captureStream()
  })
  await page.setViewportSize({ width: 568, height: 320 })
  await page.goto('/')
  await page.getByText('扫一扫').click()
  // A ratio of 1 demands that the whole element lies in the viewport; `toBeVisible` would also
  // accept one below the edge.
  for (const text of ['将码放入框内，自动识别', '手电筒', '相册']) await expect(page.getByText(text)).toBeInViewport({ ratio: 1 })
})
