/*
 * Tests child care from the texts and dates up to whole visits and enrolments, in the running app
 * against a sandbox server. The tests share one signed-in app and one sandbox world and run in the
 * order of the file, so what one leaves behind is seen by the next; many therefore remove their
 * enrolments and restore what they changed. Some fill in the form as a user does, through
 * `fillInAndSubmit`, and others call `enroll` directly, through `enrolling`. Changing a record of
 * the sandbox stands for something that happened on the server or on another phone.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import dayjs from 'dayjs'
import { beforeAll, expect, test, vi } from 'vitest'
import { back, push, topPage } from '@/platform/pages'
import { beginPayment, recordEvidence } from '@/services/payment/ledger'
import { store } from '@/store'
import { childcare, childcareClassesOf, childcareEnrollmentsOf, childcareVisitsOf } from '~/sandbox/features/childcare/childcare'
import { Refusal } from '~/sandbox/http'
import {
  confirmPayment, dialogs, awaitNetworkError, collectToasts, inPage, moveClock, openApp, page, awaitPage, signIn, tap, type,
} from '~/test/app'
import { goOfflineAfter, delayAnswers, loseAnswers, rewriteAnswers, sandbox } from '~/test/sandbox'
import { enrollmentSubjectOf, useChildcarePayment } from '../childcarePayment'
import { ageText } from '../institutions'
import { outcomeOf } from './EnrollmentDetail/outcome'
import { findPriceUnit } from './EnrollmentDetail/priceUnit'
import { useEnrollment } from './EnrollmentForm/useEnrollment'
import { visitDates } from './VisitBooking/visitDates'

/**
 * The sandbox's own array, not a copy: changing an entry changes what the server answers. New
 * enrolments are put in front, so `enrollments[0]` is the latest and `shift()` removes it.
 */
const enrollments = childcareEnrollmentsOf(sandbox.world)

beforeAll(async () => {
  await openApp()
  await signIn()
})

/**
 * With a `packagePrice` of 0, the fee comes from `orderMoney`, so this enrolment costs 1200. An
 * empty `orderMoney` makes it free.
 */
const enrollment = { enrollNo: 'TY1', packagePrice: 0, orderMoney: 1200, status: '01', payStatus: '1' }

test('the text about an enrolment depends on its status, its payment and its fee', () => {
  const textsOf = (more: object) => {
    const { title, text, closed = false } = outcomeOf({ ...enrollment, ...more })
    return [title, text, closed]
  }
  const review = '工作人员将在1-2个工作日内审核并联系您'
  expect(textsOf({})).toEqual(['报名提交成功！', '报名已提交，请尽快完成套餐费用支付', false])
  expect(textsOf({ payStatus: '3' })).toEqual(['报名提交成功！', `支付已完成，${review}`, false])
  expect(textsOf({ payStatus: '2' })).toEqual(['支付未完成', '支付未完成，请稍后重试或重新报名', true])
  // Without a fee, the pay status '1' is ignored, and the text asks for no payment.
  expect(textsOf({ orderMoney: '' })).toEqual(['报名提交成功！', review, false])
  // The row for unpaid enrolments stands before the one for confirmed enrolments, so staff's
  // confirmation doesn't hide that the fee is still due.
  expect(textsOf({ status: '02' })).toEqual(['报名提交成功！', '报名已提交，请尽快完成套餐费用支付', false])
  expect(textsOf({ status: '02', payStatus: '3' })).toEqual(['报名已确认', '审核已通过，工作人员将电话联系您办理入托手续', false])
  expect(textsOf({ status: '03', payStatus: '3' })).toEqual(['宝宝已入托', undefined, false])
  expect(textsOf({ status: '04' })).toEqual(['报名已取消', '支付失败，报名已自动取消，如需报名请重新提交', true])
  // A paid enrolment that was cancelled must not read that its payment has failed, so it gets the
  // second row for cancelled enrolments, which has no text.
  expect(textsOf({ status: '04', payStatus: '3' })).toEqual(['报名已取消', undefined, true])
  expect(textsOf({ status: '04', orderMoney: '' })).toEqual(['报名已取消', undefined, true])
})

