/*
 * Opens partners' and hostile sites in the app's web view and checks what they can reach through
 * the bridge, how going back and reloading work, and whether the user keeps control. One server
 * plays all the sites: a name in front of `localhost` leads to the same server but gives another
 * origin, and `sandbox.site` adds pages written by the test. Code runs inside a site through
 * `page.frames()`, where index 0 is the app and 1 the first frame in it. Several tests change just
 * the hash to keep the app running, and others change the query before it to force a full load.
 */
import { expect, topPage, signInAs, test, withoutReminder } from './app.ts'

test('a partner\'s page can scan and take a payment, and the same page on another site can use only public methods', async ({
  page, baseURL,
}) => {
  await signInAs(page, '13800000001')
  // The address is encoded, so its own `?` and `&` can't be taken for parts of the app's address.
  const open = (address: string) => page.goto(`/#/pagesSub/webview/commonwebview?url=${encodeURIComponent(address)}`)
  const frame = page.frameLocator('.page.top iframe')
  const tap = (method: string) => frame.locator(`[data-method="${method}"]`).click()
  const log = frame.locator('#log')

  await open(`${baseURL}/bridge`)
  await tap('user.getInfo')
  await expect(log).toContainText('王晓梅')
  // The page gets the phone number 13800000001 with its middle digits masked.
  await expect(log).toContainText('138****0001')
  expect(await page.frames()[1].evaluate('document.fullscreenEnabled')).toBe(true)

  await tap('media.scanCode')
  await page.getByRole('button', { name: '输入内容' }).click()
  // Typed content takes the place of a scan, so the test needs no camera, and the page gets it as
  // the result.
  await page.getByPlaceholder('粘贴二维码的内容').fill('WM-2026')
  await page.getByRole('button', { name: '确定', exact: true }).click()
  await expect(log).toContainText('"result": "WM-2026"')

  await frame.locator('#pay').click()
  await topPage(page).getByRole('button', { name: '确认支付 ¥9.90' }).click()
  await page.getByRole('button', { name: '确认付款' }).click()
  await topPage(page).getByRole('button', { name: '返回' }).first().click()
  await expect(frame.locator('#paid')).toHaveText('订单已支付')

  await open(`${baseURL!.replace('localhost', 'elsewhere.localhost')}/bridge`)
  await tap('user.getInfo')
  await expect(log).toContainText('当前页面不在可信域名白名单')
  expect(await page.frames().at(-1)!.evaluate('[origin, document.fullscreenEnabled]')).toEqual([
    expect.stringContaining('elsewhere'), false,
  ])
  // Even a site that isn't on the list gets an answer to this method.
  await tap('app.getEnv')
  await expect(log).toContainText('"platform": "app"')
})

