/** Pays property fees. A payment goes by its house and its bills: the same ones aren't paid twice, in whatever order they were chosen. */
import {
  createPfpPaymentOrder, getPfpPaymentStatus, type FeeSelection, type PropertyFeeOrder, type PropertyFeeOrderRequest,
} from '@/api/propertyFee'
import type { ApiResult } from '@/api/request'
import { storageKeys } from '@/platform/storage'
import { ALLINPAY_METHODS } from './paymentChannels'
import { recoverPendingPayment, redirectPaymentSuccess, type AskedPayment, type SettledPayment } from './paymentFlow'
import { firstText } from './paymentFlow/answers'
import { unifiedPay, type PaymentPopupRef } from './unifiedPayment'

const keyOfHouse = (houseId = '') => `allinpay-cashier:pfp:${houseId && `${houseId}:`}`
const keyOf = ({ houseId, billIds }: FeeSelection) => keyOfHouse(houseId) + [...billIds].sort().join('-')

const readHouse = (payment: object) => String((payment as { extra?: { houseId?: string } }).extra?.houseId ?? '')

const onTheWay = {
  queryOrder: (payment: AskedPayment) =>
    getPfpPaymentStatus({ houseId: readHouse(payment), outTradeNo: payment.outTradeNo }, { quiet: true }),
  successRedirect: ({ outTradeNo, extra }: SettledPayment) =>
    `/pagesSub/pfp/history?houseId=${readHouse({ extra })}&tradeNo=${outTradeNo}`,
}

/** Settles what was left open for a house, or for all of them. Who has paid meanwhile is led to the payment. */
export const recoverFeePayments = (houseId?: string) => Promise.all(storageKeys()
  .filter(key => key.startsWith(keyOfHouse(houseId)))
  .map(pendingKey => recoverPendingPayment({ ...onTheWay, pendingKey })))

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
  return unifiedPay(popup, {
    scene: 'pfp',
    amount,
    skipChannelSelect: true,
    async onZeroAmount() {
      const { data } = await createPfpPaymentOrder({ ...order, payMethod: 'wechat', useBalance: true })
      const outTradeNo = firstText(data?.outTradeNo, data?.tradeNo)
      await redirectPaymentSuccess(onTheWay.successRedirect, { outTradeNo, extra } as SettledPayment)
    },
    payOnline: {
      ...onTheWay,
      pendingKey: keyOf(selection),
      paymentMethods: ALLINPAY_METHODS,
      resultActions: { retryAction: '/pagesSub/pfp/index' },
      extra,
      createOrder: async ({ payChannelCode, code }) => withPaymentText(await createPfpPaymentOrder({
        ...order, payMethod: payChannelCode.toLowerCase() as PropertyFeeOrderRequest['payMethod'], useBalance: false, code,
      })),
    },
  })
}
