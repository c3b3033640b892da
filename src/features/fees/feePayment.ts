/** Pays property fees. A payment goes by its house and its bills: the same ones aren't paid twice, in whatever order they were chosen. */
import {
  createPfpPaymentOrder, getPfpBillList, getPfpPaymentRecords, getPfpPaymentStatus, type FeeSelection,
  type PropertyFeeOrderRequest,
} from './api/propertyFee'
import type { ApiResult } from '@/api/request'
import { definePayment, markBalancePayRoute, sayPaid, type Interest } from '@/services/payment/definePayment'
import { ALLINPAY_METHODS } from '@/services/payment/paymentChannels'
import { closedState, firstText, payState, type PaymentAnswer } from '@/services/payment/answers'
import { readPayment } from '@/services/payment/createAnswer'
import type { PaymentPopupRef } from '@/services/payment/types'
import { asRecord } from '@/utils/shapes'

const selectionOf = ({ extra }: { extra?: object }) => extra as FeeSelection

/** The service lists what has been paid. */
async function listPayments(payment: { extra?: object }) {
  const { houseId, billIds } = selectionOf(payment)
  const { rows } = await getPfpPaymentRecords({ houseId, pageNum: 1, pageSize: 20 }, { quiet: true })
  return rows.filter(({ billId, houseBillId, detailBillId }) => billIds.includes(firstText(billId, houseBillId, detailBillId)))
    .map(({ tradeNo = '' }) => ({ number: tradeNo, isPaid: true }))
}

/** "1" is open, whatever the `status` beside it says. Once it is paid, its record may have another number than its payment. */
export const toFeePayState = (
  { data }: ApiResult<{ payStatus?: unknown, outTradeNo?: string } | undefined>, number: string,
): PaymentAnswer =>
  String(data?.payStatus) === '1' ? payState('pending', number) : { ...data, recordNumber: data?.outTradeNo }

const usePayment = definePayment('fees', {
  async queryOrder(payment) {
    const { outTradeNo } = payment
    return toFeePayState(await getPfpPaymentStatus({ houseId: selectionOf(payment).houseId, outTradeNo }, { quiet: true }), outTradeNo)
  },
  listOrders: listPayments,
  /** Only some of the bills may be paid: the page shows what is left. */
  async querySubject(payment) {
    const { houseId, billIds } = selectionOf(payment)
    const bills = await getPfpBillList({ houseId, pageSize: 1000 }, { quiet: true })
    const left = bills.filter(({ id, payStatus }) => billIds.includes(id) && Number(payStatus) === 0)
    if (!left.length) return payState('success', (await listPayments(payment))[0]?.number)
    return left.length < billIds.length ? closedState('') : undefined
  },
  successPage: payment => `/pagesSub/pfp/history?houseId=${selectionOf(payment).houseId}&tradeNo=${payment.outTradeNo}`,
  onPaid: sayPaid,
})

/** The service is asked for the payment by the number that its parameters name, if they name one. */
function askByParams(answer: ApiResult) {
  const { params, number } = readPayment(answer)
  const outTradeNo = firstText(params?.outTradeNo, params?.reqsn, number)
  return outTradeNo ? { ...answer, data: { ...asRecord<object>(answer.data), outTradeNo } } : answer
}

/** For a house, or for all of them. Who has paid meanwhile is led to the payment. */
export function useFeePayment(houseId = '', interest?: Pick<Interest, 'tellsEarlier'>) {
  // Other bills of the same house may be among those of a payment that is still open.
  const { pay } = usePayment({ subject: houseId, ...interest })

  return function payFees(popup: PaymentPopupRef, selection: FeeSelection, amount: number, userCouponId?: string) {
    const order = { ...selection, userCouponId }
    return pay(popup, {
      subject: houseId,
      scene: 'pfp',
      amount,
      skipChannelSelect: true,
      payNothing: async () => markBalancePayRoute(await createPfpPaymentOrder({ ...order, payMethod: 'wechat', useBalance: true })),
      paymentMethods: ALLINPAY_METHODS,
      retryAction: '/pagesSub/pfp/index',
      extra: { ...selection },
      createOrder: async ({ payChannelCode, code }) => askByParams(await createPfpPaymentOrder({
        ...order, payMethod: payChannelCode.toLowerCase() as PropertyFeeOrderRequest['payMethod'], useBalance: false, code,
      })),
    })
  }
}
