/** SM2 as the service speaks it: hexadecimal, the parts in the order C1, C3, C2. */
import { sm2 } from 'sm-crypto-v2'

const c1c3c2 = 1

export const encryptSm2 = (text: string, publicKey: string) => sm2.doEncrypt(text, publicKey, c1c3c2)

/** Answers the empty text when the check value doesn't match; fails on what is no SM2 text at all. */
export function decryptSm2(text: string, privateKey: string): string {
  const decrypt = (hex: string) => sm2.doDecrypt(hex, privateKey, c1c3c2, { output: 'string' })
  if (!text.startsWith('04')) return decrypt(text)
  // Some write a "04" before the first point, and one point in 256 begins with it by itself.
  try {
    return decrypt(text.slice(2)) || decrypt(text)
  } catch {
    return decrypt(text)
  }
}
