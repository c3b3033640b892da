/** Pays property fees. A payment goes by its house and its bills: the same ones aren't paid twice, in whatever order they were chosen. */
import {
  createPfpPaymentOrder, getPfpPaymentStatus, type FeeSelection, type PropertyFeeOrder, type PropertyFeeOrderRequest,
} from '@/api/propertyFee'
import type { ApiResult } from '@/api/request'
import { definePayment } from './definePayment'
import { ALLINPAY_METHODS } from './paymentChannels'
import { firstText } from './paymentFlow/answers'
import type { PaymentPopupRef } from './unifiedPayment'

const readHouse = ({ extra }: { extra?: { houseId?: unknown } }) => String(extra?.houseId ?? '')

const payment = definePayment('fees', {
  queryOrder: payment => getPfpPaymentStatus({ houseId: readHouse(payment), outTradeNo: payment.outTradeNo }, { quiet: true }),
  successRedirect: payment => `/pagesSub/pfp/history?houseId=${readHouse(payment)}&tradeNo=${payment.outTradeNo}`,
})

/** Settles what was left open for a house, or for all of them. Who has paid meanwhile is led to the payment. */
export const recoverFeePayments = (houseId?: string) => payment.recover({ subject: houseId })

/** The cashier reads its parameters from a text. */
function withPaymentText(answer: ApiResult<PropertyFeeOrder | undefined>): ApiResult {
  const { paymentUrl } = answer.data ?? {}
  return paymentUrl && typeof paymentUrl === 'object'
    ? { ...answer, data: { ...answer.data, paymentUrl: JSON.stringify(paymentUrl) } }
    : answer
}

export function payFees(popup: PaymentPopupRef, selection: FeeSelection, amount: number, userCouponId?: string) {
  const order = { ...selection, userCouponId }
  const extra = { houseId: selection.houseId }
  return payment.pay(popup, {
    subject: `${selection.houseId}:${[...selection.billIds].sort().join('-')}`,
    scene: 'pfp',
    amount,
    skipChannelSelect: true,
    async onZeroAmount() {
      const { data } = await createPfpPaymentOrder({ ...order, payMethod: 'wechat', useBalance: true })
      const outTradeNo = firstText(data?.outTradeNo, data?.tradeNo)
      await payment.showPaid({ outTradeNo, extra })
    },
    payOnline: {
      paymentMethods: ALLINPAY_METHODS,
      resultActions: { retryAction: '/pagesSub/pfp/index' },
      extra,
      createOrder: async ({ payChannelCode, code }) => withPaymentText(await createPfpPaymentOrder({
        ...order, payMethod: payChannelCode.toLowerCase() as PropertyFeeOrderRequest['payMethod'], useBalance: false, code,
      })),
    },
  })
}
