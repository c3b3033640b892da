/*
 * Tests `useLoader` and `useRecord` through a small screen in the running app, against a sandbox
 * server whose handlers read the variables below. A test changes these variables, or makes answers
 * fail, get lost or come late, then leaves the screen and returns to it or taps a button. It then
 * reads the paragraphs 现在, 时段 and 起初, which show three separate loads of the same order.
 */
import { defineComponent, h } from 'vue'
import { waitFor } from '@testing-library/dom'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { request, requestList, requestRecord } from '@/api/request'
import { back, onBackPress, push } from '@/platform/pages'
import { setScreen } from '@/platform/pages/screens'
import { wait } from '@/platform/timers'
import { Refusal } from '~/sandbox/http'
import { collectToasts, dialogs, openApp, page, signIn, tap, type } from '~/test/app'
import { goOfflineAfter, delayAnswers, loseAnswers, sandbox, turnAwayNext } from '~/test/sandbox'
import { runOnce } from './runOnce'
import { useLoader } from './useLoader'
import { useRecord } from './useRecord'

interface Order { id: string, status: string, remark: string }
const first = { id: '7', status: '待支付', remark: '' }
/**
 * Undefined stands for a deleted order.
 */
let order: Order | undefined
const technicalMessage = 'Read timed out'
let isServerFailing: boolean
let isExpired: boolean
/** While this is true, the list shows the order as it was before the change. */
let isLate: boolean
/**
 * Runs inside the cancel handler before the status is checked, so another user's change comes
 * between what the page shows and what the server decides.
 */
let meanwhile: () => void
sandbox.get('/test/order', () => {
  if (isServerFailing) throw new Refusal(technicalMessage)
  if (!order) throw new Refusal('订单已删除')
  return order
})
// This address can fail or lag on its own while '/test/order' still answers, which lets a test
// tell apart what each loader does.
sandbox.get('/test/order/hours', () => {
  if (isExpired) throw new Refusal('登录状态已过期', 401)
  if (isServerFailing) throw new Refusal(technicalMessage)
  return [isLate ? first.status : order?.status ?? '无']
})
sandbox.post('/test/order/cancel', () => {
  meanwhile()
  if (order?.status !== '待支付') throw new Refusal('订单已支付')
  order.status = '已取消'
})

sandbox.post('/test/refuse', () => {
  throw new Refusal('订单不能取消')
})

const screen = 'pagesSub/test/test'
setScreen(screen, defineComponent(() => {
  const { data, failure, isOutdated } = useRecord(() => requestRecord<Order>({ url: '/test/order' }))
  const { data: hours } = useLoader(async () => new Set(await requestList<string>({ url: '/test/order/hours' })))
  // Because of `loadOnce`, 起初 keeps the first status while the other two paragraphs follow the
  // server.
  const { data: start } = useLoader(() => requestRecord<Order>({ url: '/test/order' }), { loadOnce: true })
  onBackPress(() => false, () => true)
  const cancel = runOnce(() => request({ url: '/test/order/cancel', method: 'post' }))
  return () => data.value
    ? [
        h('p', `现在${data.value.status}`), h('p', `时段${[...hours.value ?? []].join()}`), h('p', `起初${start.value?.status}`),
        h('p', isOutdated.value ? '余额--' : '余额已知'),
        h('input', {
          placeholder: '备注', value: data.value.remark,
          // Typing changes the loaded record in place, so a reload that replaced `data` would wipe
          // the text.
          onInput: (event: Event) => (data.value!.remark = (event.target as HTMLInputElement).value),
        }),
        h('button', { onClick: () => void cancel().catch(() => {}) }, '取消'),
        h('button', { onClick: () => (data.value = { ...data.value!, status: '支付中' }) }, '支付'),
      ]
    : h('p', failure.value ?? '加载中')
}))

beforeAll(async () => {
  await openApp()
  await signIn()
})
// The handlers change `order`, so each test gets a fresh copy and `first` stays intact for
// `isLate`. Waiting for all three texts ensures that the first loads are over before a test
// interferes.
beforeEach(async () => {
  order = { ...first }
  isServerFailing = isExpired = isLate = false
  meanwhile = () => {}
  await openApp(`/${screen}`)
  for (const text of ['现在待支付', '时段待支付', '起初待支付']) await page().findByText(text)
})

// In the first and third case the server refuses to cancel, because the status is no longer 待支付 or
// there is no order. In the second it does cancel, but the page never hears of it. The button's
// handler swallows the error, so the right text can only come from loading the order again.
test.each([
  ['another user has paid the order', () => void (meanwhile = () => void (order!.status = '已支付')), '现在已支付'],
  ['the answer got lost', () => loseAnswers('/test/order/cancel', 1), '现在已取消'],
  ['another user has deleted the order', () => void (meanwhile = () => void (order = undefined)), '订单已删除'],
])('if an action fails because %s, the page shows the order as it is now', async (_reason, arrange, shown) => {
  arrange()
  await tap('取消')
  await page().findByText(shown)
})

