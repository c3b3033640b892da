/*
 * Describes each kind of order in the tab as a module with its card, its filters, its way to fetch
 * a page and, for some, its payment. The value of the chosen filter goes to `fetchData` of the
 * same module, which hands it to the server under the name that this API uses. `usePayment`
 * prepares the payment and may return a function that pays one order. `findModule` and `findStart`
 * turn the parameters of a link into a module and the position of its first filter.
 */
import type { Component } from 'vue'
import { listMallOrders, mallOrderStates } from '@/api/mall'
import type { PageRequest } from '@/api/request'
import { visitStates, type ServiceOrder } from '@/api/serviceOrder'
import { payStates } from '@/api/states'
import type { PageAnswer } from '@/composables/usePagedRows'
import { envConfig } from '@/envConfig'
import { listLaundryOrders } from '@/features/laundry/api/laundry'
import LaundryOrderItem from '@/features/laundry/parts/LaundryOrderItem.vue'
import { cardPayStates, listCardOrders, type CardOrder } from '@/features/serviceOrders/api/cardOrder'
import { listUserOrders } from '@/features/serviceOrders/api/serviceOrder'
import {
  listServiceMethods, toCardPayment, toServicePayment, useCardPayment, useServicePayment,
} from '@/features/serviceOrders/orderPayment'
import CardOrderItem from '@/features/serviceOrders/parts/CardOrderItem.vue'
import ServiceOrderItem from '@/features/serviceOrders/parts/ServiceOrderItem.vue'
import { cateringStates, listCateringOrders } from '@/features/servicePoint/api/catering'
import { listMyChargeOrders } from '@/features/servicePoint/api/chargeOrder'
import { useChargePayment } from '@/features/servicePoint/chargePayment'
import CateringOrderItem from '@/features/servicePoint/parts/CateringOrderItem.vue'
import ChargeOrderItem from '@/features/servicePoint/parts/ChargeOrderItem.vue'
import { listReservations, venueStates } from '@/features/venues/api/venue'
import RentedVenues from '@/features/venues/parts/RentedVenues.vue'
import VenueOrderItem from '@/features/venues/parts/VenueOrderItem.vue'
import { keyOf } from '@/features/venues/reservations'
import { secondsUntil } from '@/features/venues/timeToPay'
import { toVenueOrder, type VenueOrder } from '@/features/venues/venueOrder'
import { dueOf, useVenuePayment } from '@/features/venues/venuePayment'
import { listWashCarOrders, washStates } from '@/features/washCar/api/washCar'
import WashCarOrderItem from '@/features/washCar/parts/WashCarOrderItem.vue'
import { useWashPayment } from '@/features/washCar/washPayment'
import { toast } from '@/platform/dialogs'
import { createPageCheck } from '@/platform/pages'
import { orderKinds, orderShortcuts } from '@/services/links/ordersTab'
import { showBalanceToast } from '@/services/payment/definePayment'
import type { PaymentOutcome, PaymentPopupRef } from '@/services/payment/types'
import { store } from '@/store'
import { joinLists } from './joinLists'
import ShopOrderItem from './ShopOrderItem.vue'

/**
 * The default `any` lets modules with different types of orders stand in one array.
 */
export interface OrderModule<Order = any> { // eslint-disable-line @typescript-eslint/no-explicit-any
  /** One of `orderKinds`. */
  moduleCode: number
  moduleName: string
  /** The component gets an `order`, and emits "reload" and "payOrder". */
  card: Component
  /**
   * Shows other orders above the list 全部, which the app opens after a booking, and below the list 待支付. It gets `onlyUnpaid`, and
   * `aboveRows` while it mustn't push down any rows. With the event "change", it tells whether it has loaded, whether there are any, and
   * whether some of them wait until the user asks for what is new.
   */
  otherOrders?: Component
  /**
   * `findStart` returns a position in this array, so the order of the entries matters. The value
   * of 全部 is empty.
   */
  statuses: { name: string, value: string }[]
  /**
   * `status` is the `value` of a filter, not its name. It can hold several states with commas
   * between them.
   */
  fetchData: (page: PageRequest, status: string) => Promise<PageAnswer<Order>>
  /** The field that identifies an order, if it isn't `id`. */
  rowKey?: string
  /** Tells the user how earlier payments have ended. Returns the function that pays, if these orders can be paid in the tab. */
  usePayment?: () => void | ((popup: PaymentPopupRef, order: Order) => Promise<PaymentOutcome | void>)
}

/**
 * Puts 全部 with an empty value first, so position 0 means no filter in each module. `filters({ 已完成:
 * 'completed' })` gives 全部 with '' and then 已完成 with 'completed'.
 */
const filters = (values: Record<string, string>) => Object.entries({ 全部: '', ...values }).map(([name, value]) => ({ name, value }))

const forOrderList = { reportsEarlier: true }

