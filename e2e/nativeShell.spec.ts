/*
 * Runs the app in a simulated Android or iOS shell, where a test hands over plug-in objects and
 * then sees what the app asked of them. Arrays and flags in a test are shared with its plug-in
 * functions, so changing a flag midway changes the next answer. Outside sites open as views of
 * their own beside the app's page, and pressBack and isLeft stand for the back key and for leaving
 * the app. The tests cover closing sites, saving pictures and paying, then consent at the first
 * start, and last the back key.
 */
import type { Page } from '@playwright/test'
import { endTrade, tradesOf } from '../sandbox/ground/payments.ts'
import { tokenOf } from '../sandbox/world.ts'
import { expect, readingTime, topPage, signInAs, test, withoutReminder } from './app.ts'
import { userAgents, simulateShell, noReply } from './shell.ts'

const cover = (page: Page, visibility: 'hidden' | 'visible') => page.evaluate((visibility) => {
  // Puts an own property over the browser's getter. It has to be configurable, or the second call,
  // with the other value, would throw. The browser sends no event for such a change, so the next
  // line does.
  Object.defineProperty(document, 'visibilityState', { value: visibility, configurable: true })
  document.dispatchEvent(new Event('visibilitychange'))
}, visibility)

for (const system of ['android', 'ios'] as const) {
  test.describe(system, () => {
    test.use({ userAgent: userAgents[system] })

    test('the mall closes, pictures are saved to the album, and users can pay though the payment app never reports back', async ({
      page, sandbox, baseURL,
    }) => {
      const albums: { identifier: string, name: string }[] = []
      const pictures: { path: string, albumIdentifier?: string }[] = []
      let isAlbumAllowed = false
      const { views } = await simulateShell(page, system, {
        Media: {
          getAlbums: () => ({ albums }),
          createAlbum: ({ name }: { name: string }) => void albums.push({ name, identifier: `/albums/${name}` }),
          // Reads the flag at the time of the call, so the same button first meets a refusal and
          // later succeeds. A refused picture isn't recorded.
          savePhoto: (picture: typeof pictures[0]) => isAlbumAllowed
            ? void pictures.push(picture)
            : Promise.reject({ message: 'Access to photos not allowed by user', code: 'accessDenied' }),
        },
        Wechat: { isInstalled: noReply, launchMiniProgram: noReply },
        AppLauncher: { openUrl: noReply },
      })
      await signInAs(page, '13800000001')
      await withoutReminder(page, '1')
      await page.goto('/')
      await topPage(page).getByText('商城', { exact: true }).click()
      await expect.poll(() => views.size).toBe(1)
      const [mall] = views.values()
      await expect(mall.getByText('赣南脐橙')).toBeVisible()
      await topPage(page).getByLabel('关闭').click()
      await expect(topPage(page)).toHaveAttribute('data-page', 'pages/home/home')
      // The page of the app and the site's view are separate, so leaving the page must close the
      // view as well.
      await expect.poll(() => mall.isClosed()).toBe(true)

      await page.evaluate((url) => {
        location.hash = `/pagesSub/webview/commonwebview?url=${encodeURIComponent(url)}`
      }, `${baseURL}/bridge`)
      // One view again, since the mall's is gone by now. The first entry is therefore the
      // partner's.
      await expect.poll(() => views.size).toBe(1)
      const [partner] = views.values()
      await partner.locator('[data-method="media.saveImage"]').click()
      await expect(page.getByText('授权失败，无法保存图片')).toBeVisible()
      isAlbumAllowed = true
      await partner.locator('[data-method="media.saveImage"]').click()
      await expect(page.getByText('保存成功')).toBeVisible()
      // The lengths must match too, so the refused try has left no picture. The album is checked
      // on Android alone: on iOS the spread of false adds nothing to the expected object.
      expect(pictures).toMatchObject([
        { path: expect.stringMatching(/^data:image\/png;base64,/), ...(system === 'android' && { albumIdentifier: '/albums/Welmo' }) },
      ])
      await topPage(page).getByLabel('关闭').click()

      await page.evaluate(() => void (location.hash = '/pagesSub/mime/wallet/recharge'))
      await topPage(page).getByPlaceholder('请输入自定义充值金额').fill('260')
      await topPage(page).getByRole('button', { name: '立即充值' }).click()
      const pay = topPage(page).getByRole('button', { name: '确认支付 ¥260.00' })
      await pay.click()
      await expect.poll(() => tradesOf(sandbox.world).size).toBe(1)
      // The user comes back from the first payment app without having paid. Its trade stays open,
      // and the app must still allow another way to pay.
      await cover(page, 'hidden')
      await cover(page, 'visible')
      await topPage(page).getByText('支付宝支付').click()
      await pay.click()
      await expect.poll(() => tradesOf(sandbox.world).size).toBe(2)
      await cover(page, 'hidden')
      // The trade is settled while the app is covered. The return to view is then the sign on
      // which the app can find out, as the payment app itself reports nothing.
      endTrade(sandbox.world, [...tradesOf(sandbox.world).keys()][1], true)
      await cover(page, 'visible')
      await expect(topPage(page).getByText('支付成功')).toBeVisible()
    })
  })
}

