/** The user pays on the payment provider's page. */
import { getPayRecord, startPropertyPayment } from './api/propertyPay'
import { definePayment } from '@/services/payment/definePayment'
import { closed, readPayStatus } from '@/services/payment/answers'

export async function queryPropertyPayment({ number }: { number: string }) {
  const record = await getPayRecord(number, { quiet: true })
  const state = record && readPayStatus(record.payStatus)
  // After a failed payment, the record can't be paid again.
  return state?.status === 'failed' ? closed('这笔缴费已失效，请重新选择账单') : state
}

const usePayment = definePayment('property-pay', {
  queryOrder: queryPropertyPayment,
  successPage: () => '/pagesOrder/ropertyPayment/result',
})

/** Each try creates a new payment record, so the app finds earlier tries by the name of the house. */
export function usePropertyPayment(houseName: string, number?: string) {
  const payment = usePayment({ subject: houseName, number })
  const pay = payment.resumable((popup, number: string, amount: string, channelCode: string) => payment.pay(popup, {
    subject: houseName,
    amount: Number(amount),
    chosenChannelCode: channelCode,
    number,
    webviewTitle: '支付',
    createOrder: ({ payChannelCode }) => startPropertyPayment({ orderId: number, channelCode: payChannelCode }),
  }))
  return {
    settleEarlierPayments: () => payment.settleEarlierPayments(houseName),
    pay: (...order: [number: string, amount: string, channelCode: string]) => pay(undefined, ...order),
  }
}
