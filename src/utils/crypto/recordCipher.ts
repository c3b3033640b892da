/** The cipher of records that the phone keeps, and of table-ordering links. */
import { cbc } from '@noble/ciphers/aes.js'
import { bytesToHex, hexToBytes, utf8ToBytes } from '@noble/hashes/utils.js'
import { cipherKeys } from '@/envConfig'

const cipher = () => cbc(utf8ToBytes(cipherKeys.record.key), utf8ToBytes(cipherKeys.record.iv))

export const encryptRecord = (text: string) => bytesToHex(cipher().encrypt(utf8ToBytes(text)))
export const decryptRecord = (text: string) => new TextDecoder('utf-8', { fatal: true }).decode(cipher().decrypt(hexToBytes(text)))