test('the unit of a price comes from the package, from another one with the same name, or from a word in its name', async () => {
  // Package 9 has no unit, so the search goes on by name. There ' 体验' matches once it is trimmed,
  // and gives 天.
  const packages = [{ id: 9, packageName: '日托' }, { id: 8, packageName: ' 体验', priceUnit: '天' }]
  rewriteAnswers('/app/childcare/class/list/1', classInfo => ({ ...classInfo, packages }))
  expect(await findPriceUnit({ enrollNo: 'TY1', institutionId: '1', packageId: '9', packageName: '体验' })).toBe('天')
  const toasts = collectToasts()
  store.SET_currentCommunity(sandbox.world.communities[2])
  // Without an `institutionId`, no class list is asked for, and only the name is left: 包月 contains
  // 月.
  expect(await findPriceUnit({ enrollNo: 'TY1', packageName: '包月' })).toBe('月')
  store.SET_currentCommunity(sandbox.world.communities[0])
  // The requests are quiet, so looking for a unit never shows the user an error.
  expect(toasts).toEqual([])
})

test('parents can visit on the next eight weekdays, even if the next month begins between them', () => {
  // 24 July 2026 is a Friday. The twelve days after it run from 25 July to 5 August and hold
  // exactly eight weekdays: five from 27 to 31 July, then 3 to 5 August, so index 5 is the first
  // in August.
  const labels = visitDates(dayjs('2026-07-24')).map(({ label }) => label)
  expect([labels.length, labels[0], labels[5]]).toEqual([8, '7月27日（周一）', '8月3日（周一）'])
})

test.each([[6, 18, '6 - 18 个月'], [undefined, 24, '0 - 24 个月'], [30, undefined, '30 个月以上'], [undefined, undefined, '']])(
  'ages from %s to %s months are written as "%s"', (min, max, text) => expect(ageText(min, max)).toBe(text),
)

test('a package that the institution doesn\'t offer, or whose price isn\'t a number, doesn\'t count as free', async () => {
  await openApp('/pagesChildcare/pages/enrollment?classId=12&packageId=999')
  await tap('下一步')
  await waitFor(() => dialogs().getByText('请选择套餐'))
  childcareClassesOf(sandbox.world)[1].packages[2].price = '面议'
  await openApp('/pagesChildcare/pages/enrollment?classId=12&packageId=123')
  await tap('下一步')
  await waitFor(() => dialogs().getByText('套餐价格有误，请联系机构'))
  // Later tests use package 123 as the free trial day, so its price must be a real 0 again.
  childcareClassesOf(sandbox.world)[1].packages[2].price = 0
  expect(enrollments).toHaveLength(1)
})

test('if a class has no free place, the enrolment form doesn\'t go on to the next step', async () => {
  await openApp('/pagesChildcare/pages/enrollment?classId=13&packageId=131')
  await tap('下一步')
  await waitFor(() => dialogs().getByText('机构名额不足，无法预约'))
  // The field for the name belongs to the next step, so its absence shows that the form has stayed
  // where it was.
  expect(page().queryByPlaceholderText('请输入宝宝姓名')).toBeNull()
})

test('if the chosen package is no longer offered, the form goes back to the choice', async () => {
  const { packages } = childcareClassesOf(sandbox.world)[1]
  await openApp('/pagesChildcare/pages/enrollment?classId=12&packageId=123')
  await tap('下一步')
  await page().findByPlaceholderText('请输入宝宝姓名')
  // The package disappears from the sandbox while the form is already past the choice. The form
  // notices when the user comes back to it from another page.
  const [withdrawn] = packages.splice(2)
  await push('/pagesChildcare/pages/my-records')
  await back()
  await dialogs().findByText('所选套餐已下架，请重新选择')
  page().getByText('选择套餐')
  // Later tests enrol with this package, so it goes back into the class.
  packages.push(withdrawn)
})

/**
 * Goes through all steps of the form and sends it. `button` is the label that the last step must
 * show: 确认提交 for a free package, 提交并支付 for one with a price.
 */
async function fillInAndSubmit(packageId: string, button: string, classId = '12') {
  await openApp(`/pagesChildcare/pages/enrollment?classId=${classId}&packageId=${packageId}`)
  await tap('下一步')
  await type('请输入宝宝姓名', '李果果')
  await type('请输入家长姓名', '王晓梅')
  await type('请输入手机号', '13800000001')
  // The form may still hold the data of an earlier try, and then this field shows a date instead
  // of its prompt.
  await tap(/^请选择出生日期$|^20\d\d-/)
  await tap('确认')
  await tap('下一步')
  fireEvent.click(await waitFor(() => page().getByRole('checkbox')))
  const submit = page().getByRole<HTMLButtonElement>('button', { name: button })
  // A click on a disabled button would do nothing, and the test would fail later at a less telling
  // place.
  await waitFor(() => expect(submit.disabled).toBe(false))
  fireEvent.click(submit)
}

