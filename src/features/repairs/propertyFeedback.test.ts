/*
 * Drives the pages for repairs and complaints against the sandbox's server, mostly through awkward
 * moments: lost replies, refusals, edits by two people at once and houses that change under an
 * open form. Tests play the other person by changing a record in place while a page is open. The
 * records are shared and keep such changes, so the order of the tests matters: repair 7, for
 * instance, is used again after an earlier test has answered it.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { afterEach, beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { dictUtil } from '@/api/dictUtil'
import dayjs from '@/platform/dayjs'
import { lifecycle } from '@/platform/lifecycle'
import { pageStack } from '@/platform/pages'
import { setStorage } from '@/platform/storage'
import { wait } from '@/platform/timers'
import { store } from '@/store'
import { feedbackOf, propertyFeedback } from '~/sandbox/features/repairs/propertyFeedback'
import { dictionary } from '~/sandbox/ground/dictionaries'
import { Refusal } from '~/sandbox/http'
import { dialogs, awaitNetworkError, ageLostAnswer, collectToasts, openApp, page, signIn, tap, type } from '~/test/app'
import { goOfflineAfter, loseAnswers, refusalPattern, sandbox } from '~/test/sandbox'

const records = feedbackOf(sandbox.world)
const find = (id: string) => records.find(record => record.id === id)!
const stars = () => [...document.querySelectorAll('.page.top .van-rate__item')]
const countFullStars = () => document.querySelectorAll('.page.top .van-rate__icon--full').length

/**
 * Fills the form by way of a stored draft instead of tapping through its pickers. Each entry
 * becomes a pair with the value in second place, so '门铃不响' is stored as ['', '门铃不响']. The draft
 * has to be in storage before the page opens, because the form picks it up from there.
 */
async function openFilledForm(entries: { repairType: string, appointmentTime: string, description: string }) {
  const changes = Object.entries(entries).map(([name, value]) => [name, ['', value]])
  setStorage('draft:1:repair:', { changes: Object.fromEntries(changes) })
  await openApp('/pagespropertyServices/repairRequest/repairRequest')
}

// One test sets the clock ahead; the real one must return even if that test fails.
afterEach(() => void vi.useRealTimers())

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('the stars of a rating light up only after the user has confirmed them and the server has saved them', async () => {
  await openApp('/pagespropertyServices/feedBack/feedBackRecord')
  await tap('已完成')
  await waitFor(() => expect(stars()).toHaveLength(5))
  fireEvent.click(stars()[1].firstElementChild!)
  await tap('取消', dialogs)
  // Cancelling the question must leave the stars dark, although one was clicked.
  await waitFor(() => expect(countFullStars()).toBe(0))

  const answer = find('3')
  // Sets the complaint back on the server only. The open page still offers its stars, so the
  // server has to refuse the rating.
  answer.repairProgress = '1'
  fireEvent.click(stars()[3].firstElementChild!)
  await tap('确定', dialogs)
  await waitFor(() => dialogs().getByText(refusalPattern('处理完成后才能评价')))
  answer.repairProgress = '2'
  await openApp('/pagespropertyServices/feedBack/feedBackRecord')
  await tap('已完成')
  // After the refusal the reopened list must still show an unrated complaint.
  await waitFor(() => expect([stars().length, countFullStars()]).toEqual([5, 0]))
  fireEvent.click(stars()[3].firstElementChild!)
  await tap('确定', dialogs)
  await waitFor(() => expect([answer.evaluateStar, countFullStars()]).toEqual([4, 4]))
})

test('if the tabs of a list can\'t be loaded, the page says that loading has failed, not that the list is empty', async () => {
  // With the tabs still in the cache the page wouldn't ask the server, and the refusal below would
  // have no effect.
  dictUtil.clearDictCache('repair_progress')
  sandbox.get('/getAllDictByDictType', () => Promise.reject(new Refusal('系统繁忙')))
  await openApp('/pagespropertyServices/feedBack/feedBackRecord')
  const again = await page().findByText('重新加载')
  // Brings the real dictionary back, so that the retry can succeed.
  dictionary(sandbox)
  fireEvent.click(again)
  await tap('已完成')
  await waitFor(() => expect(stars()).toHaveLength(5))
})

