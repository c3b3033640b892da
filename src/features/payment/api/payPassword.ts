import { payPassword } from '@/api/wallet'

/** A new password and its repetition, each encrypted by `encrypt`, as all passwords here. */
export interface NewPayPassword {
  password: string
  confirmPassword: string
}
export const initializePayPassword = (data: NewPayPassword) => payPassword('initialize', data)
export const changePayPassword = (data: NewPayPassword & { oldPassword: string }) => payPassword('change', data)
export const resetPayPassword = (data: NewPayPassword & { smsCode: string }) => payPassword('reset', data)
export const verifyPayPasswordSmsCode = (smsCode: string) => payPassword('smsCode/verify', { smsCode })
