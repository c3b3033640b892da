/** Pays the older account of property fees on the provider's page. */
import { getPayRecord, startPropertyPayment } from './api/propertyPay'
import { definePayment } from '@/services/payment/definePayment'
import { readPayStatus } from '@/services/payment/answers'

export async function queryPropertyPayment({ outTradeNo }: { outTradeNo: string }) {
  const record = await getPayRecord(outTradeNo, { quiet: true })
  return record && readPayStatus(record.payStatus)
}

const usePayment = definePayment('property-pay', {
  queryOrder: queryPropertyPayment,
  successPage: () => '/pagesOrder/ropertyPayment/result',
})

/** The service makes a new record of the same bills for each try, so a payment goes by the name of its house. */
export function usePropertyPayment(houseName: string, orderId?: string) {
  const payment = usePayment({ subject: houseName, orderId })
  return {
    mayOrder: () => payment.mayOrder(houseName),
    pay: (orderId: string, amount: string, channelCode: string) => payment.pay(undefined, {
      subject: houseName,
      amount: Number(amount),
      chosenChannelCode: channelCode,
      orderId,
      webviewTitle: '支付',
      createOrder: ({ payChannelCode }) => startPropertyPayment({ orderId, channelCode: payChannelCode }),
    }),
  }
}
