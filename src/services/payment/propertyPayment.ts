/** Pays the older account of property fees on the provider's page. */
import { getPayRecord, startPropertyPayment } from '@/api/propertyPay'
import { definePayment } from './definePayment'

const payment = definePayment('property-pay', {
  // Asks by the payment's `outTradeNo`, not by the `orderId` given to `payPropertyRecord`.
  queryOrder: ({ outTradeNo }) => getPayRecord(outTradeNo, { quiet: true }),
  successRedirect: '/pagesOrder/ropertyPayment/result',
})

export const recoverPropertyPayment = payment.recover

/**
 * The amount is a number for the payment, but the retry address repeats the given text: "12.50" is
 * paid as 12.5 and returns as `prices=12.50`.
 */
export const payPropertyRecord = (orderId: string, amount: string, channelCode: string) => payment.pay(undefined, {
  amount: Number(amount),
  chosenChannelCode: channelCode,
  payOnline: {
    orderId,
    webviewTitle: '支付',
    resultActions: {
      retryAction: `/pagesOrder/ropertyPayment/makePricePay?orderId=${encodeURIComponent(orderId)}&prices=${encodeURIComponent(amount)}`,
    },
    // The record comes from the outer call; the request supplies just the channel.
    createOrder: ({ payChannelCode }) => startPropertyPayment({ orderId, channelCode: payChannelCode }),
  },
})