test('a free trial day needs no payment', async () => {
  await fillInAndSubmit('123', '确认提交')
  await waitFor(() => page().getByText('工作人员将在1-2个工作日内审核并联系您'))
  // The free enrolment stays in the list, so the tests below compare lengths with the one at their
  // start and not with a fixed number.
  expect(enrollments.map(({ packageName }) => packageName)).toEqual(['免费体验日', '临时托十次卡'])
})

test('a user who leaves the form while it is sent isn\'t asked to pay, and can pay later on the page of the enrolment', async () => {
  const before = enrollments.length
  // The sandbox makes the enrolment at once, but its answer is held back until `letThrough` is
  // called, after the user has left the form.
  const letThrough = delayAnswers('/childcare/enrollment')
  await fillInAndSubmit('121', '提交并支付')
  await waitFor(() => expect(enrollments).toHaveLength(before + 1))
  await openApp('/pagesChildcare/pages/my-records?tab=enrollment')
  letThrough()
  await waitFor(() => page().getByText('待支付'))
  // Here the wait has to fail: the test passes only if the cashier hasn't opened within 800
  // milliseconds.
  await expect(waitFor(() => expect(topPage()!.path).toMatch('Cashier'), { timeout: 800 })).rejects.toThrow()
  await openApp(`/pagesChildcare/pages/enrollment-success?enrollNo=${enrollments[0].enrollNo}`)
  await tap('去支付')
  await waitFor(() => page().getByRole('button', { name: '确认支付 ¥2680.00' }))
  enrollments.shift()
})

test('the enrolment form keeps the child\'s data until the enrolment is paid, even if that happens on another phone', async () => {
  const openPeople = async () => {
    await openApp('/pagesChildcare/pages/enrollment?classId=12&packageId=121')
    await tap('下一步')
    return page().findByPlaceholderText<HTMLInputElement>('请输入宝宝姓名')
  }
  await fillInAndSubmit('121', '提交并支付')
  await waitFor(() => page().getByRole('button', { name: '确认支付 ¥2680.00' }))
  // Passes the answer on unchanged and only records the call. This shows that the app did ask
  // about the enrolment, and kept the name because it is unpaid, not because nobody looked.
  const readUnpaid = vi.fn(enrollment => enrollment)
  rewriteAnswers(enrollments[0].enrollNo, readUnpaid)
  expect((await openPeople()).value).toBe('李果果')
  await waitFor(() => expect(readUnpaid).toHaveBeenCalled())
  // '3' means paid. The app itself has taken no payment, as if another phone had.
  enrollments[0].payStatus = '3'
  const name = await openPeople()
  // The name may be filled in at first and is cleared when the answer about the payment arrives,
  // so this has to wait.
  await waitFor(() => expect(name.value).toBe(''))
  enrollments.shift()
})

test('if an enrolment was paid on another phone, a second tap on the pay button opens it and makes no new one', async () => {
  const before = enrollments.length
  await fillInAndSubmit('121', '提交并支付')
  await waitFor(() => page().getByRole('button', { name: '确认支付 ¥2680.00' }))
  await back()
  enrollments[0].payStatus = '3'
  // The form is unchanged and its enrolment is paid, so `enroll` returns that enrolment instead of
  // creating another.
  await tap('提交并支付')
  await waitFor(() => page().getByText(/^支付已完成/))
  expect(enrollments).toHaveLength(before + 1)
  enrollments.shift()
})

test('the cashier opens with the method that the user has chosen in the enrolment form', async () => {
  const restore = rewriteAnswers('/user/balance/query', wallet => ({ ...wallet, payChannel: '' }))
  await fillInAndSubmit('121', '提交并支付')
  await awaitPage('pagesSub/pay/paymentAllinpayCashier')
  await back()
  await tap('支付宝支付')
  await tap('提交并支付')
  await waitFor(() => expect(topPage()!.query.selectedMethod).toBe('alipay'))
  restore()
  // The second submission reused the unpaid enrolment of the first, so there is just one to
  // remove.
  enrollments.shift()
})

