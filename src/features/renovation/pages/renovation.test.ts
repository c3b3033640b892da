/*
 * Drives the renovation pages as a user would, against a sandbox server, and checks both what the
 * page shows and what the server holds in `filings`. Many tests change a record or replace a
 * handler of the sandbox behind the open page, to imitate the property office, a lost answer or an
 * expired session. A replaced handler often accepts everything, so that the app's own check has to
 * stop the change. The tests share the sign-in from `beforeAll`, so those that need another user
 * sign in themselves.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { topPage } from '@/platform/pages'
import { setStorage } from '@/platform/storage'
import { wait } from '@/platform/timers'
import { store } from '@/store'
import { handleRenovation, renovations, renovationsOf } from '~/sandbox/features/renovation/renovations'
import { pageOfUserRecords, Refusal } from '~/sandbox/http'
import { awaitPage, collectToasts, dialogs, openApp, page, signIn, tap, type } from '~/test/app'
import { goOfflineAfter, loseAnswers, refusalPattern, sandbox } from '~/test/sandbox'
import { updateRenovationStatus } from '../api/renovation'
import { entriesOf } from './FilingPage/entries'

const folder = '/pagesProperty/renovation'
const filings = renovationsOf(sandbox.world)
const find = (id: string) => filings.find(filing => filing.id === id)!
/**
 * Gives one string for each card, with the labels of its buttons joined by spaces; a card without
 * buttons gives ''.
 */
const buttons = () => [...document.querySelectorAll('.page.top .application-card')].map(card =>
  [...card.querySelectorAll('.van-button')].map(button => button.textContent).join(' '))
const awaitMessage = (text: string) => waitFor(() => dialogs().getByText(text))

/**
 * Fills the form through the phone's storage: the key is the one `useFiling` gives to a new filing
 * for house 91, and each change pairs the empty old value with the value from filing 1.
 */
async function openFilledForm() {
  const changes = Object.entries(entriesOf(find('1'))).map(([name, value]) => [name, ['', value]])
  setStorage('draft:1:renovation:house 91', { changes: Object.fromEntries(changes) })
  await openApp(`${folder}/form`)
}

beforeAll(async () => {
  await openApp()
  await signIn()
})
// The app recognises a new filing by its time, so the existing filings get an old time.
beforeEach(() => filings.forEach(filing => (filing.registrationTime = '2025-01-01 09:00:00')))

test('the status of a filing decides which buttons it has, even if the server sends the status as a number', async () => {
  const ownFilings = filings.filter(({ userId }) => userId === '1')
  const before = ownFilings.map(({ status }) => status)
  const offers = {
    0: '去修改 删除', 1: '申请验收 我的装修凭证', 2: '去修改 删除', 3: '去修改 删除', 4: '', 5: '我的装修凭证', 6: '我的装修凭证', 7: '我的装修凭证',
    8: '申请验收 我的装修凭证', 9: '我的装修凭证', 12: '去修改 删除', none: '去修改 删除',
  }
  for (const [status, offered] of Object.entries(offers)) {
    // The type allows only strings, so the cast lets a number or null through, as the server might
    // send them.
    ownFilings.forEach(filing => (filing.status = (status === 'none' ? null : Number(status)) as never))
    await openApp(`${folder}/renovation`)
    await waitFor(() => expect(buttons()).toEqual(ownFilings.map(() => offered)))
  }
  ownFilings.forEach((filing, index) => (filing.status = before[index]))
})

test('the user can\'t delete a filing after the property office has agreed to it, even if the list still shows the button', async () => {
  const filing = find('5')
  await openApp(`${folder}/renovation`)
  await waitFor(() => expect(buttons()).toContain('去修改 删除'))
  // The status changes after the list has been drawn, so the button on the page is out of date.
  filing.status = '1'
  // This handler deletes without looking at the status, so the filing survives only if the app
  // checks it first.
  sandbox.delete('/app/decorationRegistration/:id', () => void filings.splice(filings.indexOf(filing), 1))
  await tap('删除')
  await tap('确定', dialogs)
  await awaitMessage('备案状态有变化，请核对后再操作')
  await waitFor(() => expect(buttons()).not.toContain('去修改 删除'))
})

