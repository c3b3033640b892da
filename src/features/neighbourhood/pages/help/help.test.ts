/*
 * Tests the pages for help between neighbours through the app, against the sandbox. Several tests
 * change a record in `helps` while a page is open, as another neighbour or another phone would,
 * and check that the page notices before it acts. The sign-in, the points and the records are
 * shared, so the order matters: the first test spends all points, and the request 'h8' passes from
 * one test to the next, first accepted, then done, then waiting again.
 */
import { fireEvent, waitFor, within } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import { push, refreshTopPage, topPage } from '@/platform/pages'
import { helpsOf, neighborhoodHelp } from '~/sandbox/features/neighbourhood/neighborhoodHelp'
import { pointsOf } from '~/sandbox/features/points/points'
import { Refusal } from '~/sandbox/http'
import { awaitPage, dialogs, enterPayPassword, openApp, page, signIn, tap, type } from '~/test/app'
import { loseAnswers, sandbox } from '~/test/sandbox'

const { helps } = helpsOf(sandbox.world)
/**
 * Reads the balance from the sandbox rather than from the page; '1' is the signed-in user.
 */
const points = (userId = '1') => pointsOf(sandbox.world, { userId })
const folder = '/pagesneighborhood/neighborhoodHelp'

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('a user can\'t offer more points than they have, and pays them only once, even if the server\'s answer gets lost', async () => {
  const before = helps.length
  await openApp(`${folder}/list`)
  await tap('发布')
  await type(/详细描述/, '周末刷单，日结')
  await tap('发布')
  await dialogs().findByText('内容含有广告，请修改后再发布')
  await type(/详细描述/, '帮忙浇三天花')
  await tap('支付积分感谢')
  await waitFor(() => page().getByText('可用：1260积分'))
  // Zero, a fraction, and 1261, which is one more than the 1260 available: each has its own
  // message, and none may publish a request or cost points.
  for (const [reward, mistake] of [['0', '请输入有效的积分数量'], ['2.5', '积分必须为整数'], ['1261', '积分不足']]) {
    await type('输入分值', reward)
    await tap('发布')
    await dialogs().findByText(mistake)
  }
  expect([helps.length, points()]).toEqual([before, 1260])

  // The answer to the first attempt is lost, so the app can't know whether the request was saved.
  // One new request and a balance of exactly 0 show that nothing was done twice.
  loseAnswers('/neighborhoodHelp', 1)
  await type('输入分值', '1260')
  await tap('发布')
  await enterPayPassword()
  await dialogs().findByText('添加成功')
  await waitFor(() => expect(topPage()!.path).toBe('pagesneighborhood/neighborhoodHelp/list'))
  expect([helps.length, points()]).toEqual([before + 1, 0])
})

test('if another neighbour has just accepted a request, the page says so, and hides the private information', async () => {
  // The private texts are put into the record so that the last check has something to look for.
  // `Object.assign` returns the same object, so later changes to `help` reach the sandbox too.
  const help = Object.assign(helps.find(({ id }) => id === 'h9')!, { secretInfo: '2幢一楼', phone: '13900000000' })
  await openApp(`${folder}/detail?id=${help.id}`)
  await waitFor(() => page().getByText('我来提供帮助'))
  // The open page still offers to help, while the sandbox already has user '2' as the helper.
  Object.assign(help, { helpStatus: '1', helpUserId: '2' })
  await tap('我来提供帮助')
  await tap('确定', dialogs)
  await dialogs().findByText('求助内容或接单情况有变化，请核对后再操作')
  await page().findByText('已接单')
  // Keeps the forbidden texts that are found on the page, so a failure names them.
  expect(['我来提供帮助', '接单信息', '2幢一楼'].filter(text => page().queryByText(text))).toEqual([])
})

test.each([
  ['', '记录不存在'], ['?id=gone', '该求助不存在或已删除'],
])('with the query "%s", the page says that there is no such request', async (query, text) => {
  await openApp(`${folder}/detail${query}`)
  await page().findByText(text)
})

test('if the helper has changed, the points aren\'t given until the author has seen the new helper', async () => {
  const help = helps.find(({ id }) => id === 'h8')!
  await openApp(`${folder}/detail?id=${help.id}`)
  await waitFor(() => page().getByText('确认完成'))
  // The page still shows the previous helper at this point, and the author is about to confirm on
  // that basis.
  help.helpUserId = '3'
  await tap('确认完成')
  await tap('确定', dialogs)
  await dialogs().findByText('接单情况有变化，请核对后再操作')
  await page().findByText(/林小雨/)
  // The state '1' means that the request is still only accepted, and the new helper has received
  // nothing.
  expect([help.helpStatus, points('3')]).toEqual(['1', 0])
})