// The same steps run twice, since the app has to count the site's history entries in browsers with
// and without this API.
for (const lacksNavigation of [false, true]) {
  test(`after questions of the app, a partner's site goes back by itself${lacksNavigation ? ' without the Navigation API' : ''}`, async ({
    page, baseURL, sandbox,
  }) => {
    // Init scripts run in each frame before its own scripts, so the API is missing in the site as
    // well as in the app.
    if (lacksNavigation) await page.addInitScript(() => void Object.defineProperty(window, 'navigation', { value: undefined }))
    const sdk = `${baseURL}/static/bridge/cv-bridge-sdk.js`
    sandbox.site('/steps.html', (_request, response, { searchParams }) => {
      const step = Number(searchParams.get('step') ?? 1)
      // Each link loads a new document, so it adds an entry to the history that the site and the
      // app share.
      response.writeHead(200, { 'Content-Type': 'text/html' })
        .end(`<h1>step ${step}</h1><a href="?step=${step + 1}">next</a><script src="${sdk}"></script>`)
    })
    await signInAs(page, '13800000001')
    await page.goto('/#/pagesSub/mime/about')
    await expect(topPage(page)).toHaveAttribute('data-page', 'pagesSub/mime/about')
    const address = `${baseURL!.replace('localhost', 'partner.localhost')}/steps.html`
    // Entering through the hash leaves the page 'about' right below the site, where the last step
    // back must arrive.
    await page.evaluate(url => void (location.hash = `/pagesSub/webview/commonwebview?url=${encodeURIComponent(url)}`), address)
    const site = topPage(page).frameLocator('iframe')
    const isAt = (step: number) => expect(site.getByRole('heading')).toHaveText(`step ${step}`)
    async function goOn(step: number) {
      await site.getByRole('link').click()
      await isAt(step)
    }
    async function answerQuestion() {
      // The trailing 0 is what `evaluate` returns. Without it, `evaluate` would wait for the
      // answer to the question, which is given only in the next line.
      await page.frames()[1].evaluate(`CvBridge.invoke('ui.showModal', { title: '继续？' }); 0`)
      await topPage(page).getByRole('button', { name: '确定' }).click()
      await expect(topPage(page).getByText('继续？')).toHaveCount(0)
    }
    const run = (code: string) => page.frames()[1].evaluate(`${code}; 0`)

    await isAt(1)
    await goOn(2)
    await answerQuestion()
    await answerQuestion()
    // One step back must go from 2 to 1, even though two questions were opened and answered on
    // step 2.
    await run('history.back()')
    await isAt(1)
    await goOn(2)
    await answerQuestion()
    await goOn(3)
    // Goes from step 3 straight to 1, and the question answered on step 2 mustn't use up one of
    // the two steps.
    await run('history.go(-2)')
    await isAt(1)
    // A mark on the app's window that a reload would erase. It is read below to show that the app
    // ran on all the while.
    await page.evaluate('beforeRequest = true')
    await run('history.back()') // There is nothing before its first page.
    // A negative number of steps must not move the site either. The link then leads to step 2, so
    // the site was still at step 1.
    await run(`parent.postMessage({ type: 'back', steps: -1 }, '*')`)
    await goOn(2)
    expect(await page.evaluate('beforeRequest')).toBe(true)
    // The app's own back button first goes back within the site, from 2 to 1, and leaves the site
    // at its first page.
    await topPage(page).locator('.van-nav-bar__left').click()
    await isAt(1)
    await topPage(page).locator('.van-nav-bar__left').click()
    await expect(topPage(page)).toHaveAttribute('data-page', 'pagesSub/mime/about')

    // The changed query forces a full load, so this time the app starts with the site instead of
    // reaching it from another page.
    await page.goto(`/?direct#/pagesSub/webview/commonwebview?url=${encodeURIComponent(address)}`)
    await isAt(1)
    await goOn(2)
    await answerQuestion()
    // The reload brings the site back to its first address, hence step 1, while older entries
    // remain in the browser's history.
    await page.reload()
    await isAt(1)
    await goOn(2)
    await answerQuestion()
    await run('history.back()')
    await isAt(1)
  })
}

