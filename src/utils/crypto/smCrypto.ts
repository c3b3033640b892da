/*
 * Encrypts and decrypts single fields, and reads personal QR codes, which use AES in CBC mode. The
 * two fail in different ways: a field that can't be decrypted comes back as it was, while a QR
 * code throws an error. The keys come from `cipherKeys`.
 */
import { cbc } from '@noble/ciphers/aes.js'
import { utf8ToBytes } from '@noble/hashes/utils.js'
import { sm4 } from 'sm-crypto-v2'
import { cipherKeys } from '@/envConfig'
import { parseJson } from '@/utils/parseJson'
import { fromBase64 } from './base64'
import { decryptSm2, encryptSm2 } from './sm2'

/**
 * These types are a promise to callers only, since parsing doesn't check the fields.
 */
export interface PersonalQrCode {
  type: string
  phonenumber: string
  startTime: string
  endTime: string
  [field: string]: unknown
}

/**
 * `decrypt` may throw or return an empty text, as `decryptSm2` does if the check value doesn't
 * match. Both give the original value, but only an error leaves a warning.
 */
function decryptField(value: string, name: string, decrypt: (text: string) => string) {
  if (!value) return value
  try {
    return decrypt(value) || value
  } catch (error) {
    console.warn(`${name} 解密失败，返回原值`, (error as Error).message)
    return value
  }
}

function decryptCode(bytes: Uint8Array) {
  const { key, iv } = cipherKeys.personalCode
  try {
    return cbc(utf8ToBytes(key), utf8ToBytes(iv)).decrypt(bytes)
  } catch {
    throw new Error('个人码解密失败')
  }
}

export const smCrypto = {
  doSm2Encrypt: (text: string) => cipherKeys.sm2.pointMark + encryptSm2(text, cipherKeys.sm2.publicKey),

  doSm2Decrypt: (value: string) => decryptField(value, 'SM2', text => decryptSm2(text, cipherKeys.sm2.privateKey)),

  // A block is 16 bytes, or 32 hex digits. A plain phone number such as "0571-86660110" fails this
  // test and so comes back unchanged.
  doDecrypt: (value: string) => decryptField(value, 'SM4', (text) => {
    // For an incomplete block, the library would return zeros instead of an error.
    if (!/^([0-9a-f]{32})+$/i.test(text)) throw new Error('no whole blocks')
    return sm4.decrypt(text, cipherKeys.sm4.key, { mode: 'cbc', iv: cipherKeys.sm4.iv })
  }),

  doAesQrDecrypt(cipherText?: string) {
    if (!cipherText) throw new Error('个人码密文为空')
    const text = new TextDecoder('utf-8', { fatal: true }).decode(decryptCode(fromBase64(cipherText)))
    if (!text) throw new Error('个人码解密失败')
    return text
  },

  parsePersonalQrCode(content?: string): PersonalQrCode {
    const text = String(content ?? '').trim()
    if (!text) throw new Error('个人码内容为空')
    // Without the `plain` setting, a JSON text goes on to the Base64 decoder, which throws at the
    // "{".
    if (text.startsWith('{') && cipherKeys.personalCode.plain) return parseJson(text)
    const plain = smCrypto.doAesQrDecrypt(text).trim()
    // Padding can fit by chance even if the key is wrong, so the beginning is checked as well.
    if (!plain.startsWith('{')) throw new Error('个人码解密失败')
    return parseJson(plain)
  },
}

export const sm2Encrypt = smCrypto.doSm2Encrypt
