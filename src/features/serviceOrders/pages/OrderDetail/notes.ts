/*
 * Chooses the note that explains the state of a service order or a card order to the user.
 */
import { visitStates, type ServiceOrder } from '@/api/serviceOrder'
import { cardPayStates } from '@/features/serviceOrders/api/cardOrder'
import { isPaidByCard } from '@/services/payment/payChannelLabel'

const cancelled = '您的交易已取消'
const workerWillCall = '平台会尽快为您分配服务人员，请耐心等待服务人员与您电话联系'
const refunding = '退款申请处理中，预计1-3个工作日原路退回，请耐心等待'

export const serviceNotes: Record<string, string> = {
  [visitStates.cancelled]: cancelled,
  [visitStates.paid]: workerWillCall,
  [visitStates.accepted]: workerWillCall,
  [visitStates.inService]: '服务人员已上门，正在为您服务',
  [visitStates.waiting]: workerWillCall,
  [visitStates.refunding]: refunding,
  [visitStates.refunded]: '退款已完成',
}

/**
 * The result is undefined for a state without a note, such as an unpaid visit.
 */
export const serviceNoteOf = (order: ServiceOrder) => {
  const { appointmentStatus = '' } = order
  // A visit paid with a prepaid card gets a shorter text, without the promise that money returns
  // within 1-3 working days.
  return appointmentStatus === visitStates.refunding && isPaidByCard(order) ? '退款申请处理中，请耐心等待' : serviceNotes[appointmentStatus]
}

/**
 * Paid and unpaid orders and failed refunds have no entry, so a lookup gives undefined.
 */
export const cardNotes: Record<string, string> = {
  // Some servers write "0" for a cancelled order.
  0: cancelled,
  [cardPayStates.cancelled]: cancelled,
  [cardPayStates.refunded]: '退款已完成',
  [cardPayStates.refunding]: refunding,
}
