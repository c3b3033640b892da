const cancelled = '您的交易已取消'
const workerWillCall = '平台会尽快为您分配服务人员，请耐心等待服务人员与您电话联系'
const refunding = '退款申请处理中，预计1-3个工作日原路退回，请耐心等待'

/** The keys are values of `appointmentStatus`. */
export const serviceNotes: Record<string, string> = {
  0: cancelled, 2: workerWillCall, 3: workerWillCall, 4: '服务人员已上门，正在为您服务', 6: workerWillCall, 9: refunding,
  10: '退款已完成，款项已原路退回',
}

/** The keys are values of `payStatus`. */
export const cardNotes: Record<string, string> = { 0: cancelled, 2: cancelled, 4: '退款已完成', 5: refunding }
