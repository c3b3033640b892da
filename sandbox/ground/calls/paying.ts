/** What is sure of an answer that tells how to pay for an order: an address, or the parameters with which it goes on. */
export const payingOrder = 'payUrl payInfo timeStamp nonceStr package signType paySign'
/** The same for what is ordered by paying: its number comes along, and whether anything is left to pay. */
export const paying = `outTradeNo payRoute ${payingOrder}`
