import { canSimulate, defineService } from './service'

/** WeChat, as the mini-program that holds the app can ask it. Failures carry an `errMsg`. */
export interface WeixinPay {
  /** A code by which the server knows who pays. */
  login: () => Promise<{ code?: string }>
  /** Settles when the user has paid; a cancel is told by "cancel" in the failure's text. */
  requestPayment: (params: { timeStamp: string, nonceStr: string, package: string, signType: string, paySign: string }) => Promise<void>
}

/** The mini-program around the app has yet to pass its questions on. */
export const canPayInWeixin = canSimulate

const missing: WeixinPay = {
  login: () => Promise.reject({}),
  requestPayment: () => Promise.reject({ errMsg: '当前环境不支持微信支付' }),
}

export const weixinPay = defineService<WeixinPay>(() => canSimulate ? import('./simulated/weixinPay') : missing)
