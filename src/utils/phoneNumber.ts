import { digitsIn } from './typedNumbers.ts'

export const mobilePattern = /^1[3-9]\d{9}$/
export const isMobilePhone = (text: string) => mobilePattern.test(text)
export const typedPhone = (text: string) => digitsIn(text).replace(/^(00)?86(?=1)/, '')

export const maskPhone = (text?: string) => (text ?? '').replace(/(\d{3})\d{4}(\d{4})/, '$1****$2')
