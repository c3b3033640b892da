/*
 * Recognises, finds and masks mainland mobile numbers of eleven digits.
 */
import { digitsIn } from './typedNumbers.ts'

export const mobilePattern = /^1[3-9]\d{9}$/
export const isMobilePhone = (text: string) => mobilePattern.test(text)
/**
 * The country prefix goes only if a 1 follows it: 008613812345678 becomes 13812345678.
 */
export const typedPhone = (text: string) => digitsIn(text).replace(/^(00)?86(?=1)/, '')

/** Finds the number in a contact such as "1栋302 王晓梅 +86 138-0000-0001". */
export function findMobilePhone(text: string) {
  // NFKC turns full-width digits into plain ones before the search.
  const found = /(?:^|\D)(?:(?:00)?86)?(1[3-9]\d[\s-]?\d{4}[\s-]?\d{4})(?!\d)/.exec(text.normalize('NFKC'))
  return found ? digitsIn(found[1]) : undefined
}

export const maskPhone = (text?: string) => (text ?? '').replace(/(\d{3})\d{4}(\d{4})/, '$1****$2')