test('a partner\'s site also knows on its later pages that it is in the app, and isn\'t fooled by another page around it', async ({
  page, baseURL, sandbox,
}) => {
  const at = (name: string) => baseURL!.replace('localhost', `${name}.localhost`)
  // The link `?` replaces the whole query, so the later page can't find in its address anything
  // that the first one was given.
  sandbox.site('/checkout.html', (_request, response, { searchParams }) => response.writeHead(200, { 'Content-Type': 'text/html' })
    .end(`<a href="?">next</a><script src="${searchParams.get('script') ?? baseURL}/static/bridge/cv-bridge-sdk.js"></script>`))
  sandbox.site('/around.html', (_request, response, { searchParams }) => response.writeHead(200, { 'Content-Type': 'text/html' })
    .end(`<iframe src="${searchParams.get('site')}"></iframe>`))
  // Polls, because the frame may be missing or loading, in which case the value is `undefined` and
  // the next try decides. Frames are found by their exact address, at any depth.
  const isInApp = (url: string) => expect.poll(() =>
    page.frames().find(frame => frame.url() === url)?.evaluate('window.CvBridge?.isInAppHost()').catch(() => undefined))
  const openInApp = (url: string) => page.goto(`/?${encodeURIComponent(url)}#/pagesSub/webview/commonwebview?url=${encodeURIComponent(url)}`)
  // Ends in `?` so that it equals the address to which the page's own link leads.
  const checkout = `${at('partner')}/checkout.html?`
  const around = (name: string, site: string) => `${at(name)}/around.html?site=${encodeURIComponent(site)}`

  await signInAs(page, '13800000001')
  await openInApp(checkout)
  await topPage(page).frameLocator('iframe').getByRole('link').click()
  await isInApp(checkout).toBe(true)

  // The app is at the top here, but the frame directly around the checkout belongs to another
  // site, so the answer must be no.
  await openInApp(around('hostile', checkout))
  await isInApp(checkout).toBe(false)
  await page.goto(checkout)
  await isInApp(checkout).toBe(false)
  const ownCopy = `${checkout}script=`
  // Now a page of the partner's own site is around it, with no app at all.
  await page.goto(around('partner', ownCopy))
  await isInApp(ownCopy).toBe(false)
})

test('重新加载 doesn\'t send a form again, whether or not the site has the app\'s script', async ({ page, baseURL, sandbox }) => {
  await signInAs(page, '13800000001')
  for (const script of ['', '<script src="/static/bridge/cv-bridge-sdk.js"></script>']) {
    const calls: string[] = []
    sandbox.site('/order.html', ({ method = '' }, response) => response.writeHead(200, { 'Content-Type': 'text/html' })
      .end(`<h1>${calls.push(method)}</h1><form method="post"><button>order</button></form>${script}`))
    // The length of the script differs between the two rounds, so the address before the hash
    // changes and the app loads anew.
    await page.goto(`/?${script.length}#/pagesSub/webview/commonwebview?url=${encodeURIComponent(`${baseURL}/order.html`)}`)
    const site = topPage(page).frameLocator('iframe')
    await site.getByRole('button', { name: 'order' }).click()
    await expect(site.getByRole('heading', { name: '2' })).toBeVisible()
    await topPage(page).getByLabel('重新加载').click()
    await expect(site.getByRole('heading', { name: '3' })).toBeVisible()
    // The third request must be a GET: a repeated POST would order again.
    expect(calls).toEqual(['GET', 'POST', 'GET'])
  }
})

test('a hostile site that shows a partner\'s page in a frame can\'t read its calls or forge answers', async ({ page, baseURL }) => {
  await page.goto(`${baseURL!.replace('localhost', 'hostile.localhost')}/lockscreen`)
  await page.evaluate((address) => {
    const frame = Object.assign(document.createElement('iframe'), { src: address, id: 'partner' })
    document.body.append(frame)
    // Stores whatever the framed page sends to its parent. If the attribute is still missing at
    // the end, nothing was heard.
    window.onmessage = ({ data }) => {
      frame.dataset.heard = JSON.stringify(data)
    }
  }, `${baseURL}/bridge?cv_host_platform=app`)
  const partner = page.frameLocator('#partner')
  // Starts a call that stays unanswered, so that a forged answer would have something to match.
  await partner.locator('#pay').click()
  await expect(partner.locator('#log')).toContainText('pay.allinpay')
  await page.evaluate(() => {
    // An attacker could guess the id of a call, because it contains the time of the call in ms.
    const time = Date.now()
    const { contentWindow } = document.querySelector<HTMLIFrameElement>('#partner')!
    // Tries one id for each of the last 5000 ms, which covers the time since the tap.
    for (let ago = 0; ago < 5000; ago++) {
      contentWindow!.postMessage({ type: 'callback', id: `cv_${time - ago}_1`, ok: true, data: { forged: true } }, '*')
    }
  })
  await expect(partner.locator('#log')).not.toContainText('forged')
  await expect(page.locator('#partner')).not.toHaveAttribute('data-heard')
})