test('a backslash in an address can\'t make the phone open another site than the one that the app has checked', async ({
  page, baseURL,
}) => {
  const opened: string[] = []
  const OutsidePages = {
    // Notes the address and opens nothing, so the test sees exactly what the phone would have been
    // given.
    closeAll: () => {}, place: noReply, evaluate: noReply, close: noReply, open: ({ url }: { url: string }) => void opened.push(url),
  }
  await simulateShell(page, 'ios', { OutsidePages })
  await signInAs(page, '13800000001')
  // The text holds one backslash. Browsers read it as a slash in web addresses, which makes the
  // rest a path on the app's own host. A reader that took it literally could see everything before
  // the @ as login details and hostile.example as the host. The shell must therefore get the
  // address with the slash already in place.
  await page.goto(`/#/pagesSub/webview/commonwebview?url=${encodeURIComponent(`${baseURL}\\@hostile.example/`)}`)
  await expect.poll(() => opened).toEqual([expect.stringContaining(`${baseURL}/@hostile.example/?userPhone=`)])
})

for (const system of ['android', 'ios'] as const) {
  test.describe(`the first start on ${system}`, () => {
    test.use({ userAgent: userAgents[system] })

    /** The phone's plug-ins that belong to other companies. Each call is noted. */
    async function openShell(page: Page, messages: string[] = []) {
      const calls: string[] = []
      const note = (id: string, methods: Record<string, () => unknown>) => ({
        [id]: Object.fromEntries(Object.entries(methods).map(([name, answer]) => [name, () => {
          // Notes the call before answering, for example as Push.start, so a call counts even if
          // its answer never arrives.
          calls.push(`${id}.${name}`)
          return answer()
        }])),
      })
      const nothing = () => ({})
      const shell = await simulateShell(page, system, {
        ...note('Push', {
          start: nothing, getRegistrationId: nothing, setBadge: nothing, reportOpened: nothing, run: nothing,
          // Hands out a message once. After that, pop gives undefined, as on a start without a
          // notification.
          takeLaunchMessage: () => ({ message: messages.pop() }),
        }),
        ...note('CarrierLogin', { preLogin: noReply, login: noReply, close: nothing }),
        ...note('Wechat', { isInstalled: noReply }),
        ...note('Position', { isOn: () => ({ on: true }), locate: noReply }),
        ...note('AppUpdate', { check: noReply }),
      })
      return { ...shell, calls }
    }
    const expectPage = (page: Page, path: string) => expect(topPage(page)).toHaveAttribute('data-page', path)
    const consentPage = 'pagesSub/login/harmonyPrivacy'
    const rentals = 'pagesneighborhood/propertyRent/list'
    const pageForUsers = 'pagesneighborhood/usedMarket/detail?id=104&type=1'

    test('other companies\' services wait until the user agrees, and so do the pages of links and notifications', async ({ page }) => {
      const messages = [JSON.stringify({ msg_id: '1', n_extras: { path: '/pagesneighborhood/volunteer/list' } })]
      const { calls, pressBack, isLeft } = await openShell(page, system === 'android' ? messages : [])
      await page.goto(`/#/${rentals}`)
      await expectPage(page, consentPage)
      await topPage(page).getByText('《隐私政策》').click()
      await expectPage(page, 'pagesSub/agreement/privacy-policy')
      // A reload while reading the policy must not lose the way back to the consent page.
      await page.reload()
      await page.goBack()
      await expectPage(page, consentPage)
      await pressBack()
      await expect.poll(isLeft).toBe(true)
      await page.reload()
      // The list of rentals comes last on purpose: each link replaces the one remembered before,
      // and this is the page expected after the user agrees.
      for (const link of ['pages/home/home', 'pagesSub/login/login', pageForUsers, rentals]) {
        await page.evaluate(link => void (location.hash = link), link)
        // The consent page is already on top, so checking the page alone could pass before the app
        // has reacted to the link. The address shows that the link was turned away and remembered.
        await expect(page).toHaveURL(new RegExp(`harmonyPrivacy.+${encodeURIComponent(link)}`))
        await expectPage(page, consentPage)
      }
      expect(calls).toEqual([])

      await topPage(page).getByRole('button', { name: '同意并接受' }).click()
      await expect.poll(() => calls).toEqual(expect.arrayContaining(['Push.start', 'CarrierLogin.preLogin']))
      // Just the Android run was given a notification. Its page lies on top of the link's page,
      // and going back uncovers first that one and then the home page.
      if (system === 'android') {
        await expectPage(page, 'pagesneighborhood/volunteer/list')
        await page.goBack()
      }
      await expectPage(page, rentals)
      await page.goBack()
      await expectPage(page, 'pages/home/home')
      // A fresh start, which shows that the consent was stored and isn't asked for again.
      await page.goto('about:blank')
      await page.goto('/')
      await expectPage(page, 'pages/home/home')
    })

    test('a guest who agrees and looks around first finds the link\'s page again after the sign-in', async ({ page }) => {
      await openShell(page)
      await page.goto(`/#/${pageForUsers}`)
      const top = topPage(page)
      await top.getByRole('button', { name: '同意并接受' }).click()
      await page.getByRole('button', { name: '暂不登录' }).click()
      await top.getByRole('button', { name: '马上登录' }).click()
      await top.getByPlaceholder('请输入手机号').fill('13800000001')
      await top.locator('.van-checkbox__icon').click()
      await top.getByRole('button', { name: '发送验证码' }).click()
      // No button follows: entering the code is enough to sign in.
      await top.getByLabel('验证码').fill('1234')
      await expect(top.getByText('空气炸锅').first()).toBeVisible()
    })

    test('after an update, who is signed in isn\'t asked to agree, not even after signing out', async ({ page }) => {
      const { calls } = await openShell(page)
      await page.addInitScript((token) => {
        // The script runs on every load, so it writes the token only into empty storage. Without
        // the condition, the sign-out further down would be undone at the next start.
        if (!localStorage.length) localStorage['App-Token'] = JSON.stringify(token)
      }, tokenOf('13800000001'))
      await page.goto('/#/pagesSub/mime/setting')
      await expect.poll(() => calls).toContain('Push.start')
      await topPage(page).getByRole('button', { name: '退出登录' }).click()
      await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
      await expectPage(page, 'pagesSub/login/login')
      await page.goto('about:blank')
      await page.goto('/')
      await expectPage(page, 'pages/home/home')
    })
  })
}