test('when the user returns to a page, it shows changed data, and keeps what they have typed if nothing has changed', async () => {
  await type('备注', '走北门')
  await push('/pagesSub/mime/about')
  order!.status = '已支付'
  await back()
  for (const text of ['现在已支付', '时段已支付', '起初待支付']) await page().findByText(text)

  // The server's remark stays empty throughout. The first return gets no answer and the second
  // gets the same record as before, so neither may overwrite 走南门.
  await type('备注', '走南门')
  await push('/pagesSub/mime/about')
  const lost = loseAnswers('/test/order', 1)
  await back()
  await lost
  await push('/pagesSub/mime/about')
  await back()
  await waitFor(() => expect(page().getByPlaceholderText<HTMLInputElement>('备注').value).toBe('走南门'))
})

/**
 * The returned function ends the failure first and taps 重试 afterwards, so that the new attempt
 * succeeds.
 */
const failServer = () => {
  isServerFailing = true
  return () => {
    isServerFailing = false
    return tap('重试')
  }
}
test.each([
  ['the phone is offline', () => goOfflineAfter('/test/order'), '网络异常，请检查网络'],
  ['the server fails', failServer, technicalMessage],
])('while %s, a page keeps its data and the typed text, and afterwards it loads again', async (_reason, arrange, message) => {
  await type('备注', '走南门')
  await push('/pagesSub/mime/about')
  const recover = arrange()
  await back()
  await page().findByText(message)
  expect(page().getByPlaceholderText<HTMLInputElement>('备注').value).toBe('走南门')
  // The order changes only after the failed load, so the new status proves that the page has
  // loaded again.
  order!.status = '已支付'
  await recover()
  for (const text of ['现在已支付', '时段已支付']) await page().findByText(text)
  await waitFor(() => expect(page().queryByText(message)).toBeNull())
})

test('if a service can\'t be reached for long, only its data loads again and again, without a message', async () => {
  await push('/pagesSub/mime/about')
  void loseAnswers('/navigation/config', Infinity)
  const lost = loseAnswers('/test/order/hours', 11)
  const toasts = collectToasts()
  await back()
  await waitFor(() => expect(toasts).toEqual(['网络异常，请检查网络']))
  // Fires `online` about every 100 ms until all eleven answers are lost, so the test needn't sit
  // through the pauses between attempts.
  while (!await Promise.race([lost.then(() => true), wait(100)])) window.dispatchEvent(new Event('online'))
  order!.status = '已支付'
  window.dispatchEvent(new Event('online'))
  await page().findByText('时段已支付')
  // The server already has 已支付 here. The old status shows that the order, which had loaded without
  // trouble, wasn't loaded again along with the hours.
  expect(page().getByText('现在待支付')).toBeTruthy()
  expect(toasts).toHaveLength(1)
})

test('an error page of a proxy counts as the server\'s fault, not as a bad network', async () => {
  turnAwayNext('/test/order/cancel')
  const toasts = collectToasts()
  await tap('取消')
  await waitFor(() => expect(toasts).toEqual(['系统异常']))
})

test('the next answer replaces data that the page has set itself, even if the server sends the same answer as before', async () => {
  // The server still says 待支付, the same as in its first answer. A loader that only compared the
  // new answer with the last one would see no change and leave 支付中 on the page.
  await tap('支付')
  await page().findByText('现在支付中')
  await push('/pagesSub/mime/about')
  await back()
  await page().findByText('现在待支付')
})

test.each([
  ['a change by the user', () => request({ url: '/test/order/cancel', method: 'post' }), '余额--'],
  ['a call that only reads data', () => requestRecord({ url: '/test/order' }), '余额已知'],
  ['a change that the server has refused', () => request({ url: '/test/refuse', method: 'post' }).catch(() => {}), '余额已知'],
])('while a page reloads after %s, it hides a balance only if that may have changed, and buttons work', async (_what, act, shown) => {
  await push('/pagesSub/mime/about')
  await act()
  // Holds the answer back so that the state during the reload can be seen. 支付 is tapped in that
  // state too, and the balance must be known again once the answer is through.
  const letThrough = delayAnswers('/test/order')
  await back()
  await page().findByText(shown)
  await tap('支付')
  await page().findByText('现在支付中')
  letThrough()
  await page().findByText('余额已知')
})

test('a list that doesn\'t show the user\'s change yet is loaded once more', async () => {
  await push('/pagesSub/mime/about')
  await request({ url: '/test/order/cancel', method: 'post' })
  // The hours now report 待支付 from `first`, while the order itself is already 已取消.
  isLate = true
  await back()
  await page().findByText('现在已取消')
  await page().findByText('时段待支付')
  // Nothing else happens after this, so the second load has to come by itself within three
  // seconds.
  isLate = false
  await page().findByText('时段已取消', {}, { timeout: 3000 })
})

test('a new record that the server doesn\'t find yet is loaded once more', async () => {
  // The new screen opens right after a change by the user, which is when a missing record may just
  // be late.
  await request({ url: '/test/order/cancel', method: 'post' })
  order = undefined
  await push(`/${screen}`)
  await page().findByText('订单已删除')
  order = { ...first, status: '待服务' }
  await page().findByText('现在待服务', {}, { timeout: 3000 })
})

test('if the session has expired when the user returns to a page, the app asks them to sign in again', async () => {
  await push('/pagesSub/mime/about')
  // Only the hours answer with 401; the order still loads, so one expired answer is enough to
  // bring up the dialog.
  isExpired = true
  await back()
  await dialogs().findByText('登录已失效，是否前往登录？')
  await tap('暂不登录', dialogs)
})
