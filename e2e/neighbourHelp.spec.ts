/*
 * Plays two residents in two browser pages against one sandbox world: the first posts an errand
 * for 50 points, the second accepts it, and the first confirms that it is done. Control alternates
 * between the pages and the sandbox, where the test approves the post and reads both balances. The
 * second test lengthens names in the app's API responses to 200 letters and measures several lists
 * on a 320 px wide screen.
 */
import { approveHelp, helpsOf } from '../sandbox/features/neighbourhood/neighborhoodHelp.ts'
import { pointsOf } from '../sandbox/features/points/points.ts'
import { enterPassword, expect, topPage, signInAs, test } from './app.ts'

test('a resident offers points for help, and the neighbour who helps gets them', async ({
  page, browser, baseURL, sandbox,
}) => {
  const { helps } = helpsOf(sandbox.world)
  // Reads both balances afresh on each call, user 1 first. [1210, 0] after the post and [1210, 50]
  // at the end show that the helper gains points only by the confirmation, and that the
  // confirmation takes nothing more from the asker.
  const points = () => ['1', '2'].map(userId => pointsOf(sandbox.world, { userId }))
  const errand = '明天下午请帮我取一个快递'
  await signInAs(page, '13800000001')
  await page.goto('/#/pagesneighborhood/neighborhoodHelp/list')
  const asking = topPage(page)
  await asking.getByRole('button', { name: '发布' }).click()
  await asking.getByPlaceholder(/详细描述/).fill(errand)
  await asking.getByText('支付积分感谢').click()
  await asking.getByPlaceholder('输入分值').fill('50')
  await asking.getByPlaceholder(/取件码/).fill('取件码 8-1-2207')
  await asking.getByRole('button', { name: '发布' }).click()
  await enterPassword(asking)
  await expect(asking).toHaveAttribute('data-page', 'pagesneighborhood/neighborhoodHelp/list')
  expect(points()).toEqual([1210, 0])
  // The index is read only now, after the post, so this relies on the array from the start of the
  // test having the new request at its front.
  approveHelp(sandbox.world, helps[0])

  // This page gets a browser context of its own, so the second login doesn't replace the first
  // one.
  const neighbour = await browser.newPage({ baseURL })
  await signInAs(neighbour, '13800000002')
  await neighbour.goto('/#/pagesneighborhood/neighborhoodHelp/list')
  const helping = topPage(neighbour)
  await helping.getByRole('tab', { name: '最新' }).click()
  await helping.getByText(errand).click()
  await helping.getByRole('button', { name: '我来提供帮助' }).click()
  await neighbour.getByRole('button', { name: '确定' }).dblclick()
  await expect(helping.getByText('取件码 8-1-2207')).toBeVisible()

  await asking.getByRole('button', { name: '我的' }).click()
  await asking.getByText(errand).click()
  await expect(asking.getByText('陈建国(5幢803室)')).toBeVisible()
  await asking.getByRole('button', { name: '确认完成' }).click()
  // A double click may confirm twice. The balance of exactly 50 below shows that the points are
  // still paid once, not 100.
  await page.getByRole('button', { name: '确定' }).dblclick()
  await expect(asking.getByText('完成时间')).toBeVisible()
  expect(points()).toEqual([1210, 50])

  await neighbour.goto('/#/pagesSub/mime/message/index')
  await helping.getByText('王晓梅送您 50 积分，谢谢帮忙').click()
  await expect(helping.getByText('完成时间')).toBeVisible()
})

test.describe('on a small phone', () => {
  test.use({ viewport: { width: 320, height: 568 } })

  test('the name of a neighbour takes one line, and what stands beside it stays on the screen', async ({ page }) => {
    const long = 'w'.repeat(200)
    // The real response is fetched and only the values of three keys are replaced, so status,
    // headers and all other data stay as the sandbox sent them. `$1` puts the key back:
    // "nickName":"x" becomes "nickName":"www…". The route has to exist before the login, or names
    // loaded then would stay short.
    await page.route('**/app-api/**', async (route) => {
      const response = await route.fetch()
      const body = (await response.text()).replace(/"(nickName|userName|orientation)":"[^"]*"/g, `"$1":"${long}"`)
      await route.fulfill({ response, body })
    })
    await signInAs(page, '13800000001')
    for (const path of [
      'neighborhoodHelp/list', 'neighborhoodHelp/detail?id=h12', 'interest-community/index', 'cornerShop/myList', 'propertyRent/list',
    ]) {
      await page.goto(`/#/pagesneighborhood/${path}`)
      const name = topPage(page).getByText(long).first()
      // A ratio of 1 demands that the whole box is on the screen, so a name that isn't cut off
      // fails. The height below 30 px rules out a second line.
      await expect(name).toBeInViewport({ ratio: 1 })
      expect((await name.boundingBox())!.height).toBeLessThan(30)
    }
  })
})
