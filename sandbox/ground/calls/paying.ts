/** What is sure of an answer that begins a payment: its number, and an address or the parameters with which it goes on. */
export const paying = 'outTradeNo payRoute payUrl payInfo timeStamp nonceStr package signType paySign'
