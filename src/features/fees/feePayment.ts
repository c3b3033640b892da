/** Before each payment, the app looks for earlier payments, so that nobody pays a bill twice. */
import {
  billIdOf, createPfpPaymentOrder, getPfpPaymentRecords, getPfpPaymentStatus, listUnpaidBills, type FeeSelection,
  type PropertyFeeOrderRequest,
} from './api/propertyFee'
import { definePayment, showPaidToast, type PaymentPageOptions } from '@/services/payment/definePayment'
import { ALLINPAY_METHODS } from '@/services/payment/paymentChannels'
import { closed, firstText, readProviderState } from '@/services/payment/answers'
import { readPayment, type CreateAnswer } from '@/services/payment/createAnswer'
import type { PaymentOrder } from '@/services/payment/results'

/**
 * The cast checks nothing. It relies on `useFeePayment` storing the selection in `extra`.
 */
const selectionOf = ({ extra }: { extra?: object }) => extra as FeeSelection

/**
 * Finds earlier payments for the same bills. Only the first 20 records of the house are searched,
 * and each match counts as paid, because the records are read without any state.
 */
async function listPayments(payment: { extra?: object }) {
  const { houseId, billIds } = selectionOf(payment)
  const { rows } = await getPfpPaymentRecords({ houseId, pageNum: 1, pageSize: 20 }, { quiet: true })
  return rows.filter(record => billIds.includes(billIdOf(record))).map(({ tradeNo = '' }) => ({ number: tradeNo, isPaid: true }))
}

export async function queryFeePayment({ number, extra }: PaymentOrder) {
  const answer = await getPfpPaymentStatus({ houseId: selectionOf({ extra }).houseId, outTradeNo: number }, { quiet: true })
  const state = readProviderState(answer)
  // A paid order takes over the number from the server's answer. Other states pass through
  // unchanged.
  return state?.status === 'paid' ? { ...state, number: answer.data?.outTradeNo } : state
}

const usePayment = definePayment('fees', {
  queryOrder: queryFeePayment,
  listOrders: listPayments,
  /** Runs after the server has refused a payment. */
  async querySubject(payment) {
    const { houseId, billIds } = selectionOf(payment)
    const unpaid = (await listUnpaidBills(houseId, { quiet: true })).map(({ id }) => id)
    // One bill that is no longer unpaid is enough to close the payment: with bills a and b chosen
    // and only b still unpaid, the result is closed. If all are still unpaid, the result is
    // undefined.
    return billIds.some(id => !unpaid.includes(id)) ? closed('账单已缴清') : undefined
  },
  successPage: payment => `/pagesSub/pfp/history?houseId=${selectionOf(payment).houseId}&tradeNo=${payment.number}`,
  toastSuccess: showPaidToast,
})

/** If the payment's parameters contain a number, the server knows the payment by this number. */
function withNumberOfParams(answer: CreateAnswer): CreateAnswer {
  const { params, number } = readPayment(answer)
  // The order matters: `outTradeNo` goes before `reqsn`, and the answer's own number is the last
  // resort.
  return { ...answer, number: firstText(params?.outTradeNo, params?.reqsn, number) }
}

/** Without `houseId`, the page reports earlier payments for all houses. */
export function useFeePayment(houseId = '', pageOptions?: Pick<PaymentPageOptions, 'reportsEarlier'>) {
  const { pay, resumable } = usePayment({ subject: houseId, ...pageOptions })

  // The selection is sent with the order and also kept in `extra`, where the queries above read
  // the house and bills again. The coupon goes only into the order.
  return resumable((popup, selection: FeeSelection, amount: number, userCouponId?: string) => {
    const order = { ...selection, userCouponId }
    return pay(popup, {
      subject: houseId,
      scene: 'pfp',
      amount,
      skipChannelSelect: true,
      // With nothing to pay, the order is still created so that the server can settle the bills.
      // The type demands a `payMethod`, so a fixed one is sent.
      payNothing: () => createPfpPaymentOrder({ ...order, payMethod: 'wechat', useBalance: true }),
      paymentMethods: ALLINPAY_METHODS,
      retryAction: '/pagesSub/pfp/index',
      extra: { ...selection },
      // The server's methods are in lower case, so a channel code such as 'ALIPAY' is sent as
      // 'alipay'.
      createOrder: async ({ payChannelCode, code }) => withNumberOfParams(await createPfpPaymentOrder({
        ...order, payMethod: payChannelCode.toLowerCase() as PropertyFeeOrderRequest['payMethod'], useBalance: false, code,
      })),
    })
  })
}