test('if the choices of a field can\'t be loaded, the app asks the user to wait and loads them again by itself', async () => {
  dictUtil.clearDictCache('feedback_type')
  sandbox.get('/getAllDictByDictType', () => Promise.reject(new Refusal('系统繁忙')))
  await openApp('/pagespropertyServices/feedBack/feedBackRequest')
  await tap('请选择投诉类型')
  await page().findByText('选项加载中，请稍候')
  dictionary(sandbox)
  // Nothing is tapped after the dictionary is back: the choices have to appear without the user's
  // help.
  await page().findByText('环境卫生')
})

test('if the resident or a colleague has changed a repair, staff see the change before they can send their answer', async () => {
  const repair = find('7')
  await signIn('13800000005')
  await openApp('/pagespropertyServices/repairRequest/detail?userType=worker&id=7')
  await tap('上门维修')
  await type('请填写维修反馈', '带上新的软管')
  // The resident moves the appointment while staff have the page open.
  repair.appointmentTime = '2099-1-2 18:00 - 18:30'
  await tap('提交')
  await waitFor(() => dialogs().getByText('住户刚修改了内容，请核对后再提交'))
  await waitFor(() => page().getByDisplayValue(repair.appointmentTime!))
  // The first attempt must only warn and refresh the page, not save over a change that staff
  // haven't seen.
  expect(repair.repairProgress).toBe('0')
  // The refresh brings in the resident's time but must keep the text that staff have typed.
  page().getByDisplayValue('带上新的软管')
  // Now a colleague answers as well, with another method and a text of their own.
  Object.assign(repair, { repairProgress: '1', repairMethod: '1', repairFeedback: '已约明天上午' })
  await tap('提交')
  await waitFor(() => dialogs().getByText('同事刚更新了处理结果，请核对后再提交'))
  await wait(1000) // the user reads the message
  // The visit is chosen again, because the colleague's answer had put method '1' in its place.
  await tap('上门维修')
  await tap('提交')
  // The texts are joined, the colleague's first and on its own line, so neither is lost. The
  // appointment stays the resident's.
  await waitFor(() => expect(repair).toMatchObject({
    repairMethod: '2', repairFeedback: '已约明天上午\n带上新的软管', appointmentTime: '2099-1-2 18:00 - 18:30',
  }))
})

test('if the server\'s reply gets lost, the form doesn\'t double the text of staff, even after a colleague\'s change', async () => {
  const repair = Object.assign(find('4'), { repairFeedback: '' })
  await signIn('13800000005')
  await openApp('/pagespropertyServices/repairRequest/detail?userType=worker&id=4')
  await type('请填写维修反馈', '师傅明早到')
  // Settles when the reply has been dropped, so the colleague's change below comes after the first
  // save and before the app finds out what became of it.
  const lost = loseAnswers('/app/userCommunityFeedback', 1)
  await tap('提交')
  await lost
  repair.repairMethod = '1'
  await dialogs().findByText('同事刚更新了处理结果，请核对后再提交')
  // A string matches the whole value, so a doubled '师傅明早到\n师傅明早到' would fail here.
  await page().findByDisplayValue('师傅明早到')
  await wait(1000) // the user reads the message
  // Progress '3' means withdrawn: the next attempt must tell staff that nothing is left to do.
  repair.repairProgress = '3'
  await tap('提交')
  await dialogs().findByText('住户刚撤回了申请，无需再处理')
})

