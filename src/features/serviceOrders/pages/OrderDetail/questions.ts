import type { DictItem } from '@/api/dictionary'
import { dictUtil } from '@/api/dictUtil'
import { getServicePackageOrder } from '@/features/serviceOrders/api/cardOrder'
import { getUserOrder } from '@/features/serviceOrders/api/serviceOrder'
import { cardOrders } from '@/features/serviceOrders/cardOrders'
import { isBooked, readCardOrder } from '@/features/serviceOrders/orderPayment'
import { serviceOrders } from '@/features/serviceOrders/serviceOrders'

interface OrderStates { appointmentStatus?: string, payStatus?: string }

/** What people are asked about an order of one kind. */
export interface OrderQuestions {
  /** Tells how the visit stands now. */
  ask: (id: string) => Promise<OrderStates | undefined>
  isPaid: (order: OrderStates) => boolean
  /** Whatever its record still says. */
  isKnownPaid: (id: string) => boolean
  /** Somebody may have paid it from here just now. */
  mayBePaid: (id: string) => boolean
  cancel: (reason: { id: string, cancelReason: string, otherReason: string }) => Promise<unknown>
  cancelReasons: () => Promise<DictItem[]>
  /** The reason that wants words. */
  otherCancelReason: string
  reviewTags: () => Promise<DictItem[]>
  reviewNeedsText: boolean
  differenceReasons: () => Promise<DictItem[]>
  /** So many characters the amount of a price difference may have at most. */
  differenceLength?: number
  /** Chosen until somebody chooses another one. */
  usualDifference?: DictItem
}

export const serviceQuestions: OrderQuestions = {
  ask: getUserOrder,
  isPaid: isBooked,
  isKnownPaid: serviceOrders.isKnownPaid,
  mayBePaid: serviceOrders.mayBePaid,
  cancel: serviceOrders.cancel,
  cancelReasons: dictUtil.serviceOrderCancel,
  otherCancelReason: '4',
  reviewTags: dictUtil.commentTag,
  reviewNeedsText: false,
  differenceReasons: dictUtil.priceDifference,
  differenceLength: 4,
}

/** Entries that no dictionary of the service holds. */
const toItems = (labels: Record<string, string>) => Object.entries(labels).map(([dictValue, dictLabel], dictSort): DictItem =>
  ({ dictValue, dictLabel, dictType: '', dictSort, listClass: '' }))
const cardTags = toItems({ 1: '服务态度好', 2: '打扫干净' })
const cardDifferences = toItems({ 0: '服务超时', 1: '临时加项', 2: '增加服务面积', 3: '增加配件', 4: '其他' })

export const cardQuestions: OrderQuestions = {
  ask: getServicePackageOrder,
  isPaid: order => readCardOrder(order).status === 'paid',
  isKnownPaid: cardOrders.isKnownPaid,
  mayBePaid: cardOrders.mayBePaid,
  cancel: cardOrders.cancel,
  cancelReasons: dictUtil.cardOrderCancel,
  otherCancelReason: '5',
  reviewTags: async () => cardTags,
  reviewNeedsText: true,
  differenceReasons: async () => cardDifferences,
  usualDifference: cardDifferences[0],
}