test('after the server has refused the payment of an enrolment twice, the next try makes a new enrolment', async () => {
  const before = enrollments.length
  const triedNumbers: unknown[] = []
  const reason = '套餐已调整，请重新报名'
  // Replaces the sandbox's own answer, so each try to pay is refused and its enrolment number
  // noted.
  sandbox.post('/app/childcare/enrollment/pay/create', ({ body }) => {
    triedNumbers.push(body.enrollNo)
    throw new Refusal(reason)
  })
  await fillInAndSubmit('121', '提交并支付')
  for (let tries = 0; tries < 3; tries++) {
    // `fillInAndSubmit` has already sent the form for the first try.
    if (triedNumbers.length) await tap('提交并支付')
    await tap('微信支付')
    await confirmPayment()
    await waitFor(() => {
      page().getByText(new RegExp(reason))
      expect(triedNumbers).toHaveLength(tries + 1)
    })
    await back()
  }
  const [first, second, third] = triedNumbers
  // The first two tries use the same enrolment and the third a new one, so three payments leave
  // two enrolments.
  expect([first === second, second === third, enrollments.length]).toEqual([true, false, before + 2])
  childcare(sandbox) // The sandbox accepts payments again.
  // These two stay in the list. Once cancelled, they are no longer valid, so later tests that send
  // the same data don't get them back.
  for (const refused of enrollments.slice(0, 2)) refused.status = '04'
})

const form = {
  institutionId: '1', classId: '12', className: '苗苗班', packageId: '121', babyName: '李果果', babyBirthday: '2024-11-08', babyGender: '1',
  parentName: '王晓梅', parentPhone: '13800000001', remark: '',
}

/**
 * Each call sets up `useEnrollment` anew, as if the form had just been opened. A test that needs
 * several tries in one form keeps the returned function.
 */
const enrolling = () => inPage(() => useEnrollment(useChildcarePayment())).enroll

test('a child isn\'t enrolled twice without a question, but may get another package, or the same one when the time is over', async () => {
  await openApp('/pagesChildcare/pages/index')
  const before = enrollments.length
  // The remark is one of the fields that identify a form, so two remarks make two enrolments. The
  // search for a paid twin ignores it and sees the same child, class and package.
  for (const remark of ['', '对花生过敏']) await enrolling()({ ...form, babyName: '李桃子', remark })
  const [paid] = enrollments
  paid.payStatus = '3'
  const records = '/pagesChildcare/pages/my-records?tab=enrollment'
  await openApp(records)
  await tap('去支付')
  await dialogs().findByText('李桃子已报名“苗苗班”并支付成功，再付一次会重复扣款')
  await tap('不用了', dialogs)
  // Either change is enough to stop the question: the paid enrolment is for another package, or
  // was made on an earlier day than the one to be paid.
  for (const other of [{ packageId: '122', packageName: '临时托十次卡' }, { createTime: '2026-04-02 09:30:00' }]) {
    const before = { ...paid }
    Object.assign(paid, other)
    await openApp(records)
    await tap('去支付')
    await awaitPage('pagesSub/pay/paymentAllinpayCashier')
    // Writing the old values back keeps the object itself in the sandbox's list.
    Object.assign(paid, before)
  }
  enrollments.splice(0, enrollments.length - before)
})

test('sending the same form again makes no new enrolment, unless the payment has failed or was refunded', async () => {
  const before = enrollments.length
  const enroll = enrolling()
  // Only '1' (unpaid) and '3' (paid) keep an enrolment in use. Each round starts with the
  // enrolment that the round before has left, whether reused or new.
  for (const [payStatus, isNew] of [['1', false], ['2', true], ['3', false], ['4', true], ['5', true], ['6', true]] as const) {
    const earlier = (await enroll(form))!
    enrollments.find(({ enrollNo }) => enrollNo === earlier.enrollNo)!.payStatus = payStatus
    // The second argument of `expect` names the pay status in the message if a round fails.
    expect((await enroll(form))!.enrollNo !== earlier.enrollNo, payStatus).toBe(isNew)
  }
  const typed = { ...form, babyName: '李苹果' }
  const first = await enroll(typed)
  // The same object is changed and sent again. If the app kept a reference to it instead of its
  // values, the form would seem unchanged and get the first number.
  typed.babyName = '李桃桃'
  expect((await enroll(typed))!.enrollNo).not.toBe(first!.enrollNo)
  enrollments.splice(0, enrollments.length - before)
})

test('if the answer to an enrolment was lost, and the enrolment was cancelled since, the user gets a new one', async () => {
  const before = enrollments.length
  // The enrolment reaches the sandbox, but the app goes offline before it learns the number, so
  // `enroll` rejects.
  const goOnline = goOfflineAfter('/childcare/enrollment')
  await expect(enrolling()(form)).rejects.toThrow()
  goOnline()
  enrollments[0].status = '04'
  moveClock(60 * 1000)
  // The lost enrolment is found to be cancelled and counts as ended, so the form isn't tied to it
  // any more.
  expect(await enrolling()(form)).toMatchObject({ status: '01' })
  enrollments.splice(0, enrollments.length - before)
})

