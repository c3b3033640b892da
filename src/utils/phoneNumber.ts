import { digitsIn } from './typedNumbers.ts'

/** A mainland mobile number. */
export const mobilePattern = /^1[3-9]\d{9}$/
export const isMobilePhone = (text: string) => mobilePattern.test(text)
/** Reads a mobile number from a text such as "+86 138-0000-0001". */
export const typedPhone = (text: string) => digitsIn(text).replace(/^(00)?86(?=1)/, '')

/** Replaces the four middle digits of a phone number in a text by stars. */
export const maskPhone = (text?: string) => (text ?? '').replace(/(\d{3})\d{4}(\d{4})/, '$1****$2')
