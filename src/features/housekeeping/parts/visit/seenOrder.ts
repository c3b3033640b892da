import type { Ref } from 'vue'
import { isServiceOrderOver } from '@/api/serviceOrder'
import { useDecision, type DecisiveFields } from '@/composables/useDecision'
import { getWorkOrder, type WorkOrder } from '@/features/housekeeping/api/workOrder'

export interface ListedOrder extends WorkOrder {
  /** The worker must answer before this time, in ms since 1970. Undefined means that there is no limit. */
  takeBefore?: number
}

const decisiveFields: DecisiveFields<ListedOrder> = {
  title: true, chargesKey: true, address: true, addressLatitude: true, addressLongitude: true, appointmentTime: true, contactPerson: true,
  contactPhone: true, remark: true,
  id: false, workOrderId: false, dispatchId: false, countdown: false, takeBefore: false, url: false, workOrderRemark: false,
  customerServiceLink: false, enterpriseId: false, receiveStatus: false, rejectReason: false, appointmentStatus: isServiceOrderOver,
  checkLogList: false, priceAdjustmentsList: false, ratingStars: false, commentContent: false, commentTime: false, commentTags: false,
  commentShow: false,
}

/** `ownEntries` returns the worker's own changes, so that they aren't reported as the customer's. */
export const useSeenOrder = (order: Ref<ListedOrder | undefined>, ownEntries?: () => Partial<ListedOrder>[]) => useDecision(order, {
  decisiveFields,
  ownEntries,
  reload: async ({ dispatchId, takeBefore }) => ({ ...await getWorkOrder(dispatchId), takeBefore }),
  describeChange: order => isServiceOrderOver(order) ? '客户已取消订单，无需上门' : '客户刚修改了订单，请核对后再操作',
})
