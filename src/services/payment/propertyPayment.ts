/** Pays the older account of property fees on the provider's page. */
import { getPayRecord, startPropertyPayment } from '@/api/propertyPay'
import { recoverPendingPayment, type AskedPayment } from './paymentFlow'
import { unifiedPay } from './unifiedPayment'

const onTheWay = {
  pendingKey: 'payment-flow:property-pay',
  queryOrder: ({ outTradeNo }: AskedPayment) => getPayRecord(outTradeNo, { quiet: true }),
  successRedirect: '/pagesOrder/ropertyPayment/result',
}

export const recoverPropertyPayment = () => recoverPendingPayment(onTheWay)

export const payPropertyRecord = (orderId: string, amount: string, channelCode: string) => unifiedPay(undefined, {
  amount: Number(amount),
  chosenChannelCode: channelCode,
  payOnline: {
    ...onTheWay,
    orderId,
    webviewTitle: '支付',
    createOrder: ({ payChannelCode }) => startPropertyPayment({ orderId, channelCode: payChannelCode }),
  },
})