test('if the server\'s reply got lost, staff can go on writing, and the form keeps their text as it is', async () => {
  await signIn('13800000005')
  await openApp('/pagespropertyServices/repairRequest/detail?userType=worker&id=7')
  await tap('上门维修')
  await type('请填写维修反馈', '师傅明早到')
  // The request still reaches the server, but then the connection is gone. The returned function
  // brings it back.
  const goOnline = goOfflineAfter('/app/userCommunityFeedback')
  await tap('提交')
  await dialogs().findByText('网络异常，请检查网络')
  await type('请填写维修反馈', '师傅明早到，请留人')
  goOnline()
  await tap('提交')
  // The outcome of the first attempt is still open, so the app asks staff to wait instead of
  // sending a second answer over it.
  await dialogs().findByText('上一次修改还在处理，请稍候')
  // The longer text must remain as typed, neither joined with the first version nor replaced by
  // it.
  page().getByDisplayValue('师傅明早到，请留人')
})

test('staff complete a repair once, even if the answer gets lost, and they aren\'t told that a colleague has changed it', async () => {
  // A copy under a new id leaves the original record alone and gives this test an open repair.
  const repair = { ...find('2'), id: '20', repairProgress: '0', isComplete: '0', repairFeedback: '' }
  records.push(repair)
  // Stores the answer and finishes the repair. After the lost reply the app therefore meets a
  // changed record and must recognise the change as its own.
  const complete = vi.fn(({ body }) => void Object.assign(repair, body, { repairProgress: '2' }))
  sandbox.put('/app/userCommunityFeedback', complete)
  await signIn('13800000005')
  await openApp('/pagespropertyServices/repairRequest/detail?userType=worker&id=20')
  await type('请填写维修反馈', '已更换灯管')
  // The page shows this choice more than once; the last one is the question whether the repair is
  // complete.
  fireEvent.click(page().getAllByText('是').at(-1)!)
  const toasts = collectToasts()
  loseAnswers('/app/userCommunityFeedback', 1)
  await tap('提交')
  await waitFor(() => expect(toasts).toContain('提交成功'))
  expect(toasts.filter(text => /同事|网络/.test(text))).toEqual([])
  expect(complete).toHaveBeenCalledOnce()
})

test('the resident\'s change isn\'t saved if the property office has begun to handle the repair meanwhile', async () => {
  const repair = find('6')
  // Would store whatever the form sends, so the untouched progress and method below show that the
  // resident's old values weren't written over the office's.
  sandbox.put('/app/userCommunityFeedback', ({ body }) => void Object.assign(repair, body))
  await openApp('/pagespropertyServices/repairRequest/repairRequest?id=6')
  await type(/请输入问题详情/, '越来越大了')
  Object.assign(repair, { repairProgress: '1', repairMethod: '2' })
  await tap('提交')
  // The link to the details takes the place of the submit button, so the user can't try again.
  await page().findByText('查看详情')
  expect(page().queryByRole('button', { name: '提交' })).toBeNull()
  expect(repair).toMatchObject({ repairProgress: '1', repairMethod: '2' })
  // Puts the repair back into its open state, as the next tests change it again.
  Object.assign(repair, { repairProgress: '0', repairMethod: undefined })
})

test('after changing a repair, the user is back in the list', async () => {
  await openApp('/pagespropertyServices/repairRequest/repairRecord')
  await tap('修改')
  await type(/请输入问题详情/, '已经关了水阀')
  await tap('提交')
  await dialogs().findByText('更新成功')
  // The list is the only page left. If the form stayed in the stack, going back would lead to it.
  await waitFor(() => expect(pageStack.map(({ path }) => path)).toEqual(['pagespropertyServices/repairRequest/repairRecord']))
  expect(find('6').description).toBe('已经关了水阀')
})

