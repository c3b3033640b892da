/** The fields that an answer about paying for an order always has: an address, or the parameters for the payment app. */
export const paymentFields = 'payUrl payInfo timeStamp nonceStr package signType paySign'
/**
 * The same for calls that make the order and pay for it at once. Their answers also have the order's number, and say if there is anything
 * left to pay.
 */
export const orderPaymentFields = `outTradeNo payRoute ${paymentFields}`
