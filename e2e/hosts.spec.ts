/** The build for real phones, without simulations, in each host. */
import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import encodeQR from 'qr'
import decodeQR from 'qr/decode.js'
import { serviceOrdersOf } from '../sandbox/features/serviceOrders/serviceOrders.ts'
import { addFile } from '../sandbox/ground/oss.ts'
import { tradesOf } from '../sandbox/ground/payments.ts'
import { expect, topPage, signInAs, test as base, withoutReminder } from './app.ts'
import { noReply, simulateShell, userAgents } from './shell.ts'

/**
 * Adds a worker fixture that builds the app into a temporary folder, and points `outDir` at that
 * folder for each test here. The build has up to five minutes of its own, apart from the time
 * limit of the test that happens to need it first.
 */
const test = base.extend<object, { publicBuild: string }>({
  publicBuild: [async ({}, use) => {
    const folder = mkdtempSync(join(tmpdir(), 'welmo-public-'))
    const build = ['run', '--silent', 'public-build', '--', '--outDir', folder, '--emptyOutDir', '--logLevel', 'error']
    // The call blocks until the build ends and throws if it fails, so no test runs against half a
    // build. On Windows `npm` is a command script, which Node can't start without a shell.
    execFileSync('npm', build, { env: { ...process.env, NODE_ENV: 'production' }, shell: process.platform === 'win32', stdio: 'inherit' })
    await use(folder)
    // What follows `use` runs when the worker shuts down, after its last test has stopped reading
    // the folder.
    rmSync(folder, { recursive: true })
  }, { scope: 'worker', timeout: 300_000 }],
  outDir: ({ publicBuild }, use) => use(publicBuild),
})

// One worker runs all tests of this file, so the app is built only once.
test.describe.configure({ mode: 'default' })

/**
 * The text serves twice below: as the message on the pages for fees, and as part of the name of a
 * way to pay.
 */
const needsBrowser = /微信不能打开支付宝.+选择【在浏览器中打开】/

