/** The QR codes on restaurant tables use this cipher too. */
import { cbc } from '@noble/ciphers/aes.js'
import { bytesToHex, hexToBytes, utf8ToBytes } from '@noble/hashes/utils.js'
import { cipherKeys } from '@/envConfig'

export function encryptRecord(text: string, { key, iv } = cipherKeys.record) {
  // AES needs an iv of 16 bytes and a key of 16, 24 or 32, counted after the conversion to UTF-8.
  return bytesToHex(cbc(utf8ToBytes(key), utf8ToBytes(iv)).encrypt(utf8ToBytes(text)))
}

export function decryptRecord(text: string, { key, iv } = cipherKeys.record) {
  // With `fatal`, bytes that aren't UTF-8 throw instead of becoming replacement characters.
  return new TextDecoder('utf-8', { fatal: true }).decode(cbc(utf8ToBytes(key), utf8ToBytes(iv)).decrypt(hexToBytes(text)))
}
