/*
 * Decrypts and encrypts single fields with the SM2 key pair from the settings.
 */
import { decryptSm2, encryptSm2 } from '../src/utils/crypto/sm2.ts'
import { Refusal } from './http.ts'
import { settings } from './settings.ts'

export function decryptField(value: unknown) {
  try {
    const text = decryptSm2(String(value), settings.SANDBOX_SM2_PRIVATE_KEY)
    // An empty result falls through to the refusal too, just like an exception.
    if (text) return text
  } catch {
    // The line below refuses the call.
  }
  throw new Refusal('参数解密失败')
}

export const encryptField = (text: string) => encryptSm2(text, settings.SANDBOX_SM2_PUBLIC_KEY)