test('the points aren\'t given again if the author has already given them, for example on another phone', async () => {
  const help = helps.find(({ id }) => id === 'h8')!
  await openApp(`${folder}/detail?id=${help.id}`)
  await waitFor(() => page().getByText('确认完成'))
  help.helpStatus = '2'
  let given = 0
  // This handler takes the place of the sandbox's own and only counts, so 0 at the end proves that
  // the call wasn't even sent, not merely that it was refused.
  sandbox.post('/app/neighborhoodHelp/complete/:id', () => void given++)
  await tap('确认完成')
  await tap('确定', dialogs)
  await dialogs().findByText('接单情况有变化，请核对后再操作')
  await page().findByText('完成时间')
  expect(given).toBe(0)
})

test('when a request is revoked, its author gets the points back, and can then delete the request', async () => {
  const before = points()
  helps.find(({ content }) => content.includes('出差三天'))!.helpUserId = '2'
  await openApp(`${folder}/myList`)
  await tap('待帮忙', () => within(document.querySelector<HTMLElement>('.page.top .states')!))
  const waiting = () => page().queryByText(/出差三天/)
  await waitFor(() => expect(waiting()).toBeTruthy())
  fireEvent.click(within(waiting()!.closest<HTMLElement>('.me-card')!).getByText('撤销'))
  await tap('时间有变')
  await tap('确认撤销')
  await waitFor(() => expect(waiting()).toBeNull())
  // The reward of this request was 60 points.
  expect(points()).toBe(before + 60)

  await tap('已撤销')
  await waitFor(() => expect(waiting()).toBeTruthy())
  fireEvent.click(within(waiting()!.closest<HTMLElement>('.me-card')!).getByText('删除记录'))
  await tap('确定', dialogs)
  await waitFor(() => expect(waiting()).toBeNull())
  // Deleting the revoked request must not pay the 60 points back a second time.
  expect(points()).toBe(before + 60)
})

test('if a neighbour accepts a request while its author chooses a reason to revoke it, the author can\'t revoke it any more', async () => {
  // Earlier tests have changed 'h8', so it is first put back to waiting, without a helper.
  const help = Object.assign(helps.find(({ id }) => id === 'h8')!, { helpStatus: '0', helpUserId: undefined })
  await openApp(`${folder}/detail?id=${help.id}`)
  await tap('撤销')
  await page().findByText('确认撤销')
  Object.assign(help, { helpStatus: '1', helpUserId: '2' })
  // Reloads the page while the choice of reasons is still open; the new state has to close it.
  refreshTopPage()
  await page().findByText('接单信息')
  await waitFor(() => expect(page().queryByText('确认撤销')).toBeNull())
})

test('after a new sign-in the form still holds the private information, which isn\'t in the draft', async () => {
  await openApp(`${folder}/list`)
  await push(`${folder}/postHelp`)
  await type(/详细描述/, '帮忙取个快递')
  await type(/门牌号/, '取件码 5-2-3017')
  // Publishing is refused with 401, as after an expired sign-in, until the call of
  // `neighborhoodHelp` below puts the sandbox's own handlers back.
  sandbox.post('/app/neighborhoodHelp', () => {
    throw new Refusal('登录状态已过期', 401)
  })
  await tap('发布')
  await tap('去登录', dialogs)
  await awaitPage('pagesSub/login/login')
  neighborhoodHelp(sandbox)
  await signIn()
  await waitFor(() => page().getByDisplayValue('帮忙取个快递'))
  // `getByDisplayValue` throws if there is no such field, so it needs no `expect`.
  page().getByDisplayValue('取件码 5-2-3017')
  // The draft's key contains the user's id. The pick-up code is in the form but not in this stored
  // text, so the form can't have got it back from the draft.
  expect(localStorage['draft:1:help']).toContain('帮忙取个快递')
  expect(localStorage['draft:1:help']).not.toContain('3017')
})

test('the user can offer a reward while the number of their points is still loading', async () => {
  // This promise never settles, so the balance keeps loading for the whole test.
  sandbox.get('/app/integral/getUserIntegral', () => new Promise(() => {}))
  await openApp(`${folder}/postHelp`)
  await type(/详细描述/, '帮忙遛狗')
  await tap('支付积分感谢')
  await type('输入分值', '10')
  await tap('发布')
  // The keypad for the pay password shows that the form went on without waiting for the balance.
  await page().findByLabelText('数字键盘')
})