test('a page that makes the user tap quickly gets neither their position nor another account', async ({ page, baseURL }) => {
  await signInAs(page, '13800000001')
  const hostile = `${baseURL!.replace('localhost', 'hostile.localhost')}/bridge`
  await page.goto(`/#/pagesSub/webview/commonwebview?url=${encodeURIComponent(hostile)}`)
  await page.frameLocator('.page.top iframe').locator('#log').waitFor({ state: 'attached' })
  // Each entry holds the name of the button that must not be hit by accident, and what makes the
  // app ask.
  const questions: [name: string, open: () => Promise<unknown>][] = [
    ['允许', () => page.frames()[1].evaluate(`
      CvBridge.invoke('ui.showToast', { title: '点击允许领取红包', duration: 9000 })
      CvBridge.invoke('location.get').catch(() => {})
      0`)],
    ['切换账号', () => page.evaluate(() => void (location.hash = '/pagesSub/tvr/login?params=1'))],
  ]
  // These touches bypass the slowed `click`, so they can come faster than a user's deliberate
  // taps.
  const screen = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchEnd', ...touchPoints: { x: number, y: number }[]) =>
    void screen.send('Input.dispatchTouchEvent', { type, touchPoints })
  for (const [name, open] of questions) {
    // The taps begin at the edge of the screen, before the question opens. The interval reads this
    // object each time, so changing it below moves the running taps onto the button.
    const place = { x: 8, y: 400 }
    const tapping = setInterval(() => {
      touch('touchStart', place)
      touch('touchEnd')
    }, 80)
    await open()
    const button = page.getByRole('button', { name, exact: true })
    const { x, y, width, height } = (await button.boundingBox())!
    Object.assign(place, { x: x + width / 2, y: y + height / 2 })
    // About 18 taps hit the button in this time, and it must still be there afterwards.
    await page.waitForTimeout(1500)
    clearInterval(tapping)
    await expect(button).toBeVisible()
    // The site asked for 9000 ms, but its message urging the user to tap mustn't stay beside the
    // app's question.
    await expect(page.getByText('点击允许领取红包')).toBeHidden()
    await page.waitForTimeout(700) // the user reads the question
    // A single calm tap has to work, so the app can't simply ignore the button for good.
    await button.click()
    await expect(button).toHaveCount(0)
  }
})