test('if a child\'s enrolment is already paid, the user reads that, and no second enrolment is made', async () => {
  await openApp('/pagesChildcare/pages/index')
  const { enrollNo } = (await enrolling()(form))!
  await openApp('/pagesChildcare/pages/index')
  const subject = enrollmentSubjectOf(form)
  // `thing` has to be built from the payment's name and the subject just as the payment code does
  // it, or the recorded payment wouldn't be found for this child and class.
  recordEvidence(
    beginPayment({ thing: `childcare-enrollment:${subject}:`, amount: 2680, way: 'app', number: enrollNo, payChannel: 'WECHAT' }),
    'opening',
  )
  const before = enrollments.length
  enrollments[0].payStatus = '3'
  const again = enrolling()(form)
  await dialogs().findByText('上一笔 ¥2680.00 已支付成功')
  await tap('知道了', dialogs)
  // `enroll` returns nothing, since the user has already been told and the form must not go on to
  // the cashier.
  expect(await again).toBeUndefined()
  expect(enrollments).toHaveLength(before)
  enrollments.shift()
})

test('a user who may have paid for an enrolment and begins anew is asked before they pay again, but not if it costs nothing', async () => {
  const before = enrollments.length
  await openApp('/pagesChildcare/pages/index')
  const { enrollNo } = (await enrolling()(form))!
  const thing = `childcare-enrollment:${enrollmentSubjectOf(form)}:`
  const tried = beginPayment({ thing, amount: 2680, way: 'app', number: enrollNo, visit: topPage()!.visit })
  recordEvidence(tried, 'opening')
  // Within the same visit to the page, the user gets the same enrolment back without a question.
  // Only after the app is opened again does the dialog appear.
  expect(await enrolling()(form)).toMatchObject({ enrollNo })

  await openApp('/pagesChildcare/pages/index')
  const again = enrolling()(form)
  await tap('继续查询', dialogs)
  expect(await again).toBeUndefined()
  const isFree = true
  // The first payment is still undecided here, but a free form without an earlier enrolment skips
  // the payment check.
  expect(await enrolling()({ ...form, packageId: '123' }, isFree)).toMatchObject({ packageName: '免费体验日' })
  // Ends the recorded payment, so that it doesn't hold up the tests that follow.
  recordEvidence(tried, 'closed')
  enrollments.splice(0, enrollments.length - before)
})

test('a user who has just paid in WeChat can\'t pay again after correcting the child\'s name', async () => {
  await openApp('/pagesChildcare/pages/index')
  const enroll = enrolling()
  const { enrollNo, className, babyName } = (await enroll(form))!
  const thing = `childcare-enrollment:${enrollmentSubjectOf({ className, babyName })}:`
  const paid = beginPayment({ thing, amount: 2680, way: 'app', number: enrollNo, payChannel: 'WECHAT' })
  recordEvidence(paid, 'opening')
  // 'taken' goes further than 'opening': now even a form with another name, and so another
  // subject, is stopped.
  recordEvidence(paid, 'taken')
  expect(await enroll({ ...form, babyName: '李苹果' })).toBeUndefined()
  await dialogs().findByText('正在查询上一笔 ¥2680.00 的支付结果，请稍候')
  expect(enrollments[0].enrollNo).toBe(enrollNo)
  recordEvidence(paid, 'closed')
  enrollments.shift()
})

test('a user who has selected another community enrols their child there', async () => {
  const [home, other] = sandbox.world.communities
  store.SET_currentCommunity(other)
  await fillInAndSubmit('211', '提交并支付', '21')
  // The enrolment must carry the institution of the selected community, not that of the user's
  // first one.
  await waitFor(() => expect(enrollments[0]).toMatchObject({ institutionId: '2', classId: '21' }))
  store.SET_currentCommunity(home)
  enrollments.shift()
})

