/** The fields with which the app starts a payment: the address of a web page, or the parameters for a payment app. */
export const paymentFields = 'payUrl payInfo timeStamp nonceStr package signType paySign'
/** The fields of an answer that creates an order and starts its payment. `outTradeNo` is the order's number. */
export const orderPaymentFields = `outTradeNo payRoute ${paymentFields}`
