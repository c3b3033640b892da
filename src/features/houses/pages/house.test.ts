/*
 * Plays whole journeys through the house pages of the app against the sandbox server. A test opens
 * a page as one user, taps and types, then checks the page, the store or the server's own record
 * in `houses`. It also changes such records directly, to stand for what happens away from this
 * phone, such as an approval or an unbinding. Whatever loses, delays or refuses an answer has to
 * be set up before the tap that sends the request.
 */
import { fireEvent, waitFor, within } from '@testing-library/dom'
import { beforeEach, expect, test } from 'vitest'
import { modals } from '@/platform/dialogs'
import { back, push, topPage } from '@/platform/pages'
import { wait } from '@/platform/timers'
import { keepCommunityToday } from '@/services/session/communityDistance'
import { store } from '@/store'
import { houseBindings } from '~/sandbox/features/houses/houseBindings'
import { messagesOf } from '~/sandbox/ground/messages'
import { Refusal } from '~/sandbox/http'
import { chooseRoom, dialogs, awaitNetworkError, ageLostAnswer, openApp, page, signIn, tap, type } from '~/test/app'
import { delayAnswers, goOfflineAfter, loseAnswers, sandbox } from '~/test/sandbox'

const { houses } = sandbox.world
/**
 * Takes the last match, because a user can have several records for one door: after a second
 * application this finds the new one, not the cancelled one.
 */
const ofDoor = (doorNumber: string, userId: string) => houses.findLast(house => house.doorNumber === doorNumber && house.userId === userId)!
/**
 * The path of an open page has neither the leading slash nor the query that `push` accepts.
 */
const at = (path: string) => waitFor(() => expect(topPage()!.path).toBe(path))
const card = (text: string) => within(page().getByText(text).closest('article')!)

async function open(path: string, phone?: string) {
  await openApp()
  await signIn(phone)
  await push(path)
}

beforeEach(() => {
  keepCommunityToday() // the app won't suggest another community today
  // `splice(0)` empties the list before the dialogs are answered, so a dialog that opens in
  // response stays in it.
  modals.splice(0).forEach(({ answer }) => answer({ confirm: false, content: '' }))
})

test('the user must choose a community before a house, and can correct a refused application', async () => {
  await open('/pagesSub/house/addHouse', '13800000004')
  await waitFor(() => page().getByPlaceholderText('请选择房屋').click())
  await waitFor(() => dialogs().getByText('请选择小区'))
  await chooseRoom('金桂花园', '5幢', '301室')
  // The second choice has to replace the first one completely, community included. The door number
  // joins the parts below the community: "2幢", "2单元" and "101室" become "2幢2单元101室".
  await chooseRoom('听澜雅苑', '2幢', '2单元', '101室')
  await tap('业主')
  await tap('确定')
  await waitFor(() => dialogs().getByText('已提交，审核中'))
  // This is the server's own object, not a copy, so the checks further down see what the review
  // and the new submission do to it.
  const application = ofDoor('2幢2单元101室', '4')
  expect(application).toMatchObject({ communityName: '听澜雅苑', approvalStatus: '0', authName: '周明', authPhone: '13800000004' })

  await open('/pagesSub/house/house', '13800000004')
  await tap('查看审核中的申请')
  await at('pagesSub/house/apply')

  await open('/pagesSub/house/review/review', '13800000005')
  await tap(/2幢2单元101室/)
  await tap('拒绝')
  await tap('确定')
  // `getByText` doesn't look at placeholders, so this waits for the message about the missing
  // reason, not for the input field.
  await waitFor(() => page().getByText('请填写审核事由'))
  await type('请填写审核事由', '身份有误')
  // The button works only after a moment. If the server's answers seem to differ, the reviewer has to choose again.
  await waitFor(() => {
    // `waitFor` may run this many times. The condition stops the clicks as soon as the refusal has
    // reached the server.
    if (application.approvalStatus !== '2') {
      fireEvent.click(page().getByText('拒绝'))
      fireEvent.click(page().getByText('确定'))
    }
    expect(application.approvalStatus).toBe('2')
  }, { interval: 1200 })

  await wait(400) // the server's list shows a change a moment later
  // The new name shows that a corrected application takes the user's present name, not the one
  // stored with the first attempt.
  sandbox.world.userOfPhone('13800000004')!.nickName = '周明远'
  await open('/pagesSub/house/apply', '13800000004')
  await tap('修改后重新提交')
  await tap('租户')
  await tap('确定')
  await waitFor(() => expect(application).toMatchObject({ approvalStatus: '0', identity: '2', authName: '周明远' }))

  application.approvalStatus = '1'
  await wait(400) // the server's list shows a change a moment later
  // The message about the refusal outlives it. Its link is opened twice below, first when the
  // application has been approved and then when it has been cancelled.
  const refusal = messagesOf(sandbox.world).find(({ userId, title }) => userId === '4' && title === '房屋认证未通过')!.path!
  await open(refusal, '13800000004')
  await at('pagesSub/house/house')
  dialogs().getByText('该房屋已通过认证，无需重新提交')

  application.approvalStatus = '3'
  loseAnswers('/userHouseInfo', 1)
  await open(refusal, '13800000004')
  await tap('确定')
  await at('pages/home/home')
  // A refused application was corrected in place, but a cancelled one stays and gets a successor.
  // There is just one new record, although the answer to its request got lost.
  expect(houses.filter(({ userId }) => userId === '4').map(({ approvalStatus }) => approvalStatus)).toEqual(['3', '0'])
})