test('a user who has selected another community books their first visit there', async () => {
  const [home, , other] = sandbox.world.communities
  // Empties the list in the sandbox, because this test is about a user without visits. The visits
  // are put back at the end.
  const earlierVisits = childcareVisitsOf(sandbox.world).splice(0)
  store.SET_currentCommunity(other)
  sandbox.get('/app/childcare/institution/:id', () => ({ institution: { id: '3' } }))
  await openApp('/pagesChildcare/pages/my-records')
  await tap('立即预约')
  await waitFor(() => expect(topPage()).toMatchObject({ path: 'pagesChildcare/pages/appointment', query: { institutionId: '3' } }))
  childcareVisitsOf(sandbox.world).push(...earlierVisits)
  store.SET_currentCommunity(home)
  // Puts the sandbox's own answers back in place of the one set above.
  childcare(sandbox)
})

test('a visit that isn\'t confirmed yet can be cancelled', async () => {
  const [visit] = childcareVisitsOf(sandbox.world)
  // The status of a visit may be an English word instead of a number such as '01'; the page has to
  // understand both.
  visit.status = 'PENDING'
  await openApp('/pagesChildcare/pages/my-records')
  await tap('取消预约')
  await tap('确定', dialogs)
  await waitFor(() => page().getByText('已取消'))
  expect(visit.status).toBe('CANCELLED')
})

async function chooseFirstDay() {
  await tap('请选择日期')
  // The days are offered in ascending order with labels such as 7月27日（周一）, so the first match is
  // the earliest day.
  fireEvent.click((await page().findAllByRole('radio', { name: /^\d+月/ }))[0])
  await tap('确定')
}

test('a visit can be booked again if the answer to its booking was lost and it was cancelled since', async () => {
  const visits = childcareVisitsOf(sandbox.world)
  const before = visits.length
  const form = '/pagesChildcare/pages/appointment?institutionId=1'
  await openApp(form)
  await type('请输入您的姓名', '王晓梅')
  await type('请输入手机号', '13800000001')
  await tap('1-2岁')
  await tap(/^上午/)
  await chooseFirstDay()
  const goOnline = goOfflineAfter('/childcare/appointment')
  await tap('立即预约参观')
  await awaitNetworkError()
  goOnline()
  visits[0].status = 'CANCELLED'
  moveClock(60 * 1000)
  // The form is opened again and sent without typing, so it must have kept the data of the failed
  // try.
  await openApp(form)
  await tap('立即预约参观')
  // Two more visits than before: the cancelled one whose answer was lost, and the new one.
  await waitFor(() => expect(visits).toHaveLength(before + 2))
  await awaitPage('pagesChildcare/pages/appointment-success')
})

test('if the answer to a booking is lost, the app asks about the visit and names its day', async () => {
  const visits = childcareVisitsOf(sandbox.world)
  const before = visits.length
  await openApp('/pagesChildcare/pages/appointment?institutionId=1')
  await type('请输入您的姓名', '王晓梅')
  await type('请输入手机号', '13800000001')
  await tap('1-2岁')
  await tap(/^下午/)
  await chooseFirstDay()
  loseAnswers('/childcare/appointment', 1)
  await tap('立即预约参观')
  // `chooseFirstDay` has picked the first of `visitDates()`, so the question must name that date.
  await dialogs().findByText(new RegExp(`已有“${visitDates()[0].date} 下午.*”的记录`))
  await tap('是的', dialogs)
  await awaitPage('pagesChildcare/pages/appointment-success')
  // Saying yes takes over the visit that the server already has, and no second one is booked.
  expect(visits).toHaveLength(before + 1)
})

test('if a community has no child care, the page says so', async () => {
  // The id is blank once trimmed, which counts as having no institution, and `classes` being null
  // must not break the page.
  sandbox.get('/app/childcare/institution/:id', () => ({ institution: { id: ' ' }, classes: null }))
  await openApp('/pagesChildcare/pages/index')
  await waitFor(() => page().getByText('该社区未配置托育服务'))
})

test('a new enrolment can be paid as soon as it has a number, though the list doesn\'t show it yet', async () => {
  sandbox.get('/app/childcare/enrollment/my-list', () => [])
  // The reloaded list is empty, so `enroll` builds its result from the form and the number that
  // the server gave.
  expect((await enrolling()(form))?.enrollNo).toBe(enrollments[0].enrollNo)
})

test('a day can\'t be booked any more once it has begun, even if it was already chosen', async () => {
  await openApp('/pagesChildcare/pages/appointment?institutionId=2')
  await chooseFirstDay()
  expect(page().queryByText('请选择日期')).toBeNull()
  // The first weekday on offer is at most three days ahead, from a Friday to the Monday. Four days
  // later it has begun, whatever day the test runs on.
  moveClock(4 * 24 * 3600 * 1000)
  await page().findByText('请选择日期')
})