test('a draft may have empty fields and can be saved again, but the user must fill them in before submitting it', async () => {
  const before = filings.length
  await openApp(`${folder}/form`)
  await tap('公司')
  await type('请输入公司名称', '云庭贸易')
  // The server still stores the draft, but its answer gets lost, so the form doesn't learn the new
  // id.
  const comeBack = goOfflineAfter('/saveDraft')
  await tap('保存')
  // The button is disabled while the form is sending. Waiting for both changes makes sure that the
  // first attempt is over before the connection returns.
  await waitFor(() => expect(page().getByText('保存').closest('button')!.disabled).toBe(true))
  await waitFor(() => expect(page().getByText('保存').closest('button')!.disabled).toBe(false))
  comeBack()
  // This save has to find the draft from the first attempt; the count at the end would otherwise
  // be `before + 2`.
  await tap('保存')
  await awaitMessage('保存成功')
  await tap('个人')
  await waitFor(() => expect(page().queryByPlaceholderText('请输入公司名称')).toBeNull())
  await type('请输入业主姓名', '王晓梅')
  await tap('保存')
  // The company's name stays in the filing although its field disappeared when the user chose
  // "个人".
  await waitFor(() => expect(filings[0]).toMatchObject({ status: '12', companyName: '云庭贸易', ownerName: '王晓梅', houseId: '91' }))
  const { decorationBudget, contractor } = filings[0]
  // An empty field may be missing or null on the server, and `?? null` accepts both.
  for (const value of [decorationBudget, contractor.constructionStartDate, contractor.constructionEndDate]) expect(value ?? null).toBeNull()
  expect(filings).toHaveLength(before + 1)

  await tap('提交')
  await waitFor(() => page().getByText('请选择装修类型'))
  // Fields that the current choices hide must not be demanded, or the user couldn't submit the
  // form.
  for (const hidden of ['请输入公司联系电话', '请上传代理人授权书', '请上传施工方公司营业执照']) expect(page().queryByText(hidden)).toBeNull()
  // The status is still that of a draft, so the failed check kept the form from being submitted.
  expect(filings[0].status).toBe('12')

  await tap('装修公司承接')
  await tap('提交')
  await waitFor(() => page().getByText('请上传装修合同'))
  await tap('自行装修')
  // The contract is needed only with a company, so its message must go away when the user switches
  // back.
  await waitFor(() => expect(page().queryByText('请上传装修合同')).toBeNull())
})

test('if the user has to sign in again while saving, the form keeps their entries and changes the same filing', async () => {
  const before = filings.length
  await openApp(`${folder}/form`)
  await tap('个人')
  await type('请输入业主姓名', '王晓梅')
  await tap('保存')
  await waitFor(() => expect(filings).toHaveLength(before + 1))
  await waitFor(() => expect(page().getByText('保存').closest('button')!.disabled).toBe(false))
  await type('请输入内容', '厨卫墙地砖拆除')
  // `sendSaved` fetches the filing before it sends changes, so the expired session shows up here
  // and nothing has been written yet.
  sandbox.get('/app/decorationRegistration/:id', () => {
    throw new Refusal('登录状态已过期', 401)
  })
  await tap('保存')
  await tap('去登录', dialogs)
  await awaitPage('pagesSub/login/login')
  // Registers the normal handlers again, in place of the one that refuses with 401.
  renovations(sandbox)
  await signIn()
  await page().findByDisplayValue('厨卫墙地砖拆除')
  await tap('保存')
  await waitFor(() => expect(filings[0]).toMatchObject({ ownerName: '王晓梅', contractor: { decorationContent: '厨卫墙地砖拆除' } }))
  expect(filings).toHaveLength(before + 1)
})

test('the phone stores what the user has typed until they open the form again, but not the number of an identity card', async () => {
  await openApp(`${folder}/form`)
  await tap('个人')
  await type('请输入业主姓名', '王小梅')
  await type('请输入证件号码', '11010519491231002X')
  // Storing doesn't happen at once, so the test waits for the name before it opens the form again.
  await waitFor(() => expect(JSON.stringify({ ...localStorage })).toContain('王小梅'))
  await openApp(`${folder}/form`)
  await waitFor(() => page().getByDisplayValue('王小梅'))
  expect(page().getByPlaceholderText<HTMLInputElement>('请输入证件号码').value).toBe('')
  // Searches the whole storage, so the number is found under whatever key it might have been
  // stored.
  expect(JSON.stringify({ ...localStorage })).not.toContain('11010519491231002X')
})

test('a filing can be submitted without being saved as a draft first, and the server gets its amount and days correctly', async () => {
  const before = filings.length
  const { decorationBudget, contractor } = find('1')
  await openFilledForm()
  await tap('提交')
  await waitFor(() => expect(filings).toHaveLength(before + 1))
  expect(filings[0].status).toBe('0')
  // The budget is compared as a string, while the contractor's days must be the same as in filing
  // 1.
  expect(filings[0]).toMatchObject({ decorationBudget: String(decorationBudget), contractor })
  await waitFor(() => expect(topPage()!.path).not.toContain('form'))
})

