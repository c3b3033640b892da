import { askMiniProgram } from './miniProgram'
import { canSimulate, defineService } from './service'

export interface WeixinPay {
  /** The server identifies the WeChat user by this code. */
  login: () => Promise<{ code?: string }>
  /**
   * Returns true if WeChat reports the payment, and false if the user comes back without an answer. If the user cancels, the promise
   * rejects with an `errMsg` that contains "cancel".
   */
  requestPayment: (params: { timeStamp: string, nonceStr: string, package: string, signType: string, paySign: string }) => Promise<boolean>
}

const inMiniProgram: WeixinPay = {
  async login() {
    const { mp_code: code, mp_pay_msg: errMsg } = await askMiniProgram({ action: 'requestCode' })
    if (!code) throw { errMsg }
    return { code }
  },
  async requestPayment(params) {
    const answer = await askMiniProgram({ action: 'requestPayment', payPayload: JSON.stringify(params) })
    if (answer.mp_pay_status === 'cancel') throw { errMsg: 'requestPayment:fail cancel' }
    if (answer.mp_pay_status === 'fail') throw { errMsg: answer.mp_pay_msg }
    return answer.mp_pay_status === 'success'
  },
}

export const weixinPay = defineService<WeixinPay>(async () => {
  if (canSimulate) await import('./simulated/miniProgram')
  return inMiniProgram
})