test('if an application was cancelled after its answer got lost, the user can apply for the same house again', async () => {
  async function apply() {
    await open('/pagesSub/house/addHouse', '13800000002')
    await chooseRoom('金桂花园', '5幢', '301室')
    await tap('租户')
    await tap('确定')
  }
  // Has to come before `apply`, because the connection breaks with that very request. The
  // application still reaches the server, which is why `ofDoor` finds it below.
  const comeBack = goOfflineAfter('/userHouseInfo')
  await apply()
  await waitFor(() => dialogs().getByText('正在确认结果，请稍候'))
  await awaitNetworkError()
  comeBack()
  ageLostAnswer('house')
  const first = ofDoor('5幢301室', '2')
  first.approvalStatus = '3'
  await apply()
  await waitFor(() => dialogs().getByText('已提交，审核中'))
  // `toBe` compares identities. If the app had taken the cancelled application for the lost
  // answer, `ofDoor` would still return `first`.
  expect(ofDoor('5幢301室', '2')).not.toBe(first)
})

test('a review and an application keep their entries when the user has to sign in again', async () => {
  const expire = () => {
    throw new Refusal('登录状态已过期', 401)
  }
  async function signInAgain(phone?: string) {
    await tap('去登录', dialogs)
    await at('pagesSub/login/login')
    // Registers the normal answers again in place of `expire`. Without this, the next submission
    // would be refused with 401 once more.
    houseBindings(sandbox)
    await signIn(phone)
  }
  const application = ofDoor('3幢1单元1202室', '9')
  await open(`/pagesSub/house/review/detail?id=${application.id}`)
  await tap('拒绝')
  await type('请填写审核事由', '合同上是另一个名字')
  sandbox.post('/app/userHouseInfo/houseCheckSubmit', expire)
  await tap('确定')
  // No phone number here, because the review was opened by the default user. The application below
  // passes its number again, so that the same user comes back.
  await signInAgain()
  await tap('拒绝')
  await waitFor(() => page().getByDisplayValue('合同上是另一个名字'))

  await open('/pagesSub/house/addHouse', '13800000002')
  await chooseRoom('听澜雅苑', '2幢', '2单元', '101室')
  await tap('租户')
  sandbox.post('/app/userHouseInfo', expire)
  await tap('确定')
  await signInAgain('13800000002')
  await waitFor(() => page().getByDisplayValue('2幢2单元101室'))
  await tap('确定')
  await waitFor(() => expect(ofDoor('2幢2单元101室', '2')).toMatchObject({ communityName: '听澜雅苑', identity: '2' }))
})

test('if the server refuses a new default house, the page shows the old one again', async () => {
  sandbox.put('/app/userHouseInfo/updateDefaultHouse', () => { throw new Refusal('请稍后再试') })
  await open('/pagesSub/house/house')
  const radios = () => page().getAllByRole('radio').map(radio => radio.getAttribute('aria-checked'))
  // `getAllByRole` throws while there are no radio buttons, so `waitFor` returns the first list
  // that has some.
  const before = await waitFor(radios)
  page().getAllByRole('radio', { checked: false })[0].click()
  await waitFor(() => dialogs().getByText('请稍后再试'))
  // The refusal has been shown by now, so this can't pass merely because the page hasn't reacted
  // to the click yet.
  await waitFor(() => expect(radios()).toEqual(before))
})

test('a user who was unbound from a house no longer sees who lives there', async () => {
  // `Number` turns "0", an empty string and null into 0, and a missing value into NaN. All of them
  // count as still bound.
  const ownHouse = houses.find(({ userId, isUnbind }) => userId === '1' && !Number(isUnbind))!
  await open(`/pagesSub/house/detail?houseId=${ownHouse.houseId}`)
  await page().findByText('李明')
  // The detail page stays below this one, so going back has to load the house again instead of
  // showing what it already had.
  await push('/pagesSub/mime/about')
  ownHouse.isUnbind = '1'
  await back()
  await page().findByText('您还未绑定该房屋')
  expect(page().queryByText('李明')).toBeNull()
  ownHouse.isUnbind = '0'
})