/**
 * Holds the calls that have just started, by their parameters.
 */
const started = new Map<string, ReturnType<typeof listUserOrders>>()
/** Joined pages that load at the same moment need the same rows, so they share their calls. */
function listOrdersOnce(params: Parameters<typeof listUserOrders>[0]) {
  // The text depends on the order of the properties, so callers that want to share a call must
  // build their parameters in the same order.
  const key = JSON.stringify(params)
  if (!started.has(key)) {
    started.set(key, listUserOrders(params))
    // Forgets the call as soon as the current task has ended, so a later reload asks the server
    // again, and a failed call isn't handed out for long.
    setTimeout(() => started.delete(key))
  }
  return started.get(key)!
}

/** A filter with several states needs calls for each of them. */
async function listServiceOrders({ pageNum, pageSize }: PageRequest, filter: string): Promise<PageAnswer<ServiceOrder>> {
  const { userId } = store.userInfo
  // Splitting the empty value of 全部 gives one empty text, so 全部 makes a single call without a
  // state.
  const lists = filter.split(',').map(appointmentStatus => (page: PageRequest) => listOrdersOnce({ userId, ...page, appointmentStatus }))
  // A joined page grows with the number of states. With a page size of 10 and two states, a page
  // holds up to 20 rows, and page 2 has rows 21 to 40. The caller must therefore rely on `isEnd`
  // and not compare the number of rows with its own page size.
  return lists.length > 1
    ? joinLists(lists, { pageNum, pageSize: pageSize * lists.length })
    : lists[0]({ pageNum, pageSize })
}

/**
 * One filter for three states. `shortcuts` uses the same text, because `findStart` finds a filter
 * only by its exact value.
 */
const beforeVisit = [visitStates.paid, visitStates.accepted, visitStates.waiting].join()

const services: OrderModule<ServiceOrder> = {
  moduleCode: orderKinds.services,
  moduleName: '服务订单',
  card: ServiceOrderItem,
  statuses: filters({
    待支付: visitStates.unpaid, 待服务: beforeVisit, 服务中: visitStates.inService,
    已完成: [visitStates.completed, visitStates.finished].join(), 已取消: visitStates.cancelled, 待评价: visitStates.toBeReviewed,
    退款中: visitStates.refunding, 已退款: visitStates.refunded,
  }),
  fetchData: listServiceOrders,
  usePayment() {
    const { pay } = useServicePayment(forOrderList)
    return async (popup, order) => {
      // Made before the wait, so that it stands for the page where the user tapped. If that page
      // is no longer on top when the methods arrive, no payment starts.
      const isOnTop = createPageCheck()
      const paymentMethods = await listServiceMethods(order.serviceId)
      // `replaceCurrentPage` comes after the spread, so it wins over a value from
      // `toServicePayment`. The tab stays in the page stack, and the user returns to it from the
      // cashier.
      if (isOnTop()) showBalanceToast(await pay(popup, { ...toServicePayment(order), replaceCurrentPage: false, paymentMethods }))
    }
  },
}

const cards: OrderModule<CardOrder> = {
  moduleCode: orderKinds.cards,
  moduleName: '卡券订单',
  card: CardOrderItem,
  statuses: filters({
    待支付: cardPayStates.unpaid, 已完成: cardPayStates.paid, 已取消: cardPayStates.cancelled, 退款中: cardPayStates.refunding,
    已退款: cardPayStates.refunded,
  }),
  fetchData: (page, payStatus) => listCardOrders({ ...page, payStatus }),
  usePayment() {
    const { pay } = useCardPayment(forOrderList)
    // As for services, the tab stays below the cashier. The outcome goes to the caller without a
    // toast from here.
    return (popup, order) => pay(popup, { ...toCardPayment(order), replaceCurrentPage: false })
  },
}

const venues: OrderModule<VenueOrder> = {
  moduleCode: orderKinds.venues,
  moduleName: '共享空间',
  card: VenueOrderItem,
  otherOrders: RentedVenues,
  statuses: filters({
    待支付: venueStates.unpaid, 待使用: venueStates.paid, 使用中: venueStates.inUse, 已退款: venueStates.refunded,
    已取消: venueStates.cancelled, 已完成: venueStates.completed,
  }),
  // Answers with a bare array of converted rows, where a joined list answers with `rows` and
  // `isEnd`. `PageAnswer` allows both.
  fetchData: async (page, status) => (await listReservations({ ...page, status })).rows.map(toVenueOrder),
  rowKey: 'key',
  usePayment() {
    const { pay } = useVenuePayment(forOrderList)
    return async (popup, order) => {
      const { orderId: number, reservationType } = keyOf(order)
      // Without a number there is nothing to pay for, so the function ends with a message before
      // the popup is used.
      if (!number) return toast('订单ID缺失')
      // An unknown amount becomes an empty text, which differs from 0. Only the number 0 counts as
      // free in the next step, so an order without an amount doesn't show 预约成功 by mistake.
      const amount = dueOf(order) ?? ''
      // `pay` shows nothing if the order is free.
      if (amount === 0) toast({ text: '预约成功', icon: 'success' })
      // `pay` is called for a free order too. The time left is worked out at the tap, not when the
      // list was loaded.
      showBalanceToast(await pay(popup, {
        number, reservationType, amount, webviewTitle: '场地支付', timeLeft: secondsUntil(order.payableUntil),
      }))
    }
  },
}

