import { toast } from '@/platform/dialogs'
import { push } from '@/platform/pages'
import { statusTable } from '@/utils/statusTable'
import { cancelServicePackageOrder, cancelServicePackageOrderByZero, getServicePackageOrder, type CardOrder } from './api/cardOrder'
import { readCardOrder } from './orderPayment'
import { timedOrders } from './timedOrders'

export const cardOrderStatus = statusTable({
  1: ['待支付', 'error'], 2: ['已取消', 'text-grey'], 3: ['已完成', 'success'], 4: ['已退款', 'text-grey'], 5: ['退款中', 'primary'],
  6: ['退款失败', 'error'],
})

export const ownedStates = ['3', '6']

export const cardOrders = timedOrders<CardOrder>({
  payment: 'card-order',
  get: getServicePackageOrder,
  isWaiting: ({ payStatus }) => payStatus === '1',
  isPaid: order => readCardOrder(order).status === 'paid' && !['4', '5'].includes(order.payStatus ?? ''),
  cancel: cancelServicePackageOrder,
  expire: cancelServicePackageOrderByZero,
  expired: '订单超时,已取消',
})

export function buyAgain({ enabled, packageId }: CardOrder) {
  if (enabled === 'N') return toast('商品已下架')
  return push('/pagesOrder/card/purchaseCard', { couponId: packageId })
}
