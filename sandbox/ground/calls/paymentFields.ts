/** What a call answers when the user pays for an order: the address to pay at, or the parameters for the payment app. */
export const paymentFields = 'payUrl payInfo timeStamp nonceStr package signType paySign'
/**
 * What a call answers that creates the order too. `outTradeNo` is the order's number. `payRoute` says whether there is anything left to
 * pay.
 */
export const orderPaymentFields = `outTradeNo payRoute ${paymentFields}`
