/*
 * Keeps sample mall orders for a world, lists them for the app, and renders the pages on which the
 * user pays for an order or deletes it. The list endpoint and the pages both read the orders
 * through mallOrdersOf. The pages change that array and its objects in place, so a payment or
 * deletion shows in the next listing only as long as perWorld returns the same array for a world.
 */
import dayjs from 'dayjs'
import type { IncomingMessage } from 'node:http'
import type { MallOrder } from '../../src/api/mall.ts'
import { pageOfUserRecords, type Sandbox } from '../http.ts'
import { perWorld, type User, type World } from '../world.ts'
import { goods } from './mallGoods.ts'
import { errorCard, escapeHtml } from './webPage.ts'

interface StoredMallOrder extends MallOrder {
  userId: string
  orderNo: string
  status: string
  payPrice: number
}

/** `good` is the position in the list of goods. */
type SampleOrder = [daysAgo: number, status: string, lines: [good: number, count: number][], refundStatus?: string]
const sampleOrders: SampleOrder[] = [
  [0, '0', [[0, 2], [6, 1]]], [1, '1', [[1, 1]]], [2, '2', [[8, 2], [7, 1], [12, 1]]], [3, '3', [[17, 1]]], [4, '4', [[10, 1]]],
  [8, '5', [[2, 1]]], [19, '6', [[4, 1]]], [23, '6', [[5, 1]], '3'], [26, '1', [[15, 1]], '1'], [34, '9', [[13, 1]]],
]

const mallOrdersOf = perWorld((): StoredMallOrder[] => sampleOrders.map(([daysAgo, status, lines, refundStatus = '0'], index) => {
  // The extra minutes give the orders different times of day: the one at index 3 is 3 days and 33
  // minutes old.
  const created = dayjs().subtract(daysAgo, 'day').subtract(12 + index * 7, 'minute')
  const orderInfoList = lines.map(([good, payNum]) => {
    const { id, name, image, price } = goods[good]
    return { id, productName: name, image, payPrice: Number(price), payNum }
  })
  // Adds up in whole cents, because sums of decimal fractions drift: 2 × 29.9 and 1 × 25.8 give
  // 5980 + 2580 = 8560, so 85.6.
  const payPrice = orderInfoList.reduce((sum, line) => sum + Math.round(line.payPrice * 100) * line.payNum, 0) / 100
  const createTime = created.format('YYYY-MM-DD HH:mm:ss')
  return {
    id: String(8800 - index), userId: '1', orderNo: `SC${created.format('YYYYMMDD')}${8800 - index}`, status, refundStatus, orderInfoList,
    totalNum: lines.reduce((sum, [, count]) => sum + count, 0), payPrice, createTime,
    payTime: ['0', '9'].includes(status) ? '' : created.add(1, 'minute').format('YYYY-MM-DD HH:mm:ss'),
  }
}))

export function mallOrders({ world, get }: Sandbox) {
  get('/app/ecommerce/mall/order/list', call => pageOfUserRecords(mallOrdersOf(world), call, 'status'))
}

const states: Record<string, string> = {
  0: '待付款', 1: '待发货', 2: '部分发货', 3: '待核销', 4: '待收货', 5: '已收货', 6: '已完成', 9: '已取消',
}

/**
 * In the lines, payPrice is the price of one piece and hides the order's total of the same name,
 * which the last paragraph shows.
 */
function describe({ orderNo, status, orderInfoList = [], payPrice }: StoredMallOrder) {
  const lines = orderInfoList.map(({ productName, image, payPrice, payNum }) => `<p class="row">
    <img src="/cdn/mall/${escapeHtml(image)}" alt="">
    <span>${escapeHtml(productName)}<br><small>¥${payPrice} × ${payNum}</small></span></p>`)
  return `<section class="card"><h1>${states[status]}</h1><small>订单号 ${escapeHtml(orderNo)}</small>${lines.join('')}
    <p>合计 <span class="price">¥${payPrice.toFixed(2)}</span></p></section>`
}

/**
 * Without an action the form posts to the page's own address, so orderNo stays in the query and
 * the order is found again.
 */
const button = (text: string) =>
  `<form method="post"><button class="card hello" style="width:100%;border:0;font:inherit">${text}</button></form>`

type Page = (world: World, user: User | undefined, request: IncomingMessage, query: URLSearchParams) => string

/** `isPressed` is true if the user has just pressed the page's button. */
type ShowOrder = (order: StoredMallOrder, isPressed: boolean, all: StoredMallOrder[]) => string
const page = (show: ShowOrder): Page => (world, user, { method }, query) => {
  const all = mallOrdersOf(world)
  // Somebody who isn't signed in has no userId that could match, and gets the same card as for an
  // unknown number.
  const order = all.find(({ orderNo, userId }) => orderNo === query.get('orderNo') && userId === user?.userId)
  return order ? show(order, method === 'POST', all) : errorCard('订单不存在')
}

export const orderPage = page((order, isPressed, all) => {
  // Only a cancelled order can be deleted. For another status, a POST just shows the order.
  if (order.status !== '9') return describe(order)
  if (!isPressed) return describe(order) + button('删除订单')
  all.splice(all.indexOf(order), 1)
  return '<section class="card">订单已删除</section>'
})

export const paymentPage = page((order, isPressed) => {
  // The check of the status keeps the first payTime if the form is sent twice. The order changes
  // before describe runs, so the answer already shows the new status and has no button.
  if (isPressed && order.status === '0') Object.assign(order, { status: '1', payTime: dayjs().format('YYYY-MM-DD HH:mm:ss') })
  return describe(order) + (order.status === '0' ? button(`立即支付 ¥${order.payPrice.toFixed(2)}`) : '')
})
