/*
 * Runs the payment password flow and the payment popup in the whole app, with a sandbox answering
 * as the server. One page made for these tests mounts both components, and begin signs a resident
 * in and opens it above the home page. A typical test starts a request without awaiting it, acts
 * as the user on the keypad, pages and dialogs, and then awaits the promise to see how the request
 * ended.
 */
import { fireEvent, waitFor, within } from '@testing-library/dom'
import { beforeAll, expect, test, vi } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { isWrongPayPassword } from '@/api/wallet'
import { back, pageStack, push, relaunch } from '@/platform/pages'
import { setScreen } from '@/platform/pages/screens'
import { wait } from '@/platform/timers'
import { getPaymentPasswordOverlay, verifyPaymentPassword } from '@/services/payment/paymentPassword'
import type { PaymentPopup } from '@/services/payment/types'
import { Refusal } from '~/sandbox/http'
import { dialogs, openApp, page, signIn, tap, type } from '~/test/app'
import { loseAnswers, sandbox } from '~/test/sandbox'
import PaymentPasswordOverlay from './PaymentPasswordOverlay.vue'
import UnifiedPaymentPopup from './UnifiedPaymentPopup.vue'

const payingPath = '/pagesSub/mime/about'
const popup = ref<PaymentPopup>()
const PayingPage = defineComponent(() => () => h('div', ['付款页', h(PaymentPasswordOverlay), h(UnifiedPaymentPopup, { ref: popup })]))

/**
 * Looked up anew for each digit, and the last match counts if the page has several keypads.
 */
const keypad = () => within(page().getAllByLabelText('数字键盘').at(-1)!)
const enter = (digits: string) => [...digits].forEach(digit => fireEvent.click(keypad().getByText(digit)))
/**
 * usePasswordCheck drops keys unless its state is "ready", so digits typed during the status query
 * or a check would be lost.
 */
const enterWhenReady = async (digits: string) => {
  await waitFor(() => expect(keypad().getByText('1').getAttribute('aria-disabled')).toBe('false'))
  enter(digits)
}
const routes = () => pageStack.map(({ path }) => path.split('/').at(-1))

beforeAll(async () => {
  // The screen is registered without the leading slash, while push takes the path with it.
  setScreen(payingPath.slice(1), PayingPage)
  await openApp()
})
/** The tests use different residents, because the server counts the wrong passwords of each resident. */
const residents = ['13800000001', '13800000002', '13800000003', '13800000005', '13800000006']
/**
 * Without an argument, this takes the last number off the list, so the order of the tests decides
 * who gets which resident.
 */
async function begin(phone = residents.pop()) {
  await signIn(phone)
  // This makes the stack home and then about, which the later assertions on routes rely on.
  await relaunch('/pages/home/home')
  await push(payingPath)
}

test('the right password is accepted after a wrong one, and the app sends passwords only encrypted', async () => {
  await begin()
  const sent = vi.spyOn(XMLHttpRequest.prototype, 'send')
  const answer = verifyPaymentPassword({ amount: 12.5 })
  // A second request during the first is answered at once and leaves the first one open, which
  // still succeeds below.
  expect(await verifyPaymentPassword()).toEqual({ verified: false, status: 'busy' })
  await enterWhenReady('135791')
  await waitFor(() => page().getByText('支付密码错误，还可输入4次'))
  expect(page().getByText('¥12.50')).toBeTruthy()
  await enterWhenReady('135790')
  expect(await answer).toMatchObject({ verified: true })
  // Both passwords typed here begin with 13579, so one pattern finds either of them in what was
  // sent.
  expect(JSON.stringify(sent.mock.calls)).not.toMatch(/13579/)
  sent.mockRestore()
})

test('the app recognises a wrong or locked password by the code of the answer, whatever the message says', () => {
  expect(isWrongPayPassword({ code: 'PAY_PASSWORD_LOCKED', msg: '系统繁忙，请稍后再试' })).toBe(true)
  expect(isWrongPayPassword({ code: 500, msg: 'Read timed out' })).toBe(false)
})

test('a user without a password sets one and returns to the page, which then still asks for the password', async () => {
  await begin('13800000004')
  const cancelled = verifyPaymentPassword()
  await tap('去设置', dialogs)
  await waitFor(() => page().getByText('再次输入支付密码'))
  // Going back without setting a password must settle the request too, or its caller would wait
  // forever.
  await back()
  expect(await cancelled).toEqual({ verified: false, status: 'cancel' })

  const answer = verifyPaymentPassword()
  await tap('去设置', dialogs)
  await waitFor(() => page().getByText('再次输入支付密码'))
  enter('123456')
  await waitFor(() => page().getByText('不可使用连续数字'))
  // Deleting one digit of 123456 leaves 12345. The 8 then completes 123458 as the first entry, and
  // 123457 goes into the second, where it differs in the last digit.
  fireEvent.click(page().getByLabelText('删除'))
  enter('8123457')
  await tap('确认设置')
  await waitFor(() => page().getByText('两次输入的密码不一致'))
  // Just the repeated entry is typed again after the mismatch; the first one, 123458, has been
  // kept.
  enter('123458')
  await tap('确认设置')
  // Setting a password doesn't verify the payment, so the caller has to ask again, as happens
  // below.
  expect(await answer).toEqual({ verified: false, passwordChanged: true, mode: 'initialize' })
  expect(routes()).toEqual(['home', 'about'])

  const again = verifyPaymentPassword()
  await enterWhenReady('123458')
  expect(await again).toMatchObject({ verified: true })
})