test('if the server refuses a changed repair, the form still has the changes when the user opens it again', async () => {
  await openApp('/pagespropertyServices/repairRequest/repairRequest?id=6')
  await type(/请输入问题详情/, '水槽漏水，越来越大')
  // Counts the refusals, so the test can wait until the server has really turned the change down.
  let refused = 0
  sandbox.put('/app/userCommunityFeedback', () => {
    refused++
    throw new Refusal('系统繁忙')
  })
  await tap('提交')
  await waitFor(() => expect(refused).toBe(1))
  // The draft has to be in storage before the form is left, or reopening it would prove nothing.
  await waitFor(() => expect(JSON.stringify(localStorage)).toContain('越来越大'))
  // Leaves the form, so the text found after reopening comes from storage and not from a page that
  // was still alive.
  await openApp()
  await openApp('/pagespropertyServices/repairRequest/repairRequest?id=6')
  await waitFor(() => page().getByDisplayValue('水槽漏水，越来越大'))
})

test('after a lost answer the user can add to the text of the same repair, unless the property office already handles it', async () => {
  // Restores the sandbox's own handlers, since earlier tests have replaced the one for saving.
  propertyFeedback(sandbox)
  const before = records.length
  // Tomorrow, because a time in the past would keep the form from being sent.
  const appointmentTime = `${dayjs().add(1, 'day').format('YYYY-M-D')} 09:00 - 09:30`
  await openFilledForm({ repairType: '1', appointmentTime, description: '门铃不响' })
  await page().findByDisplayValue('门铃不响')
  const goOnline = goOfflineAfter('/app/userCommunityFeedback')
  await tap('提交')
  // The first try is stored, although the app never hears of it.
  await waitFor(() => expect(records).toHaveLength(before + 1))
  await awaitNetworkError()
  goOnline()
  // New records are put in front, so this is the first try.
  const [repair] = records
  await type(/请输入问题详情/, '门铃不响，已换过电池')
  const sent = vi.fn()
  sandbox.put('/app/userCommunityFeedback', ({ body }) => sent(body))
  // The office takes on the repair while the user is still adding to the text.
  Object.assign(repair, { repairProgress: '1', assignUserName: '周师傅' })
  await tap('提交')
  await tap('替换上次的', dialogs)
  await dialogs().findByText('物业已开始处理，无法修改')
  expect(sent).not.toHaveBeenCalled()
  // Checks that the longer text is still there and can be sent. The wait matters: the form finds
  // the first try in the list a little later and must not put its shorter text back.
  const expectUnsent = async () => {
    await page().findByDisplayValue('门铃不响，已换过电池')
    await wait(700) // by then the form has loaded the list, which contains the first try
    page().getByDisplayValue('门铃不响，已换过电池')
    expect(page().getByRole<HTMLButtonElement>('button', { name: '提交' }).disabled).toBe(false)
  }
  await expectUnsent()
  // The same must hold after a restart, when the form has only its draft to go by.
  await openApp()
  await openApp('/pagespropertyServices/repairRequest/repairRequest')
  await expectUnsent()
  // The office lets go of the repair, so the same replacement is now allowed.
  repair.repairProgress = '0'
  await tap('提交')
  await tap('替换上次的', dialogs)
  await waitFor(() => expect(sent).toHaveBeenCalledOnce())
  // The change goes out under the first try's id, so no second repair arises, and it keeps
  // assignUserName, which was only set on the server.
  expect(sent.mock.calls[0][0]).toMatchObject({ id: repair.id, description: '门铃不响，已换过电池', assignUserName: '周师傅' })
  await dialogs().findByText('提交成功')
})

test('if the answer to a repair got lost and the user withdraws it, they can report the same problem again', async () => {
  const before = records.length
  const appointmentTime = `${dayjs().add(1, 'day').format('YYYY-M-D')} 09:00 - 09:30`
  await openFilledForm({ repairType: '1', appointmentTime, description: '水管漏水' })
  await page().findByDisplayValue('水管漏水')
  const goOnline = goOfflineAfter('/app/userCommunityFeedback')
  await tap('提交')
  await awaitNetworkError()
  goOnline()
  // The first try was stored and is then withdrawn, so it mustn't count as the answer to the next
  // one.
  records[0].repairProgress = '3'
  ageLostAnswer('repair')
  await tap('提交')
  await dialogs().findByText('提交成功')
  // One for the withdrawn repair and one for the new report with the same text.
  expect(records).toHaveLength(before + 2)
})