test('when the user returns to the app after leaving a house on another phone, it shows their next house', async () => {
  await open('/pagespropertyServices/repairRequest/repairRequest')
  await page().findByDisplayValue('江畔云庭 3幢1单元1202室')
  const leftHouse = ofDoor('3幢1单元1202室', '1')
  leftHouse.isUnbind = '1'
  // Stands for the return to the app. The page isn't opened again, so the event alone has to make
  // it load the houses.
  document.dispatchEvent(new Event('visibilitychange'))
  await page().findByDisplayValue('金桂花园 7幢2单元501室')
  leftHouse.isUnbind = '0'
})

test('users learn that their house was lost while they signed in again, but not that it is gone after they have unbound it', async () => {
  await open('/pagespropertyServices/repairRequest/repairRequest')
  const lostHouse = ofDoor('3幢1单元1202室', '1')
  lostHouse.isUnbind = '1'
  await push('/pagesSub/login/login')
  await signIn()
  await at('pagespropertyServices/repairRequest/repairRequest')
  await tap('知道了', dialogs)
  // The house has to be back before the second half, which expects it to become the current one
  // after the other house is unbound.
  lostHouse.isUnbind = '0'

  await push('/pagesSub/house/house')
  await page().findByText('金桂花园 7幢2单元501室')
  // Holds back the list of houses until `showHouses` is called, so that it arrives after the user
  // has left the page.
  const showHouses = delayAnswers('/myList')
  fireEvent.click(within(page().getByText('金桂花园 7幢2单元501室').closest<HTMLElement>('.van-swipe-cell')!).getByText('解绑'))
  await tap('确定', dialogs)
  await waitFor(() => expect(ofDoor('7幢2单元501室', '1').isUnbind).toBe('1'))
  await wait(500)
  await back()
  showHouses()
  await waitFor(() => expect(store.currentHouse.doorNumber).toBe('3幢1单元1202室'))
  // Gives an unwanted dialog time to open. Without the pause, the check could pass too early.
  await wait(100)
  expect(dialogs().queryByText('知道了')).toBeNull()
})

test('after a refusal, the app promises no house that still waits for its approval', async () => {
  await openApp()
  await signIn('13800000003')
  const refused = ofDoor('2幢1单元602室', '3')
  // The copy has to be made before the status changes, or the second house would count as refused
  // too.
  houses.push({ ...refused, id: 'next', houseId: 'next', doorNumber: '2幢1单元702室' })
  refused.approvalStatus = '2'
  document.dispatchEvent(new Event('visibilitychange'))
  await dialogs().findByText('听澜雅苑 2幢1单元602室的绑定申请未通过或已取消，听澜雅苑 2幢1单元702室仍在审核中')
})

test('pages for residents open right after the approval, and a user who leaves a house sees their next one', async () => {
  // `push` rejects when the app doesn't let the user in, and `open` passes the error on.
  await expect(open('/pagesProperty/notice', '13800000003')).rejects.toThrow()
  await waitFor(() => expect(modals.map(({ options }) => options.confirmText)).toContain('再等等'))
  modals.splice(0)
  ofDoor('2幢1单元602室', '3').approvalStatus = '1'
  // Nothing tells the app about the approval, so `push` itself has to find out before it decides.
  await push('/pagesProperty/notice')
  expect(topPage()!.path).toBe('pagesProperty/notice')

  await open('/pagesSub/house/house')
  // A pending application for the same door, with another identity. The page must still open and
  // unbind the approved house. From here on `ofDoor` would find this record instead.
  houses.push({ ...ofDoor('3幢1单元1202室', '1'), id: 'again', identity: '2', approvalStatus: '0' })
  await tap('江畔云庭 3幢1单元1202室')
  await waitFor(() => page().getByText('李明'))
  await tap('解除绑定')
  // Until the dialog is there, `find` returns undefined and the call throws, so `waitFor` tries
  // again. The answer is given once.
  await waitFor(() => modals.find(({ options }) => options.text === '确定解绑该房屋吗？')!.answer({ confirm: true, content: '' }))
  await at('pagesSub/house/house')
  // Removes the extra application, which works as long as it is still the last record.
  houses.pop()
  await waitFor(() => expect([store.currentHouse.doorNumber, store.communityName]).toEqual(['7幢2单元501室', '金桂花园']))
  await waitFor(() => expect(page().queryByText('江畔云庭 3幢1单元1202室')).toBeNull())
  await push('/pagesSub/house/apply')
  await waitFor(() => card('江畔云庭 3幢1单元1202室').getByText('已解绑'))
})
