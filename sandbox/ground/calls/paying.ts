/** The promised fields of an answer that says how to pay for an order: an address, or the parameters for the payment app. */
export const payingOrder = 'payUrl payInfo timeStamp nonceStr package signType paySign'
/** The same for orders that are made by paying. These answers also have the order's number, and say if anything is left to pay. */
export const paying = `outTradeNo payRoute ${payingOrder}`