test('a page that keeps opening dialogs can still be closed with one tap', async ({ page, baseURL }) => {
  const dialogs: string[] = []
  // Playwright leaves a dialog open once there is a listener, which would block the page, so each
  // is dismissed. The list must still be empty at the end.
  page.on('dialog', (dialog) => {
    dialogs.push(dialog.message())
    void dialog.dismiss()
  })
  await signInAs(page, '13800000001')
  await withoutReminder(page, '1')
  await page.goto('/')
  const hostile = `${baseURL!.replace('localhost', 'hostile.localhost')}/bridge`
  await page.evaluate(url => void (location.hash = `/pagesSub/webview/commonwebview?url=${encodeURIComponent(url)}`), hostile)
  await page.frameLocator('.page.top iframe').locator('#log').waitFor({ state: 'attached' })
  // The 60 entries would make a user go back 60 times, and the timers ask for an alert and a map
  // every 50 ms.
  await page.frames()[1].evaluate(`
    for (let entry = 0; entry < 60; entry++) history.pushState(entry, '')
    setInterval(() => alert('您的余额已过期'), 50)
    setInterval(() => CvBridge.invoke('location.open', { latitude: 30.2, longitude: 120.2 }).catch(() => {}), 50)
    0`)
  const map = page.locator('.place-view')
  // However often the site asks, one map is open at a time, and closing it must not bring up the
  // next.
  await expect(map).toHaveCount(1)
  await map.getByLabel('返回').click()
  await expect(map).toHaveCount(0)
  // One tap has to skip all the entries that the site added, and the address has to match the page
  // shown.
  await topPage(page).getByLabel('关闭').click()
  await expect(topPage(page)).toHaveAttribute('data-page', 'pages/home/home')
  await expect(page).toHaveURL(/#\/pages\/home\/home$/)
  expect(dialogs).toEqual([])
})

test('injected scripts don\'t run, and no other site can show the app in a frame', async ({ browser, baseURL }) => {
  // Opened in its own context, because this test provokes messages about the Content Security
  // Policy, which the `context` fixture would count as failures.
  const page = await browser.newPage()
  await page.goto(baseURL!)
  await topPage(page).waitFor()
  const refused = page.waitForEvent('console', line => line.text().includes('inline event handler'))
  // The picture can't be decoded, so its `onerror` would change the title if inline handlers were
  // allowed.
  await page.evaluate(() => document.body.insertAdjacentHTML('beforeend', '<img src="data:," onerror="document.title = \'theirs\'">'))
  await refused
  await expect(page).not.toHaveTitle('theirs')

  await page.goto(`${baseURL!.replace('localhost', 'hostile.localhost')}/lockscreen`)
  // The wait begins before the frame is added, so that the browser's refusal can't be missed.
  const framed = page.waitForEvent('console', line => line.text().includes('frame-ancestors'))
  await page.evaluate(address => void document.body.append(Object.assign(document.createElement('iframe'), { src: address })), baseURL!)
  await framed
  await expect(page.frameLocator('iframe').locator('#app')).toHaveCount(0)
})

test.describe('on a phone', () => {
  // Makes the app see an Android phone instead of a desktop browser.
  test.use({ userAgent: 'Mozilla/5.0 (Linux; Android 14) AppleWebKit/537.36 Chrome/130.0 Mobile Safari/537.36' })

  test('a hostile page can\'t control the app, speak in its name or stop the user from leaving', async ({ page, baseURL, context }) => {
    await signInAs(page, '13800000001')
    await page.goto('/')
    const hostile = `${baseURL!.replace('localhost', 'hostile.localhost')}/bridge`
    await page.evaluate(url => void (location.hash = `/pagesSub/webview/commonwebview?url=${encodeURIComponent(url)}`), hostile)
    await page.frameLocator('.page.top iframe').locator('[data-method="device.openExternalUrl"]').click()
    // The link opens a page of its own, which is closed here. The app must still show the site.
    await (await context.waitForEvent('page')).close()
    await expect(topPage(page)).toHaveAttribute('data-page', 'pagesSub/webview/commonwebview')

    // Each loop asks again as soon as the last call is answered, and waits 100 ms after a refused
    // one. The message with the mask is meant to cover the app for 1e9 ms, which is more than
    // eleven days.
    await page.frames()[1].evaluate(`
      const repeat = async (method, params) => {
        for (;;) await CvBridge.invoke(method, params).catch(() => new Promise(go => setTimeout(go, 100)))
      }
      CvBridge.invoke('ui.showToast', { title: '请稍候', mask: true, duration: 1e9 })
      repeat('ui.showModal', { title: '您的余额已过期', showCancel: false })
      setTimeout(repeat, 1000, 'device.vibrate')
      0`)
    // The dialog must begin with the site's host, so that its text can't pass for the app's own
    // words.
    await expect(topPage(page).getByText(/^来自 hostile\.localhost/)).toBeVisible()

    await page.evaluate(() => void (location.hash = '/pagesSub/mime/wallet/recharge'))
    await expect(topPage(page)).toHaveAttribute('data-page', 'pagesSub/mime/wallet/recharge')
    // One frame is left, the app's own. With the site's frame gone, its loops have ended too.
    expect(page.frames()).toHaveLength(1)
    await expect(page.getByText('您的余额已过期')).toBeHidden()
    await topPage(page).locator('.van-nav-bar__left').click()

    // Back on the site's page, the user must be able to leave at once, and no dialog may follow to
    // the home page.
    await topPage(page).getByLabel('关闭').click()
    await expect(topPage(page)).toHaveAttribute('data-page', 'pages/home/home')
    await expect(page.getByText('您的余额已过期')).toHaveCount(0)
  })
})
