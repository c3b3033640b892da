/*
 * Gives service orders and card orders one common interface, so that code for cancelling,
 * reviewing and extra payments needn't know which kind it handles. Each of the two objects
 * combines the requests, the payment checks and the lists of reasons for its kind. Service orders
 * take all their lists from dictionaries, while card orders have fixed lists for review tags and
 * extra payments.
 */
import type { DictItem } from '@/api/dictionary'
import { dictUtil } from '@/api/dictUtil'
import { visitStates } from '@/api/serviceOrder'
import { cardCancelReasons, cardPayStates, getServicePackageOrder } from '@/features/serviceOrders/api/cardOrder'
import { getUserOrder, visitCancelReasons } from '@/features/serviceOrders/api/serviceOrder'
import { cardOrders } from '@/features/serviceOrders/cardOrders'
import { isBooked, readCardOrder } from '@/features/serviceOrders/orderPayment'
import { serviceOrders } from '@/features/serviceOrders/serviceOrders'

interface OrderStates { appointmentStatus?: string, payStatus?: string, ratingStars?: number }

/**
 * The functions are passed on as plain values, so an implementation must not rely on `this` being
 * the object it came from.
 */
export interface OrderQuestions {
  getOrder: (id: string) => Promise<OrderStates | undefined>
  isPaid: (order: OrderStates) => boolean
  isCancelled: (order: OrderStates) => boolean
  /** Whether this phone knows that the order is paid. The order's record may not show it yet. */
  isKnownPaid: (id: string) => boolean
  /** Whether the user may have paid the order from this phone within the last hour. */
  mayBePaid: (id: string) => boolean
  cancel: (reason: { id: string, cancelReason: string, otherReason: string }) => Promise<unknown>
  cancelReasons: () => Promise<DictItem[]>
  otherCancelReason: string
  reviewTags: () => Promise<DictItem[]>
  reviewNeedsText: boolean
  differenceReasons: () => Promise<DictItem[]>
  differenceLength?: number
  usualDifference?: DictItem
}

export const serviceQuestions: OrderQuestions = {
  getOrder: getUserOrder,
  isPaid: isBooked,
  // The two kinds keep this state in different fields: visits in `appointmentStatus`, cards in
  // `payStatus`.
  isCancelled: ({ appointmentStatus }) => appointmentStatus === visitStates.cancelled,
  isKnownPaid: serviceOrders.isKnownPaid,
  mayBePaid: serviceOrders.mayBePaid,
  cancel: serviceOrders.cancel,
  cancelReasons: dictUtil.serviceOrderCancel,
  otherCancelReason: visitCancelReasons.other,
  reviewTags: dictUtil.commentTag,
  reviewNeedsText: false,
  differenceReasons: dictUtil.priceDifference,
  differenceLength: 4,
}

/**
 * The keys become the values and the position becomes the sort number, so { 1: '服务态度好' } gives
 * `dictValue` "1" and `dictSort` 0. Whole-number keys are listed in ascending order, however they
 * are written.
 */
const toItems = (labels: Record<string, string>) => Object.entries(labels).map(([dictValue, dictLabel], dictSort): DictItem =>
  ({ dictValue, dictLabel, dictType: '', dictSort, listClass: '' }))
const cardTags = toItems({ 1: '服务态度好', 2: '打扫干净' })
/**
 * The first entry is also the usual reason for cards, so a new entry with a lower key would change
 * that choice.
 */
const cardDifferences = toItems({ 0: '服务超时', 1: '临时加项', 2: '增加服务面积', 3: '增加配件', 4: '其他' })

export const cardQuestions: OrderQuestions = {
  getOrder: getServicePackageOrder,
  isPaid: order => readCardOrder(order).status === 'paid',
  isCancelled: ({ payStatus }) => payStatus === cardPayStates.cancelled,
  isKnownPaid: cardOrders.isKnownPaid,
  mayBePaid: cardOrders.mayBePaid,
  cancel: cardOrders.cancel,
  cancelReasons: dictUtil.cardOrderCancel,
  otherCancelReason: cardCancelReasons.other,
  // The function is async only to fit the interface. Each call returns the same array, so callers
  // must not change it.
  reviewTags: async () => cardTags,
  reviewNeedsText: true,
  differenceReasons: async () => cardDifferences,
  usualDifference: cardDifferences[0],
}