/**
 * The module for cards exists only if its path is configured. Without it, a link with the code of
 * cards falls back to `services` in `findModule`.
 */
export const orderModules: OrderModule[] = [
  services,
  ...(envConfig.CARD_ORDERS_PATH ? [cards] : []),
  venues,
  {
    moduleCode: orderKinds.mall,
    moduleName: '商城订单',
    card: ShopOrderItem,
    statuses: filters({
      待付款: mallOrderStates.unpaid, 待发货: mallOrderStates.paid, 待核销: mallOrderStates.toBeCollected, 待收货: mallOrderStates.sent,
      已完成: mallOrderStates.completed, 已取消: mallOrderStates.cancelled,
    }),
    // 全部 has an empty value, which becomes undefined here, so the call names no state instead of
    // an empty one.
    fetchData: (page, status) => listMallOrders({ ...page, status: status || undefined }),
  },
  {
    moduleCode: orderKinds.washes,
    moduleName: '洗车订单',
    card: WashCarOrderItem,
    statuses: filters({
      待付款: washStates.unpaid, 已支付: washStates.paid, 运行中: washStates.running, 已完成: washStates.finished, 失败: washStates.failed,
      已取消: washStates.cancelled,
    }),
    fetchData: (page, payStatus) => listWashCarOrders({ ...page, payStatus: payStatus || undefined }),
    // `void` drops what the composable returns. It still runs and can report earlier payments, but
    // the tab gets no function to pay these orders.
    usePayment: () => void useWashPayment(forOrderList),
  },
  {
    moduleCode: orderKinds.charges,
    moduleName: '现场消费',
    card: ChargeOrderItem,
    statuses: filters({ 已完成: payStates.paid, 已退款: payStates.refunded, 已取消: payStates.failed }),
    fetchData: (page, payStatus) => listMyChargeOrders({ ...page, payStatus }),
    // As with washes, this sets up the reports on earlier payments and offers no payment in the
    // tab.
    usePayment: () => void useChargePayment(forOrderList),
  },
  {
    moduleCode: orderKinds.laundry,
    moduleName: '洗衣订单',
    card: LaundryOrderItem,
    statuses: filters({ 待取件: 'pending_pickup', 洗护中: 'washing', 已送回: 'returned', 已完成: 'completed', 已取消: 'cancelled' }),
    fetchData: (page, orderStatus) => listLaundryOrders({ ...page, orderStatus: orderStatus || undefined }),
  },
  {
    moduleCode: orderKinds.meals,
    moduleName: '餐饮订单',
    card: CateringOrderItem,
    statuses: filters({
      待支付: cateringStates.unpaid, 已支付: cateringStates.paid, 备餐中: cateringStates.preparing, 待自提: cateringStates.ready,
      待分配: cateringStates.withoutCourier, 待取餐: cateringStates.waitingForCourier, 配送中: cateringStates.onTheWay,
      已完成: cateringStates.completed, 已取消: cateringStates.cancelled,
    }),
    fetchData: (page, payStatus) => listCateringOrders({ userId: store.userInfo.userId, ...page, payStatus }),
  },
]

/**
 * Each value must equal the `value` of a filter in `services`, or the shortcut opens 全部.
 */
const shortcuts: Record<string, string> = {
  [orderShortcuts.unpaid]: visitStates.unpaid, [orderShortcuts.booked]: beforeVisit, [orderShortcuts.refunding]: visitStates.refunding,
}

/**
 * Compares texts, because a code from a link is a text while `moduleCode` is a number: "3" finds
 * the module with 3. A missing or unknown code gives `services`.
 */
export const findModule = (code?: number | string): OrderModule =>
  orderModules.find(({ moduleCode }) => String(moduleCode) === String(code)) ?? services

/**
 * Shortcuts apply to services only; other modules start with 全部. For `types=2` the value is
 * `beforeVisit`, which stands at position 2 after 全部 and 待支付.
 */
export function findStart({ moduleCode, types }: { moduleCode?: string, types?: string }) {
  const module = findModule(moduleCode)
  const status = module === services ? services.statuses.findIndex(({ value }) => value === shortcuts[types ?? '']) : 0
  // `findIndex` gives -1 for an unknown shortcut, which becomes 0, the position of 全部.
  return { module, status: Math.max(0, status) }
}