test('the form shows the same first day of the work, whatever time zone the server sends it in', () => {
  const { contractor, ...filing } = find('1')
  // 16:00 UTC on 1 March is midnight on 2 March in China (UTC+8), so all three values mean the
  // same day.
  const days = ['2026-03-01T16:00:00.000+00:00', '2026-03-02 00:00:00', '2026-03-02']
  for (const constructionStartDate of days) {
    expect(entriesOf({ ...filing, contractor: { ...contractor, constructionStartDate } })).toMatchObject({
      'contractor.constructionStartDate': '2026-03-02',
    })
  }
})

test('if a filing got no answer and the user doesn\'t want to send it again, the form keeps their entries', async () => {
  const before = filings.length
  await openFilledForm()
  const comeBack = goOfflineAfter('/app/decorationRegistration')
  await tap('提交')
  await waitFor(() => expect(filings).toHaveLength(before + 1))
  await waitFor(() => expect(page().getByText('保存').closest('button')!.disabled).toBe(false))
  comeBack()
  let isBusy = true
  // While the list refuses to answer, the app can't find out whether the filing arrived, so it has
  // to ask the user.
  sandbox.get('/app/decorationRegistration/list', (call) => {
    if (isBusy) throw new Refusal('系统繁忙')
    return pageOfUserRecords(filings, call, 'status')
  })
  await tap('提交')
  await awaitMessage('上次提交没有收到结果，现在也查不到是否成功。再提交可能重复办理，仍要提交吗？')
  await tap('不用了', dialogs)
  // Leaves time for the page to close or clear by mistake; without the pause, the next line could
  // pass too early.
  await wait(500)
  page().getByDisplayValue(find('1').contractor.contractorName)
  // Now the list answers, so the second attempt finds the filing that arrived and changes it, and
  // the count stays at `before + 1`.
  isBusy = false
  await tap('提交')
  await waitFor(() => expect(topPage()!.path).not.toContain('form'))
  expect(filings).toHaveLength(before + 1)
})

test('a filing that is corrected after an inspection is sent once, even if the answer gets lost', async () => {
  const filing = Object.assign(find('5'), { status: '8' })
  await openApp(`${folder}/form?id=5`)
  await type('请输入内容', '补刷踢脚线')
  const toasts = collectToasts()
  // The change itself reaches the server and sets the status to "6", which can no longer be
  // corrected. The form therefore has to recognise its own change, and must not report that the
  // status has changed.
  loseAnswers('/app/decorationRegistration', 1)
  await tap('提交')
  await waitFor(() => expect(topPage()!.path).not.toContain('form'))
  expect(filing).toMatchObject({ status: '6', contractor: { decorationContent: '补刷踢脚线' } })
  expect(toasts.filter(text => /变化|网络/.test(text))).toEqual([])
})

test('the form shows the property office\'s objection, and the user can correct the filing until the office agrees to it', async () => {
  const filing = find('5')
  await openApp(`${folder}/form?id=5`)
  await waitFor(() => page().getByText(filing.auditRemark!))
  // Two fields show the same number; the second belongs to the person in charge at the contractor.
  const [, number] = page().getAllByDisplayValue<HTMLInputElement>('11010519491231002X')
  // Only the last character differs: "1" instead of the check character "X", so the length is
  // right but the checksum is wrong.
  fireEvent.input(number, { target: { value: '110105194912310021' } })
  await tap('提交')
  await waitFor(() => page().getByText('请输入正确的施工方负责人证件号码'))
  // A small "x" counts as the check character too.
  fireEvent.input(number, { target: { value: '11010519491231002x' } })
  await type('请输入内容', '重铺地砖')
  await tap('提交')
  await waitFor(() => expect(filing).toMatchObject({ status: '0', contractor: { decorationContent: '重铺地砖' } }))

  // The property office agrees, so the form's address now leads to the certificate.
  handleRenovation(sandbox.world, filing)
  await openApp(`${folder}/form?id=5`)
  await waitFor(() => expect(topPage()!.path).toBe('pagesProperty/renovation/voucher'))
  await waitFor(() => page().getByText('准予备案'))

  filing.status = '2'
  await openApp(`${folder}/form?id=5`)
  await waitFor(() => page().getByText('提交'))
  // The office agrees while the form is still open with the rejected filing.
  Object.assign(filing, { status: '1', auditRemark: '同意施工' })
  // Would overwrite the approval with whatever the form sends, so the last expectation shows that
  // the form sent nothing.
  sandbox.put('/app/decorationRegistration', ({ body }) => void Object.assign(filing, body))
  await tap('提交')
  await waitFor(() => page().getByText('准予备案'))
  expect(filing).toMatchObject({ status: '1', auditRemark: '同意施工' })
})

