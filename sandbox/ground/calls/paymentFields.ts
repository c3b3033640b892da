export const paymentFields = 'payUrl payInfo timeStamp nonceStr package signType paySign'
/** `outTradeNo` is the order's number. */
export const orderPaymentFields = `outTradeNo payRoute ${paymentFields}`
