/*
 * Sends the requests about the pay password, each to its own path. A change also needs the old
 * password and a reset the code from a text message, which can be checked on its own as well.
 */
import { requestPayPassword } from '@/api/wallet'

/** Both texts are encrypted by `encrypt`. */
export interface NewPayPassword {
  password: string
  confirmPassword: string
}
export const initializePayPassword = (data: NewPayPassword) => requestPayPassword('initialize', data)
export const changePayPassword = (data: NewPayPassword & { oldPassword: string }) => requestPayPassword('change', data)
export const resetPayPassword = (data: NewPayPassword & { smsCode: string }) => requestPayPassword('reset', data)
export const verifyPayPasswordSmsCode = (smsCode: string) => requestPayPassword('smsCode/verify', { smsCode })