test.describe('the back key', () => {
  test.use({ userAgent: userAgents.android })

  test('leads from the page of a notification to the home page and then out of the app, even before any touch', async ({ page }) => {
    // The extras are a JSON string inside the JSON here, while the consent test passes them as an
    // object. Both forms must lead to the page.
    const messages = [{ message: JSON.stringify({ msg_id: '1', n_extras: JSON.stringify({ path: '/pagesSub/mime/about' }) }) }]
    const nothing = () => ({})
    const { pressBack, isLeft } = await simulateShell(page, 'android', {
      Push: {
        start: nothing, getRegistrationId: nothing, setBadge: nothing, reportOpened: nothing, run: nothing,
        takeLaunchMessage: () => messages.pop() ?? {},
      },
    })
    await signInAs(page, '13800000001')
    await withoutReminder(page, '1')
    await page.goto('/')
    await expect(topPage(page)).toHaveAttribute('data-page', 'pagesSub/mime/about')
    // Nothing has touched the page since it loaded. Chromium can skip history entries that were
    // added without a user gesture, so going back must not depend on one.
    await pressBack()
    await expect(topPage(page)).toHaveAttribute('data-page', 'pages/home/home')
    expect(isLeft()).toBe(false)
    await page.waitForTimeout(1000)
    await pressBack()
    await expect.poll(isLeft).toBe(true)
  })

  test('ends only the full screen of a video', async ({ page }) => {
    const { pressBack } = await simulateShell(page, 'android')
    await signInAs(page, '13800000001')
    await page.goto('/#/pagesSub/service/service-list/detail?id=1001')
    const clip = topPage(page).locator('video').first()
    await clip.click()
    const fillsScreen = () => clip.evaluate(video => document.fullscreenElement === video)
    await expect.poll(fillsScreen).toBe(true)
    await page.waitForTimeout(readingTime)
    await pressBack()
    await expect.poll(fillsScreen).toBe(false)
    // Gives an unwanted step back time to show. Without the pause, the check could pass just
    // before the page changed.
    await page.waitForTimeout(readingTime)
    await expect(topPage(page)).toHaveAttribute('data-page', 'pagesSub/service/service-list/detail')
  })

  test('leads away from a site that asks for the phone\'s position again and again', async ({ page, baseURL }) => {
    let on = true
    const { views, pressBack } = await simulateShell(page, 'android', {
      Position: { isOn: () => ({ on }), openSettings: noReply, locate: noReply },
    })
    await signInAs(page, '13800000001')
    await withoutReminder(page, '1')
    await page.goto('/')
    await expect(topPage(page)).toHaveAttribute('data-page', 'pages/home/home')
    // The same server under another host name, so to the app it's a foreign site.
    const hostile = `${baseURL!.replace('localhost', 'hostile.localhost')}/bridge`
    await page.evaluate(url => void (location.hash = `/pagesSub/webview/commonwebview?url=${encodeURIComponent(url)}`), hostile)
    await expect.poll(() => views.size).toBe(1)
    // Switched off only after the site has opened; isOn reads the variable anew at each call.
    on = false
    const [site] = views.values()
    // Evaluating can fail while the view is still loading. Such a failure counts as not ready, and
    // the poll goes on.
    await expect.poll(() => site.evaluate('typeof CvBridge').catch(() => 'undefined')).not.toBe('undefined')
    // Asks about 16 times during each 800 ms pause below. If every request could bring the message
    // back, the two presses would be used up on closing it.
    await site.evaluate(`setInterval(() => CvBridge.invoke('location.get').catch(() => {}), 50); 0`)
    const allow = page.getByRole('button', { name: '允许', exact: true })
    await expect(allow).toBeVisible()
    await page.waitForTimeout(readingTime)
    await allow.click()
    await expect(page.getByText('定位未开启')).toBeVisible()
    for (let tries = 0; tries < 2; tries++) {
      await page.waitForTimeout(800)
      await pressBack()
    }
    await expect(topPage(page)).toHaveAttribute('data-page', 'pages/home/home')
    await page.waitForTimeout(2000)
    // One late message is tolerated and closed. After that it must stay away, and this press must
    // not have led out of the home page.
    if (await page.getByText('定位未开启').isVisible()) await pressBack()
    await page.waitForTimeout(1000)
    await expect(page.getByText('定位未开启')).toBeHidden()
    await expect(topPage(page)).toHaveAttribute('data-page', 'pages/home/home')
  })
})
