/*
 * Gives card orders their status labels and connects the card requests to the shared handling of
 * orders with a time limit for the payment.
 */
import { toast } from '@/platform/dialogs'
import { push } from '@/platform/pages'
import { statusTable } from '@/utils/statusTable'
import {
  cancelServicePackageOrder, cancelServicePackageOrderByZero, cardPayStates, getServicePackageOrder, type CardOrder,
} from './api/cardOrder'
import { readCardOrder } from './orderPayment'
import { timedOrders } from './timedOrders'

export const cardOrderStatus = statusTable({
  [cardPayStates.unpaid]: ['待支付', 'error'],
  [cardPayStates.cancelled]: ['已取消', 'text-grey'],
  [cardPayStates.paid]: ['已完成', 'success'],
  [cardPayStates.refunded]: ['已退款', 'text-grey'],
  [cardPayStates.refunding]: ['退款中', 'primary'],
  [cardPayStates.refundFailed]: ['退款失败', 'error'],
})

/**
 * After a failed refund the user still has the prepaid card, so this state counts like a paid one.
 */
export const ownedStates = [cardPayStates.paid, cardPayStates.refundFailed]

export const cardOrders = timedOrders<CardOrder>({
  payment: 'card-order',
  get: getServicePackageOrder,
  isWaiting: ({ payStatus }) => payStatus === cardPayStates.unpaid,
  // Refunded and refunding orders are ruled out by name, whatever `readCardOrder` makes of them.
  isPaid: order => readCardOrder(order).status === 'paid'
    && ![cardPayStates.refunded, cardPayStates.refunding].includes(order.payStatus ?? ''),
  cancel: cancelServicePackageOrder,
  expire: cancelServicePackageOrderByZero,
  expired: '订单超时,已取消',
})

export function buyAgain({ enabled, packageId }: CardOrder) {
  // Only an exact "N" stops the purchase. A record without `enabled` still leads to the purchase
  // page.
  if (enabled === 'N') return toast('商品已下架')
  return push('/pagesOrder/card/purchaseCard', { couponId: packageId })
}
