import { defineComponent, h } from 'vue'
import { waitFor } from '@testing-library/dom'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { request, requestList, requestRecord } from '@/api/request'
import { back, onBackPress, push } from '@/platform/pages'
import { setScreen } from '@/platform/pages/screens'
import { Refusal } from '../../sandbox/http'
import { dialogs, openApp, page, signIn, tap, type } from '../../test/app'
import { goOfflineAfter, delayAnswers, loseAnswers, sandbox } from '../../test/sandbox'
import { useRecord } from './openRecord'
import { runOnce } from './runOnce'
import { useLoader } from './useLoader'

interface Order { id: string, status: string, remark: string }
const first = { id: '7', status: '待支付', remark: '' }
let order: Order | undefined
/** Some servers answer with the technical message of another server that has failed. */
const troubled = 'Read timed out'
let isInTrouble = false
let isExpired = false
/** While this is true, the list still shows the order as it was before the change. */
let isLate = false
/** Runs just before the server handles the tap. A colleague on another phone may change the order here. */
let meanwhile = () => {}
sandbox.get('/test/order', () => {
  if (isInTrouble) throw new Refusal(troubled)
  if (!order) throw new Refusal('订单已删除')
  return order
})
sandbox.get('/test/order/hours', () => {
  if (isExpired) throw new Refusal('登录状态已过期', 401)
  if (isInTrouble) throw new Refusal(troubled)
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
  const { data, failure, isBehind } = useRecord(() => requestRecord<Order>({ url: '/test/order' }))
  const { data: hours, load: loadHours } = useLoader(async () => new Set(await requestList<string>({ url: '/test/order/hours' })))
  const { data: start, load: loadStart } = useLoader(() => requestRecord<Order>({ url: '/test/order' }), undefined, { loadOnce: true })
  loadHours()
  loadStart()
  // Some pages handle the back button themselves. This one does too.
  onBackPress(() => false, () => true)
  const cancel = runOnce(() => request({ url: '/test/order/cancel', method: 'post' }))
  return () => data.value
    ? [
        h('p', `现在${data.value.status}`), h('p', `时段${[...hours.value ?? []].join()}`), h('p', `起初${start.value?.status}`),
        h('p', isBehind.value ? '余额--' : '余额已知'),
        h('input', {
          placeholder: '备注', value: data.value.remark,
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
beforeEach(async () => {
  order = { ...first }
  meanwhile = () => {}
  await openApp(`/${screen}`)
  for (const text of ['现在待支付', '时段待支付', '起初待支付']) await page().findByText(text)
})

test.each([
  ['somebody else has paid it', () => void (meanwhile = () => void (order!.status = '已支付')), '现在已支付'],
  ['the answer gets lost', () => loseAnswers('/test/order/cancel', 1), '现在已取消'],
  ['somebody else has deleted it', () => void (meanwhile = () => void (order = undefined)), '订单已删除'],
])('an action fails since %s: the page shows what stands', async (_reason, arrange, shown) => {
  arrange()
  await tap('取消')
  await page().findByText(shown)
})

test('a page that comes back into view shows what has changed, and leaves alone what hasn\'t', async () => {
  await type('备注', '走北门')
  await push('/pagesSub/mime/about')
  order!.status = '已支付'
  await back()
  for (const text of ['现在已支付', '时段已支付', '起初待支付']) await page().findByText(text)

  await type('备注', '走南门')
  await push('/pagesSub/mime/about')
  const lost = loseAnswers('/test/order', 1)
  await back()
  await lost
  await push('/pagesSub/mime/about')
  await back()
  await waitFor(() => expect(page().getByPlaceholderText<HTMLInputElement>('备注').value).toBe('走南门'))
})

const inTrouble = () => {
  isInTrouble = true
  return () => {
    isInTrouble = false
    return tap('重试')
  }
}
test.each([
  ['nobody answers, until somebody does', () => goOfflineAfter('/test/order'), '网络异常，请检查网络'],
  ['the service is in trouble, until one tap tries all of it again', inTrouble, troubled],
])('a page keeps what it shows, and what was typed into it, while %s', async (_reason, arrange, told) => {
  await type('备注', '走南门')
  await push('/pagesSub/mime/about')
  const recover = arrange()
  await back()
  await page().findByText(told)
  expect(page().getByPlaceholderText<HTMLInputElement>('备注').value).toBe('走南门')
  order!.status = '已支付'
  await recover()
  for (const text of ['现在已支付', '时段已支付']) await page().findByText(text)
  await waitFor(() => expect(page().queryByText(told)).toBeNull())
})

test('what a page has put in place of an answer stands until the next one, also if that says the same as before', async () => {
  await tap('支付')
  await page().findByText('现在支付中')
  await push('/pagesSub/mime/about')
  await back()
  await page().findByText('现在待支付')
})

test.each([
  ['what the user has changed elsewhere', () => request({ url: '/test/order/cancel', method: 'post' }), '余额--'],
  ['what nobody has changed', () => requestRecord({ url: '/test/order' }), '余额已知'],
  ['what the service has refused to change', () => request({ url: '/test/refuse', method: 'post' }).catch(() => {}), '余额已知'],
])('a figure is unknown only until %s has come, and no button waits for it', async (_what, act, shown) => {
  await push('/pagesSub/mime/about')
  await act()
  const letThrough = delayAnswers('/test/order')
  await back()
  await page().findByText(shown)
  await tap('支付')
  await page().findByText('现在支付中')
  letThrough()
  await page().findByText('余额已知')
})

test('a list that shows a change later than its record is asked once more', async () => {
  await push('/pagesSub/mime/about')
  await request({ url: '/test/order/cancel', method: 'post' })
  isLate = true
  await back()
  await page().findByText('现在已取消')
  await page().findByText('时段待支付')
  isLate = false
  await page().findByText('时段已取消', {}, { timeout: 3000 })
})

test('a page that comes back into view asks whose session has expired to sign in again', async () => {
  await push('/pagesSub/mime/about')
  isExpired = true
  await back()
  await dialogs().findByText('登录已失效，是否前往登录？')
  await tap('暂不登录', dialogs)
})