test.each([
  ['was saved as a draft', '保存'], ['was submitted, but got no answer', '提交'],
])('a new filing that %s can\'t be changed after the property office has agreed to it', async (_case, button) => {
  const before = filings.length
  await openFilledForm()
  // Only the submitted filing loses its answer. The saved draft is later sent by `sendSaved`, the
  // other by `sendNew` after it has found the filing; both pass through `loadLatest`.
  const comeBack = button === '提交' ? goOfflineAfter('/app/decorationRegistration') : () => {}
  await tap(button)
  await waitFor(() => expect(filings).toHaveLength(before + 1))
  await waitFor(() => expect(page().getByText('保存').closest('button')!.disabled).toBe(false))
  comeBack()
  // A new filing comes first in the sandbox's list.
  const [filing] = filings
  Object.assign(filing, { status: '1', auditRemark: '同意施工' })
  // Remembered before typing, to show that the new text doesn't reach the server.
  const { decorationContent } = filing.contractor
  sandbox.put('/app/decorationRegistration', ({ body }) => void Object.assign(filing, body))
  await type('请输入内容', '拆除承重墙')
  await tap('提交')
  await awaitMessage('备案状态有变化，请核对后再操作')
  expect(filing).toMatchObject({ status: '1', auditRemark: '同意施工', contractor: { decorationContent } })
  expect(filings).toHaveLength(before + 1)
})

test('a filing has a certificate only after the property office has agreed, and strangers can\'t open it', async () => {
  find('1').status = '12'
  await openApp(`${folder}/voucher?id=1`)
  await waitFor(() => page().getByText('未予备案'))
  expect(page().queryByAltText('二维码')).toBeNull()
  find('1').status = '1'
  await expect(updateRenovationStatus('1', '0')).rejects.toMatchObject({ msg: expect.stringMatching(refusalPattern('当前状态无法进行此操作')) })
  // None of these owes a deposit: "0" has already reported the payment, and the other two can't be
  // changed any more.
  for (const status of ['0', '4', '1']) {
    find('1').status = status
    await openApp(`${folder}/deposit-pay?id=1`)
    await page().findByText('装修押金')
    expect(page().queryByText('立即缴费')).toBeNull()
  }

  await signIn('13800000002')
  await openApp(`${folder}/voucher?id=1`)
  await waitFor(() => page().getByText('准予备案'))
  // This user can see the certificate of filing 1, but to change its status is refused as if the
  // filing didn't exist.
  await expect(updateRenovationStatus('1', '6')).rejects.toMatchObject({ msg: '备案不存在' })
  await openApp(`${folder}/deposit-pay?id=4`)
  // The payment report arrives but its answer is lost, and the user must still be told that it
  // succeeded.
  loseAnswers('/updateToPendingInspection', 1)
  await tap('立即缴费')
  await awaitMessage('提交成功')
  expect(find('4').status).toBe('0')

  await signIn('13800000004')
  await openApp(`${folder}/voucher?id=1`)
  // The button shows that the page has finished loading, so the missing certificate isn't just
  // late.
  await waitFor(() => page().getByRole('button', { name: '返回' }))
  expect(document.querySelector('.page.top .certificate')).toBeNull()
})

test('if the property office agrees to a filing while the user pays the deposit, the filing stays approved', async () => {
  await signIn()
  const filing = find('5')
  filing.status = '3'
  await openApp(`${folder}/deposit-pay?id=5`)
  await page().findByText('立即缴费')
  // The page has already offered the payment for status "3" when the office agrees.
  filing.status = '1'
  // Accepts any status, so a report sent without a fresh check would turn "1" back into an
  // unapproved one.
  sandbox.post('/app/decorationRegistration/updateToPendingInspection', ({ body }) => void Object.assign(filing, body))
  await tap('立即缴费')
  await awaitMessage('备案状态有变化，请核对后再操作')
  expect(filing.status).toBe('1')
})

test('only the owner of a home in the chosen community can register a renovation', async () => {
  await signIn()
  // The user owns no home in this second community, so the page explains why they can't add a
  // filing.
  store.SET_currentCommunity(sandbox.world.communities[1])
  await openApp(`${folder}/renovation`)
  await waitFor(() => page().getByText('只有业主才能添加备案'))
  await signIn('13800000004')
  await openApp(`${folder}/form`)
  // Without a house, `send` stops with a message before anything goes to the server.
  await tap('保存')
  await awaitMessage('请先选择房屋')
})
