/** The server's side of the fields that travel encrypted. */
import { sm2 } from 'sm-crypto-v2'
import { Refusal } from './http.ts'
import { settings } from './settings.ts'

const c1c3c2 = 1

/** Reads a field that the app sent encrypted; refuses what it can't read. */
export function decryptField(value: unknown) {
  const text = /^[0-9a-f]{200,}$/i.test(String(value))
    && sm2.doDecrypt(String(value).replace(/^04(?=.{192})/, ''), settings.SANDBOX_SM2_PRIVATE_KEY, c1c3c2, { output: 'string' })
  if (!text) throw new Refusal('参数解密失败')
  return text
}

export const encryptField = (text: string) => sm2.doEncrypt(text, settings.SANDBOX_SM2_PUBLIC_KEY, c1c3c2)
