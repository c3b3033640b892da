/*
 * Turns an order of the mall, whose fields can have several names, into the one form that a card
 * can show. `readMallOrder` picks the first given name for each value, reads the lines with
 * `readLine`, and takes the status text from one of two tables, where a refund goes before the
 * state of the order.
 */
import { mallOrderStates, mallRefundStates, type MallOrder, type MallOrderLine } from '@/api/mall'
import { toMoney } from '@/utils/money'
import { getMallImageUrl } from '@/utils/pictures'
import { asList, firstGiven } from '@/utils/shapes'
import { statusTable } from '@/utils/statusTable'

/**
 * The last argument is the entry for a state that the table doesn't know.
 */
const stateOf = statusTable({
  [mallOrderStates.all]: ['全部', 'text-grey'],
  [mallOrderStates.unpaid]: ['待付款', 'error'],
  [mallOrderStates.paid]: ['待发货', 'primary'],
  [mallOrderStates.partlySent]: ['部分发货', 'primary'],
  [mallOrderStates.toBeCollected]: ['待核销', 'warning'],
  [mallOrderStates.sent]: ['待收货', 'warning'],
  [mallOrderStates.received]: ['已收货', 'success'],
  [mallOrderStates.completed]: ['已完成', 'success'],
  [mallOrderStates.cancelled]: ['已取消', 'text-grey'],
}, ['订单', 'text-grey'])
const refundOf = statusTable({
  [mallRefundStates.requested]: ['退款申请中', 'warning'],
  [mallRefundStates.partlyRefunded]: ['部分退款', 'primary'],
  [mallRefundStates.refunded]: ['已退款', 'text-grey'],
}, ['退款中', 'warning'])

/** Formats a price as the mall does: "12" or "12.50". */
const formatPrice = (amount: unknown) => Number.isNaN(Number(amount)) ? String(amount) : toMoney(amount).replace(/\.00$/, '')

function readLine(line: MallOrderLine) {
  // Stays undefined if the line has no picture, so that no address is built from nothing.
  const image = firstGiven(line.image, line.imgUrl, line.picUrl, line.cover)
  return {
    name: firstGiven(line.productName, line.goodsName, line.name) ?? '商品',
    image: image && getMallImageUrl(image),
    price: formatPrice(firstGiven(line.payPrice, line.price) ?? 0),
    count: firstGiven(line.payNum, line.count, line.num, line.quantity) ?? 1,
  }
}

/** The names of the fields depend on the merchant. */
export function readMallOrder(order: MallOrder) {
  // An empty text doesn't count as given: with `items: ''` and a filled `goodsList`, the lines
  // come from `goodsList`.
  const lines = asList<MallOrderLine>(firstGiven(order.orderInfoList, order.items, order.goodsList, order.orderItems)).map(readLine)
  // A count that is no number adds 0. If the sum is 0, the number of lines serves as the count
  // below.
  const counted = lines.reduce((sum, { count }) => sum + (Number(count) || 0), 0)
  const state = firstGiven(order.status, order.orderStatus, order.state, order.orderState, order.payStatus) ?? ''
  // Without a refund state this is no number above 0, so the state of the order decides. An
  // unknown one such as 7 shows 退款中.
  const refund = Number(firstGiven(order.refund_status, order.refundStatus))
  // `amount` may come from any of these, but `due` leaves out `paidAmount` and `orderAmount`: an
  // order with only `paidAmount` "12.5" shows 12.50 and has no `due`.
  const { payPrice, payAmount, realPayAmount, paidAmount, orderAmount, totalAmount } = order
  return {
    lines,
    state,
    status: refund > 0 ? refundOf(refund) : stateOf(state),
    time: firstGiven(order.payTime, order.createTime, order.orderTime, order.purchaseTime, order.addTime) ?? '-',
    count: firstGiven(order.totalNum) ?? (counted || lines.length),
    amount: formatPrice(firstGiven(payPrice, payAmount, realPayAmount, paidAmount, orderAmount, totalAmount) ?? 0),
    due: firstGiven(payPrice, payAmount, realPayAmount, totalAmount),
  }
}
