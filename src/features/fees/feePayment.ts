/** Pays property fees. A payment is identified by its house and its bills, so that nobody pays the same bills twice. */
import {
  billOf, createPfpPaymentOrder, getPfpPaymentRecords, getPfpPaymentStatus, listUnpaidBills, type FeeSelection,
  type PropertyFeeOrderRequest,
} from './api/propertyFee'
import { definePayment, showPaidToast, type Interest } from '@/services/payment/definePayment'
import { ALLINPAY_METHODS } from '@/services/payment/paymentChannels'
import { closed, firstText, readProviderState } from '@/services/payment/answers'
import { readPayment, type CreateAnswer } from '@/services/payment/createAnswer'
import type { SettledPayment } from '@/services/payment/results'

const selectionOf = ({ extra }: { extra?: object }) => extra as FeeSelection

/** Finds payments of the same bills in the house's history. */
async function listPayments(payment: { extra?: object }) {
  const { houseId, billIds } = selectionOf(payment)
  const { rows } = await getPfpPaymentRecords({ houseId, pageNum: 1, pageSize: 20 }, { quiet: true })
  return rows.filter(record => billIds.includes(billOf(record))).map(({ tradeNo = '' }) => ({ number: tradeNo, isPaid: true }))
}

export async function queryFees({ outTradeNo, extra }: SettledPayment) {
  const answer = await getPfpPaymentStatus({ houseId: selectionOf({ extra }).houseId, outTradeNo }, { quiet: true })
  const state = readProviderState(answer)
  // The record of a payment may have a number of its own.
  return state?.status === 'paid' ? { ...state, number: answer.data?.outTradeNo } : state
}

const usePayment = definePayment('fees', {
  queryOrder: queryFees,
  listOrders: listPayments,
  /** Closed once anybody has paid one of the bills. The page then shows the others. */
  async querySubject(payment) {
    const { houseId, billIds } = selectionOf(payment)
    const unpaid = (await listUnpaidBills(houseId, { quiet: true })).map(({ id }) => id)
    return billIds.some(id => !unpaid.includes(id)) ? closed('账单已缴清') : undefined
  },
  successPage: payment => `/pagesSub/pfp/history?houseId=${selectionOf(payment).houseId}&tradeNo=${payment.outTradeNo}`,
  onPaid: showPaidToast,
})

/** If the payment's parameters hold a number, the service knows the payment by that one. */
function withNumberOfParams(answer: CreateAnswer): CreateAnswer {
  const { params, number } = readPayment(answer)
  return { ...answer, number: firstText(params?.outTradeNo, params?.reqsn, number) }
}

/** Without a house it reports payments for any of them. If the bills are paid meanwhile, the page of that payment opens. */
export function useFeePayment(houseId = '', interest?: Pick<Interest, 'tellsEarlier'>) {
  // By house, not by bill: an open payment may hold some of these bills and some others.
  const { pay, goesOn } = usePayment({ subject: houseId, ...interest })

  return goesOn((popup, selection: FeeSelection, amount: number, userCouponId?: string) => {
    const order = { ...selection, userCouponId }
    return pay(popup, {
      subject: houseId,
      scene: 'pfp',
      amount,
      skipChannelSelect: true,
      payNothing: () => createPfpPaymentOrder({ ...order, payMethod: 'wechat', useBalance: true }),
      paymentMethods: ALLINPAY_METHODS,
      retryAction: '/pagesSub/pfp/index',
      extra: { ...selection },
      createOrder: async ({ payChannelCode, code }) => withNumberOfParams(await createPfpPaymentOrder({
        ...order, payMethod: payChannelCode.toLowerCase() as PropertyFeeOrderRequest['payMethod'], useBalance: false, code,
      })),
    })
  })
}