test.describe('a browser', () => {
  test.use({ userAgent: userAgents.android })

  test('isn\'t asked for notifications, and reads codes even if its own reader finds nothing', async ({ page }) => {
    await signInAs(page, '13800000005')
    await withoutReminder(page, '5')
    await page.addInitScript(() => {
      // Without this mark the app can't skip the question about notifications on the ground that
      // it has asked before.
      localStorage.removeItem('notifications_asked')
      const formats = ['codabar', 'code_39', 'code_93', 'code_128', 'ean_8', 'ean_13', 'itf', 'qr_code', 'upc_a', 'upc_e']
      Object.assign(window, {
        BarcodeDetector: class {
          /**
           * The fake reader claims to know ten formats, `qr_code` among them, so the app has no
           * reason to pass it over. As `detect` then finds nothing, the visitor page can open only
           * if the app reads the picture in another way.
           */
          static async getSupportedFormats() {
            return formats
          }

          async detect() {
            return []
          }
        },
      })
    })
    await page.goto('/')
    await topPage(page).getByText('扫一扫').click()
    // At scale 8 each module of the code is 8 pixels wide, which leaves the reader enough detail.
    const buffer = Buffer.from(encodeQR('{"type":"visitor","id":"1"}', 'gif', { scale: 8 }))
    await page.locator('input[type=file]').setInputFiles({ name: 'code.gif', mimeType: 'image/gif', buffer })
    await expect(topPage(page)).toHaveAttribute('data-page', /visitor/i)
  })

  test('without Alipay tells the user that it hasn\'t opened', async ({ page }) => {
    await signInAs(page, '13800000001')
    await page.goto('/#/pagesSub/pfp/pay?houseId=91')
    await topPage(page).getByRole('button', { name: '立即缴费' }).click()
    await topPage(page).getByRole('button', { name: /^确认支付/ }).click()
    await expect(page.getByText('支付宝没有打开')).toBeVisible()
  })

  test('asks for another tap before it opens Alipay, if the line is so slow that the first one no longer counts', async ({ page }) => {
    const opened: string[] = []
    // The function lives in the test's process and stays available after page loads, so `opened`
    // gathers addresses from all of them.
    await page.exposeFunction('noteApp', (address: string) => void opened.push(address))
    await page.addInitScript(() => {
      const userActivation = { isActive: true, hasBeenActive: true }
      // An own property hides the browser's getter. The object behind it stays the same, so the
      // listener below can change `isActive` and the app reads the new value.
      Object.defineProperty(navigator, 'userActivation', { value: userActivation })
      // Each tap on a page is too old when the server answers, but not the one in the question.
      addEventListener('click', ({ target }) => {
        // A tap inside `.page` finds that ancestor and gives false; a tap in a dialog outside it
        // finds null and gives true. Listening in the capture phase sets the value before the
        // handlers of the tapped button run.
        userActivation.isActive = !(target as Element).closest('.page')
      }, { capture: true })
      const { navigation, noteApp } = window as unknown as { navigation: EventTarget, noteApp: (address: string) => void }
      navigation.addEventListener('navigate', (event) => {
        const { url } = (event as unknown as { destination: { url: string } }).destination
        // The `navigate` event also fires for addresses that belong to other apps. Those starting
        // with `http`, which includes `https`, are ordinary pages and would spoil the comparison
        // with an empty list.
        if (!url.startsWith('http')) noteApp(url)
      })
    })
    await signInAs(page, '13800000001')
    await page.goto('/#/pagesSub/pfp/pay?houseId=91')
    await topPage(page).getByRole('button', { name: '立即缴费' }).click()
    await topPage(page).getByRole('button', { name: /^确认支付/ }).click()
    // The locator is looked up afresh at each use, so it serves for the first question, which is
    // cancelled, and for the one after the retry.
    const question = page.getByRole('dialog', { name: '将打开支付宝' })
    await question.getByRole('button', { name: '取消' }).click()
    await expect(topPage(page).getByText('支付已取消，没有扣款')).toBeVisible()
    await topPage(page).getByRole('button', { name: '重新支付' }).click()
    await topPage(page).getByRole('button', { name: /^确认支付/ }).click()
    // The question must be on the screen before the list is compared. An earlier look would find
    // it empty merely because the app hadn't got that far.
    await question.waitFor()
    expect(opened).toEqual([])
    await question.getByRole('button', { name: '打开' }).click()
    // The address reaches the test through an asynchronous call from the page, so it may arrive a
    // little after the tap.
    await expect.poll(() => opened).toEqual([expect.stringMatching(/^alipays:/)])
  })

  test('shows the number if the device can\'t call, but not to who comes back from a call', async ({ page }) => {
    // Sends the event that a browser fires when the user returns from another app. The page itself
    // stays visible throughout.
    const comeBack = () => page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
    await signInAs(page, '13800000005')
    await page.goto('/#/pagesneighborhood/cornerShop/detail?id=s1')
    const number = page.getByRole('dialog', { name: '057186660201' })
    await topPage(page).getByLabel('拨打电话').click()
    await comeBack()
    // `toBeHidden` passes as soon as the dialog is absent, so without a wait it would miss one
    // that opens seconds later. The second tap has no return after it, and there the number must
    // appear.
    await page.waitForTimeout(4500)
    await expect(number).toBeHidden()
    await topPage(page).getByLabel('拨打电话').click()
    await expect(number.getByRole('button', { name: '复制' })).toBeVisible()
  })

  test('opens the chat with the service at its web address', async ({ page, context }) => {
    // An empty answer stands in for the service, so the test sends nothing to it and can still
    // check the address of the new page.
    await context.route('https://work.weixin.qq.com/**', route => route.fulfill({ body: '' }))
    await signInAs(page, '13800000001')
    await page.goto('/#/pagesSub/service/service-list/detail?id=1001')
    await topPage(page).getByRole('button', { name: '客服' }).click()
    // The wait starts before the tap and is awaited after it, because a page that opens before
    // anyone listens would be missed.
    const chat = context.waitForEvent('page')
    await page.getByText('在线客服').click()
    await expect(await chat).toHaveURL(/^https:\/\/work\.weixin\.qq\.com\/kfid/)
  })
})

test.describe('a browser that darkens pages by itself', () => {
  test.use({ userAgent: userAgents.android, colorScheme: 'dark' })

  /** Each colour becomes black or white, because scanners need a clear difference. */
  const readColours = (picture: string) => fetch(`data:image/png;base64,${picture}`)
    .then(async answer => createImageBitmap(await answer.blob()))
    .then((bitmap) => {
      const { width, height } = bitmap
      const pen = new OffscreenCanvas(width, height).getContext('2d')!
      pen.drawImage(bitmap, 0, 0)
      // The data holds four numbers for each pixel: red, green, blue and opacity. A part of 127
      // becomes 0 and one of 128 becomes 255, so a full opacity of 255 stays as it is. The spread
      // makes a plain array, which the test turns back into bytes.
      return { width, height, data: [...pen.getImageData(0, 0, width, height).data].map(part => part < 128 ? 0 : 255) }
    })

  test('shows codes that can be scanned', async ({ page }) => {
    const browser = await page.context().newCDPSession(page)
    // The dark colour scheme only tells pages what the user prefers. This override makes Chromium
    // recolour the page itself, which could turn a code light on dark.
    await browser.send('Emulation.setAutoDarkModeOverride', { enabled: true })
    await signInAs(page, '13800000001')
    await withoutReminder(page, '1')
    await page.goto('/')
    await topPage(page).getByText('个人码').click()
    // Finishing the animations first keeps a half-faded dialog out of the picture.
    const picture = await page.getByAltText('二维码').screenshot({ animations: 'disabled' })
    const { data, ...size } = await page.evaluate(readColours, picture.toString('base64'))
    expect(decodeQR({ data: Uint8Array.from(data), ...size })).toBeTruthy()
  })
})

