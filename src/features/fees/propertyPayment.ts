/** Pays the older account of property fees on the provider's page. */
import { getPayRecord, startPropertyPayment } from './api/propertyPay'
import { definePayment } from '@/services/payment/definePayment'
import { toCardOrderPayState } from '@/services/payment/answers'

const payment = definePayment('property-pay', {
  async queryOrder({ outTradeNo }) {
    const record = await getPayRecord(outTradeNo, { quiet: true })
    return record && toCardOrderPayState(record, outTradeNo)
  },
  successPage: () => '/pagesOrder/ropertyPayment/result',
})

export const recoverPropertyPayment = payment.recover

export const payPropertyRecord = (orderId: string, amount: string, channelCode: string) => payment.pay(undefined, {
  amount: Number(amount),
  chosenChannelCode: channelCode,
  orderId,
  webviewTitle: '支付',
  createOrder: ({ payChannelCode }) => startPropertyPayment({ orderId, channelCode: payChannelCode }),
})
