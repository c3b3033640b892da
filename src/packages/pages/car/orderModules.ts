import type { Component } from 'vue'
import { listUserOrders, type ServiceOrder } from '@/api/serviceOrder'
import type { PageAnswer, PageRequest } from '@/composables/usePagedRows'
import { getUnionPayDiscountFlag, payServiceOrder, recoverServiceOrderPayment } from '@/services/payment/orderPayment'
import type { PaymentOutcome, PaymentPopupRef } from '@/services/payment/unifiedPayment'
import { store } from '@/store'
import ServiceOrderItem from './module/ServiceOrderItem.vue'

/** A kind of orders that the tab lists. */
export interface OrderModule<Order = any> { // eslint-disable-line @typescript-eslint/no-explicit-any
  /** Other pages open the tab at a kind by this number. */
  moduleCode: number
  moduleName: string
  /** Shows one `order`; it may ask to "reload" the list or to "payOrder". */
  card: Component
  /** "全部" comes first. */
  statuses: { name: string, value: string }[]
  fetchData: (page: PageRequest, status: string) => Promise<PageAnswer<Order>>
  pay?: (popup: PaymentPopupRef, order: Order) => Promise<PaymentOutcome>
  /** Settles a payment that was left open. */
  recover?: () => Promise<unknown>
}

const services: OrderModule<ServiceOrder> = {
  moduleCode: 0,
  moduleName: '服务订单',
  card: ServiceOrderItem,
  statuses: [
    { name: '全部', value: '' },
    { name: '待支付', value: '1' },
    { name: '待服务', value: '3' },
    { name: '服务中', value: '4' },
    { name: '已完成', value: '5' },
    { name: '已取消', value: '0' },
    { name: '待评价', value: '7' },
    { name: '退款中', value: '9' },
    { name: '已退款', value: '10' },
  ],
  fetchData: (page, appointmentStatus) => listUserOrders({ userId: store.userInfo.userId, ...page, appointmentStatus }),
  pay: async (popup, { id, realMoney, orderMoney, serviceId, payTimeOutCountDown }) => payServiceOrder(popup, {
    orderId: id,
    amount: realMoney || orderMoney || 0,
    replaceCurrentPage: false,
    unionPayDiscountEnabled: await getUnionPayDiscountFlag(serviceId),
    timeLeft: payTimeOutCountDown,
  }),
  recover: recoverServiceOrderPayment,
}

/** In the order of their tabs. */
export const orderModules: OrderModule[] = [services]

/** What the me tab's shortcuts stand for among the services. */
const shortcuts: Record<string, string> = { 1: '1', 2: '3', 8: '9' }

/** Where the tab opens. */
export function startOf({ moduleCode, types }: { moduleCode?: string, types?: string }) {
  const module: OrderModule = orderModules.find(module => String(module.moduleCode) === moduleCode) ?? services
  const status = module === services ? services.statuses.findIndex(({ value }) => value === shortcuts[types ?? '']) : 0
  return { module, status: Math.max(0, status) }
}