test.describe('WeChat\'s own browser', () => {
  // The app can tell this host from a plain browser by the `MicroMessenger` part, since the rest
  // equals the Android agent used above.
  test.use({ userAgent: `${userAgents.android} MicroMessenger/8.0` })

  test('sends users who want to pay to another browser before there is an order, and shares pictures', async ({ page, sandbox }) => {
    await signInAs(page, '13800000001')
    await withoutReminder(page, '1')
    for (const fees of ['pagesSub/pfp/pay?houseId=91', 'pagesOrder/ropertyPayment/index']) {
      // Two addresses that differ only after the `#` don't load the document again. Passing
      // through a blank page makes the app start afresh for each way to pay fees.
      await page.goto('about:blank')
      await page.goto(`/#/${fees}`)
      // The pattern covers the whole name, so it accepts 立即缴费 and 缴费 but not a longer name that
      // merely contains them.
      await topPage(page).getByRole('button', { name: /^(立即)?缴费$/ }).first().click()
      await expect(page.getByText(needsBrowser)).toBeVisible()
    }
    // Checked after both pages, because a trade created before the message would stay behind
    // unpaid.
    expect(tradesOf(sandbox.world).size).toBe(0)
    // The user can pay a booking from the balance, and learns how to pay with Alipay.
    await page.goto('/#/pagesProperty/venueRent/reservationResult?orderId=3100')
    await topPage(page).getByRole('button', { name: '去支付' }).click()
    // The way to pay that doesn't work here stays in the list with the reason in its name, while
    // the balance is already chosen.
    await expect(topPage(page).getByRole('radio', { name: needsBrowser })).toBeVisible()
    await expect(topPage(page).getByRole('radio', { name: '余额支付' })).toBeChecked()

    await page.goto('/#/pagespropertyServices/visitorInvitation/myInvitation/detail?id=1')
    await topPage(page).getByLabel('分享').click()
    await page.getByRole('button', { name: '微信好友' }).click()
    await expect(page.getByText('长按图片，发送给朋友')).toBeVisible()
  })
})

test.describe('the mini-program', () => {
  test.use({
    userAgent: `${userAgents.android} MicroMessenger/8.0 miniProgram`, permissions: ['clipboard-read', 'clipboard-write', 'geolocation'],
  })

  test('offers to copy the links that it can\'t open, and says why it can\'t record', async ({ page, baseURL }) => {
    await signInAs(page, '13800000001')
    const site = `${baseURL}/bridge`
    // The address is encoded because it travels as a parameter within another one. The clipboard
    // must later hold it in its plain form.
    await page.goto(`/#/pagesSub/webview/commonwebview?url=${encodeURIComponent(site)}`)
    await topPage(page).getByRole('button', { name: '在浏览器中打开' }).first().click()
    await expect(page.getByRole('dialog', { name: /复制 localhost 的链接/ })).toBeVisible()
    await page.getByRole('button', { name: '复制链接' }).click()
    await expect(page.getByText('链接已复制')).toBeVisible()
    expect(await page.evaluate(() => navigator.clipboard.readText())).toBe(site)
    await page.goto('/#/pagesSub/aiCorvi/aiCorvi')
    await topPage(page).getByLabel('语音').click()
    // The permissions granted above include the clipboard and the position but not the microphone,
    // so recording can't start and the app has to explain why.
    await topPage(page).getByText('按住 说话').click()
    await expect(page.getByText(/请允许应用访问您的麦克风/)).toBeVisible()
  })

  test('finds the community of a new user, though Android\'s web views can\'t tell the app about permissions', async ({ page }) => {
    // Only the way to ask about a permission's state disappears. The position itself stays
    // granted, so an app that insists on asking first would fail here.
    await page.addInitScript(() => Object.defineProperty(Navigator.prototype, 'permissions', { value: undefined }))
    await signInAs(page, '13800000004')
    await page.goto('/')
    await expect(topPage(page).getByText('江畔云庭')).toBeVisible()
  })
})

