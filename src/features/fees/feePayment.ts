/** Pays property fees. A payment goes by its house and its bills: the same ones aren't paid twice, in whatever order they were chosen. */
import {
  billOf, createPfpPaymentOrder, getPfpPaymentRecords, getPfpPaymentStatus, listUnpaidBills, type FeeSelection,
  type PropertyFeeOrderRequest,
} from './api/propertyFee'
import { definePayment, sayPaid, type Interest } from '@/services/payment/definePayment'
import { ALLINPAY_METHODS } from '@/services/payment/paymentChannels'
import { closed, firstText, readProviderState } from '@/services/payment/answers'
import { readPayment, type CreateAnswer } from '@/services/payment/createAnswer'
import type { SettledPayment } from '@/services/payment/results'

const selectionOf = ({ extra }: { extra?: object }) => extra as FeeSelection

/** The service lists what has been paid. */
async function listPayments(payment: { extra?: object }) {
  const { houseId, billIds } = selectionOf(payment)
  const { rows } = await getPfpPaymentRecords({ houseId, pageNum: 1, pageSize: 20 }, { quiet: true })
  return rows.filter(record => billIds.includes(billOf(record))).map(({ tradeNo = '' }) => ({ number: tradeNo, isPaid: true }))
}

export async function queryFees({ outTradeNo, extra }: SettledPayment) {
  const answer = await getPfpPaymentStatus({ houseId: selectionOf({ extra }).houseId, outTradeNo }, { quiet: true })
  const state = readProviderState(answer)
  // Its record may have another number than its payment.
  return state?.status === 'paid' ? { ...state, number: answer.data?.outTradeNo } : state
}

const usePayment = definePayment('fees', {
  queryOrder: queryFees,
  listOrders: listPayments,
  /** Whoever has paid them, and be it only some: what is left the page shows. */
  async querySubject(payment) {
    const { houseId, billIds } = selectionOf(payment)
    const unpaid = (await listUnpaidBills(houseId, { quiet: true })).map(({ id }) => id)
    return billIds.some(id => !unpaid.includes(id)) ? closed('账单已缴清') : undefined
  },
  successPage: payment => `/pagesSub/pfp/history?houseId=${selectionOf(payment).houseId}&tradeNo=${payment.outTradeNo}`,
  onPaid: sayPaid,
})

/** The service is asked for the payment by the number that its parameters name, if they name one. */
function askByParams(answer: CreateAnswer): CreateAnswer {
  const { params, number } = readPayment(answer)
  return { ...answer, number: firstText(params?.outTradeNo, params?.reqsn, number) }
}

/** For a house, or for all of them. Who has paid meanwhile is led to the payment. */
export function useFeePayment(houseId = '', interest?: Pick<Interest, 'tellsEarlier'>) {
  // Other bills of the same house may be among those of a payment that is still open.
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
      createOrder: async ({ payChannelCode, code }) => askByParams(await createPfpPaymentOrder({
        ...order, payMethod: payChannelCode.toLowerCase() as PropertyFeeOrderRequest['payMethod'], useBalance: false, code,
      })),
    })
  })
}
