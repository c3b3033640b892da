import { sm2 } from 'sm-crypto-v2'

const c1c3c2 = 1

export const encryptSm2 = (text: string, publicKey: string) => sm2.doEncrypt(text, publicKey, c1c3c2)

/** Returns an empty text if the check value doesn't match. Throws if the text isn't SM2 at all. */
export function decryptSm2(text: string, privateKey: string): string {
  const decrypt = (hex: string) => sm2.doDecrypt(hex, privateKey, c1c3c2, { output: 'string' })
  if (!text.startsWith('04')) return decrypt(text)
  // Some servers put "04" in front, but a text without this prefix can begin with "04" as well, so the app tries both.
  try {
    return decrypt(text.slice(2)) || decrypt(text)
  } catch {
    return decrypt(text)
  }
}