test('a repair is for the house that is chosen when the form is sent, not when the form is opened', async () => {
  const sent = vi.fn()
  sandbox.post('/app/userCommunityFeedback', ({ body }) => sent(body))
  const appointmentTime = `${dayjs().add(1, 'day').format('YYYY-MM-DD')} 09:00 - 10:00`
  await openFilledForm({ repairType: '1', appointmentTime, description: '窗户漏风' })
  await page().findByDisplayValue('窗户漏风')
  const { currentHouse } = store
  // Registered before the house is changed, so the original one returns even if a check fails.
  onTestFinished(() => store.SET_currentHouse(currentHouse))
  // Changes the house after the form has been filled in; the address that is sent must follow it.
  store.SET_currentHouse({ ...currentHouse, houseId: 'new', doorNumber: '9幢901' })
  await tap('提交')
  await waitFor(() => expect(sent).toHaveBeenCalledOnce())
  expect(sent.mock.calls[0][0].address).toBe('9幢901')
})

test('if the house of an open repair is unbound meanwhile, the user sees which house takes its place, and sends nothing without a house', async () => {
  const entries = { repairType: '1', appointmentTime: `${dayjs().add(1, 'day').format('YYYY-M-D')} 09:00 - 09:30`, description: '水管漏水' }
  await openFilledForm(entries)
  const houseField = () => page().getByPlaceholderText<HTMLTextAreaElement>('请选择房屋').value
  await waitFor(() => expect(houseField()).toBe('江畔云庭 3幢1单元1202室'))
  // The test unbinds these houses one after the other, so the user needs exactly two: a third
  // would take their place.
  const houses = sandbox.world.houses.filter(({ userId, isUnbind }) => userId === '1' && isUnbind === '0')
  onTestFinished(() => houses.forEach(house => (house.isUnbind = '0')))

  houses[0].isUnbind = '1'
  // Plays the app's return to the foreground, upon which it notices that the house is gone.
  lifecycle.emit('show')
  // The message names both houses, so the user doesn't send a repair for the wrong home unawares.
  await dialogs().findByText('江畔云庭 3幢1单元1202室已不在您的房屋中，之后的操作将使用金桂花园 7幢2单元501室')
  await tap('知道了', dialogs)
  expect(houseField()).toBe('金桂花园 7幢2单元501室')

  // With the last house gone the field has nothing to fall back on, and sending must stop at the
  // check for a house.
  houses[1].isUnbind = '1'
  lifecycle.emit('show')
  await tap('知道了', dialogs)
  const { length } = records
  await tap('提交')
  await page().findByText('请先选择房屋')
  expect(records).toHaveLength(length)
})

test('a repair can\'t be sent if its time has passed while the form was open', async () => {
  const before = feedbackOf(sandbox.world).length
  const appointmentTime = `${dayjs().add(1, 'day').format('YYYY-MM-DD')} 09:00 - 10:00`
  await openFilledForm({ repairType: '1', appointmentTime, description: '门铃不响' })
  await waitFor(() => page().getByDisplayValue(appointmentTime))
  // Only Date is faked, so the timers that waitFor relies on keep running. Two days are enough at
  // any hour: if it is 08:00 on the 1st, the appointment is at 09:00 on the 2nd and the clock
  // jumps to 08:00 on the 3rd.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 48 * 3600 * 1000 })
  await tap('提交')
  await waitFor(() => page().getByText('该时间已过，请重新选择'))
  expect(feedbackOf(sandbox.world)).toHaveLength(before)
})