test.describe('the mini-program on a computer', () => {
  test.use({
    userAgent: 'Mozilla/5.0 (Windows NT 10.0; Win64; x64) Chrome/130.0 MicroMessenger/7.0 WindowsWechat miniProgram',
    permissions: ['clipboard-read', 'clipboard-write'],
  })

  test('shows the number that the user wants to call', async ({ page }) => {
    await signInAs(page, '13800000005')
    await page.goto('/#/pagesneighborhood/cornerShop/detail?id=s1')
    await topPage(page).getByLabel('拨打电话').click()
    await expect(page.getByRole('dialog').getByText('057186660201')).toBeVisible()
    await page.getByRole('button', { name: '复制' }).click()
    // Writing to the clipboard is asynchronous and may finish after the tap, hence the repeated
    // reading.
    await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toBe('057186660201')
  })
})

test.describe('the native shell on an iPhone', () => {
  test.use({ userAgent: userAgents.ios })

  test('tells the user if WeChat refuses a mini-program', async ({ page }) => {
    // WeChat counts as installed, so the message can't come from that check. It has to come from
    // the rejected launch, which must not go by in silence.
    await simulateShell(page, 'ios', {
      Wechat: { isInstalled: () => ({ installed: true }), launchMiniProgram: () => Promise.reject({ message: 'refused', code: '-1' }) },
    })
    await signInAs(page, '13800000001')
    await withoutReminder(page, '1')
    await page.goto('/')
    await topPage(page).getByText('政务服务').click()
    await expect(page.getByText('小程序打开失败')).toBeVisible()
  })
})

test.describe('the native shell on Android', () => {
  test.use({ userAgent: userAgents.android })

  test('lets a worker turn on notifications, clock in at an approximate position and watch a video of the visit', async ({
    page, sandbox, baseURL,
  }) => {
    const { work } = serviceOrdersOf(sandbox.world).find(({ title }) => title === '马桶疏通')!
    // Adds a second visit to the sandbox's own order, copied from the first but with status 2 and
    // a video in place of its file. This must happen before the page asks for the order, or there
    // would be no video to play.
    work!.checkLogs.push({ ...work!.checkLogs[0], checkInStatus: '2', urlImg: addFile(sandbox.world, `${baseURL}/cdn/video/cleaning.mp4`) })
    const commands: string[] = []
    // The plugin answers act out a strict phone. A question that names a FINE permission gets
    // `never`, even if it names a coarse one too; a question with only the coarse one gets
    // `granted`. The app therefore can't get a grant by asking for both together.
    await simulateShell(page, 'android', {
      Push: {
        start: noReply, setBadge: noReply, takeLaunchMessage: () => ({}),
        // Keeps each command for the check below. For `requestPermission` the answer is `never`;
        // for other commands the comparison leaves it false.
        run({ command }: { command: string }) {
          commands.push(command)
          return { answer: command === 'requestPermission' && 'never' }
        },
      },
      // The user allows only an approximate position.
      Permissions: { ask: ({ names }: { names: string[] }) => ({ answer: names.some(name => /FINE/.test(name)) ? 'never' : 'granted' }) },
      Position: { isOn: () => ({ on: true }), locate: () => ({ longitude: 120.2, latitude: 30.2 }) },
    })
    await signInAs(page, '13800000006')
    await withoutReminder(page, '6')
    await page.addInitScript(() => {
      localStorage.removeItem('notifications_asked')
      // Without a shell's own screen for videos, Capacitor ends the full screen at once.
      document.addEventListener('fullscreenchange', () => document.fullscreenElement && document.exitFullscreen())
    })
    await page.goto('/')
    await page.getByRole('button', { name: '开启', exact: true }).click()
    // After the answer `never`, asking again brings nothing, so the tap must lead on to the
    // system's settings.
    await expect.poll(() => commands).toContain('openNotificationSettings')

    const top = topPage(page)
    await page.goto('/#/pagesOrder/housekeeping-service/order')
    await top.getByRole('tab', { name: '待服务' }).click()
    await top.getByRole('button', { name: '立即签到' }).first().click()
    await expect(top.getByText(/^距服务地址/)).toBeVisible()
    await page.goBack()

    await top.getByRole('tab', { name: '已服务' }).click()
    await top.getByText('马桶疏通').click()
    await top.getByRole('button', { name: '播放视频1' }).click()
    const screen = page.getByRole('dialog', { name: '视频' })
    const timeOf = (video: HTMLVideoElement) => video.currentTime
    // The full screen ends at once here, so a position beyond half a second shows that the video
    // goes on playing in the app's own dialog.
    await expect.poll(() => screen.locator('video').evaluate(timeOf)).toBeGreaterThan(0.5)
    await screen.getByLabel('关闭').click()
    await expect(screen).toBeHidden()
  })
})