test('the user resets a forgotten password with an SMS code; if they leave before that, the reset counts as cancelled', async () => {
  await begin()
  const answer = verifyPaymentPassword()
  await tap('忘记密码?')
  await type('请输入验证码', '1234')
  await tap('下一步')
  await waitFor(() => page().getByText('再次输入新密码'))
  // Twelve digits in a row fill both entries, because typing moves on to the second after the
  // sixth digit.
  enter('246802246802')
  await tap('确认重置')
  expect(await answer).toEqual({ verified: false, passwordChanged: true, mode: 'resetBySms' })
  expect(routes()).toEqual(['home', 'about'])

  const reset = getPaymentPasswordOverlay()!.reset()
  await waitFor(() => expect(routes()).toEqual(['home', 'about', 'paymentPasswordSmsVerify']))
  // The relaunch removes the paying page together with the pages above it. The pending reset must
  // still settle, and a new request is then rejected, as no page with the overlay is left.
  await relaunch('/pages/home/home')
  expect(await reset).toEqual({ verified: false, status: 'cancel' })
  await expect(verifyPaymentPassword()).rejects.toThrow('当前页面暂不支持支付密码验证')
})

test('the user needs the old password to set a new one, and then returns to the page where they began', async () => {
  await begin()
  await push('/pagesSub/mime/paymentPasswordModify')
  await tap('旧密码验证')
  await waitFor(() => page().getByText('请输入当前支付密码'))
  enter('135790')
  await tap('下一步')
  await waitFor(() => page().getByText('再次输入新密码'))
  enter('246802246802')
  await tap('确认修改')
  // The pages for choosing, checking and setting have all left the stack, not just the last one.
  await waitFor(() => expect(routes()).toEqual(['home', 'about']))
  // Opened directly, the page for the new password finds that no old password has been checked.
  await push('/pagesSub/mime/paymentPasswordSetting', { mode: 'changeByOldPassword' })
  await waitFor(() => dialogs().getByText('请先验证身份'))
})

test('the user can\'t pay from a balance that is too low, and needs the password to pay from the balance', async () => {
  await begin()
  const open = (...options: Parameters<PaymentPopup['open']>) => popup.value!.open(...options)
  // Channel 2 is the balance, as the final result shows. 8000 is more than this resident has, so
  // the first row is selected instead of the requested default.
  const replaced = open({ amount: 8000, defaultPayChannel: 2 })
  await waitFor(() => page().getByText(/^当前余额 ¥\d+\.\d\d，余额不足$/))
  expect(page().getAllByRole('radio').map(row => row.getAttribute('aria-checked'))).toEqual(['true', 'false'])

  const paid = open({ amount: 500, defaultPayChannel: 2, balanceFirst: true, channels: { points: true } })
  // Opening the popup again settles the earlier request with null.
  expect(await replaced).toBeNull()
  await waitFor(() => page().getByText('可使用'))
  // The slice skips the first character of a row and keeps the two that begin the channel's name.
  expect(page().getAllByRole('radio').map(row => row.textContent?.slice(1, 3))).toEqual(['余额', '线上', '积分'])
  fireEvent.click(page().getByRole('button', { name: '确认支付' }))
  await enterWhenReady('135790')
  expect(await paid).toEqual({ payChannel: 2, channelCode: 'BALANCE', name: '余额支付', passwordVerified: true })
})

test('if the server doesn\'t count wrong passwords, the app does, and locks at the third; lost answers don\'t count', async () => {
  await begin()
  const answer = verifyPaymentPassword()
  await waitFor(() => expect(keypad().getByText('1').getAttribute('aria-disabled')).toBe('false'))
  // Four lost answers are one more than the three failures that lock the keypad, so the test would
  // notice if they counted.
  void loseAnswers('/payPassword/verify', 4)
  for (let times = 0; times < 4; times++) {
    await enterWhenReady('135790')
    await waitFor(() => page().getByText('网络异常，请检查网络'))
  }
  // Three refusals for a busy system don't count, though three wrong passwords would lock. The
  // next two do count, and the entry after the loop is the third.
  for (const [reason, count] of [['系统繁忙', 3], ['密码不正确', 2]] as const) {
    sandbox.post('/app/user/balance/payPassword/verify', () => {
      throw new Refusal(reason)
    })
    for (let times = 0; times < count; times++) {
      await enterWhenReady('111222')
      // The first digit of an entry clears the old message, so this wait sees the message of the
      // latest attempt.
      await waitFor(() => page().getByText(reason))
    }
  }
  await enterWhenReady('111222')
  await waitFor(() => dialogs().getByText('支付密码已锁定'))
  fireEvent.click(dialogs().getAllByText('取消').at(-1)!)
  expect(await answer).toEqual({ verified: false, status: 'cancel' })
})

test('if the user goes back while the old password is checked, the next page doesn\'t open', async () => {
  await begin()
  await push('/pagesSub/mime/paymentPasswordOldVerify')
  let answer: (() => void) | undefined
  // The answer is held back until the test calls resolve, which it does after the user has left
  // the page.
  sandbox.post('/app/user/balance/payPassword/verify', () => new Promise<void>(resolve => (answer = resolve)))
  enter('135790')
  await tap('下一步')
  await waitFor(() => expect(answer).toBeTruthy())
  await back()
  answer!()
  // Gives a page that opens by mistake enough time to appear in the stack.
  await wait(300)
  expect(routes()).toEqual(['home', 'about'])
})
