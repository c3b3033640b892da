import type { Page } from '@playwright/test'
import { endTrade, tradesOf } from '../sandbox/ground/payments.ts'
import { expect, shown, signInAs, test, withoutReminder } from './app.ts'
import { agents, giveShell, silence } from './shell.ts'

/** Another app covers this one, or has gone again. */
const cover = (page: Page, visibility: 'hidden' | 'visible') => page.evaluate((visibility) => {
  Object.defineProperty(document, 'visibilityState', { value: visibility, configurable: true })
  document.dispatchEvent(new Event('visibilitychange'))
}, visibility)

for (const system of ['android', 'ios'] as const) {
  test.describe(system, () => {
    test.use({ userAgent: agents[system] })

    test('the mall closes, pictures get into the album, and a payment app that never reports back holds nobody up', async ({ page, sandbox, baseURL }) => {
      const albums: { identifier: string, name: string }[] = []
      const pictures: { path: string, albumIdentifier?: string }[] = []
      let isAlbumOpen = false
      const { views } = await giveShell(page, system, {
        Media: {
          getAlbums: () => ({ albums }),
          createAlbum: ({ name }: { name: string }) => void albums.push({ name, identifier: `/albums/${name}` }),
          savePhoto: (picture: typeof pictures[0]) => isAlbumOpen
            ? void pictures.push(picture)
            : Promise.reject({ message: 'Access to photos not allowed by user', code: 'accessDenied' }),
        },
        Wechat: { isInstalled: silence, launchMiniProgram: silence },
        AppLauncher: { openUrl: silence },
      })
      await signInAs(page, '13800000001')
      await withoutReminder(page, '1')
      await page.goto('/')
      await shown(page).getByText('商城', { exact: true }).click()
      await expect.poll(() => views.size).toBe(1)
      const [mall] = views.values()
      await expect(mall.getByText('赣南脐橙')).toBeVisible()
      await shown(page).getByLabel('关闭').click()
      await expect(shown(page)).toHaveAttribute('data-page', 'pages/home/home')
      await expect.poll(() => mall.isClosed()).toBe(true)

      await page.evaluate(url => void (location.hash = `/pagesSub/webview/commonwebview?url=${encodeURIComponent(url)}`), `${baseURL}/bridge`)
      await expect.poll(() => views.size).toBe(2)
      const partner = [...views.values()][1]
      await partner.locator('[data-method="media.saveImage"]').click()
      await expect(page.getByText('授权失败，无法保存图片')).toBeVisible()
      isAlbumOpen = true
      await partner.locator('[data-method="media.saveImage"]').click()
      await expect(page.getByText('保存成功')).toBeVisible()
      expect(pictures).toMatchObject([{ path: expect.stringMatching(/^data:image\/png;base64,/), ...(system === 'android' && { albumIdentifier: '/albums/Welmo' }) }])
      await shown(page).getByLabel('关闭').click()

      await page.evaluate(() => void (location.hash = '/pagesSub/mime/wallet/recharge'))
      await shown(page).getByPlaceholder('请输入自定义充值金额').fill('260')
      await shown(page).getByRole('button', { name: '立即充值' }).click()
      const pay = shown(page).getByRole('button', { name: '确认支付 ¥260.00' })
      await pay.click()
      await expect.poll(() => tradesOf(sandbox.world).size).toBe(1)
      await cover(page, 'hidden')
      await cover(page, 'visible')
      await shown(page).getByText('支付宝支付').click()
      await pay.click()
      await expect.poll(() => tradesOf(sandbox.world).size).toBe(2)
      await cover(page, 'hidden')
      endTrade(sandbox.world, [...tradesOf(sandbox.world).keys()][1], true)
      await cover(page, 'visible')
      await expect(shown(page).getByText('支付成功')).toBeVisible()
    })
  })
}
