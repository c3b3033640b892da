/** What a call answers when the user pays for an order: the address to pay at, or the parameters for the payment app. */
export const paymentFields = 'payUrl payInfo timeStamp nonceStr package signType paySign'
/** The same for a call that also creates the order. `outTradeNo` is the order's number, `payRoute` says whether anything is left to pay. */
export const orderPaymentFields = `outTradeNo payRoute ${paymentFields}`
