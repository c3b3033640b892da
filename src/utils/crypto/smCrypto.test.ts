/*
 * Checks the field ciphers and the personal QR codes. Decryption runs on stored samples, while
 * encryption is checked by decrypting its result with the sandbox's own function.
 */
import { expect, test, vi } from 'vitest'
import { decryptField } from '~/sandbox/ciphers'
import vectors from './cipherVectors.json'
import { sm2Encrypt, smCrypto } from './smCrypto'

const { text, sm2, sm2WithPointThatBeginsWith04, sm4, personalCodes, notAPersonalCode } = vectors

test('the app decrypts fields from another implementation, with and without "04" at the beginning', () => {
  // A text whose own point begins with "04" has to work too, so `decryptSm2` can't simply cut off
  // these two digits.
  for (const cipher of [sm2, `04${sm2}`, sm2WithPointThatBeginsWith04, `04${sm2WithPointThatBeginsWith04}`]) {
    expect(smCrypto.doSm2Decrypt(cipher)).toBe(text)
  }
  expect(smCrypto.doDecrypt(sm4)).toBe(text)
})

test('a field that isn\'t encrypted stays as it is, with a warning unless it is empty', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  // The methods are called here without their object, which works because they don't use `this`.
  for (const decrypt of [smCrypto.doSm2Decrypt, smCrypto.doDecrypt]) {
    expect(decrypt('')).toBe('')
    expect(warn).not.toHaveBeenCalled()
    expect(decrypt('0571-86660110')).toBe('0571-86660110')
    expect(warn).toHaveBeenCalledOnce()
    // The count starts again, or the check for the empty text would fail for the second cipher.
    warn.mockClear()
  }
})

test('the server can decrypt the fields that the app encrypts, and the same text looks different each time', () => {
  const [once, again] = [sm2Encrypt(text), sm2Encrypt(text)]
  // SM2 uses a new random number for each encryption.
  expect(once).not.toBe(again)
  expect([once, again].map(decryptField)).toEqual([text, text])
})

test('the app reads encrypted and plain personal QR codes, and refuses other texts', () => {
  // Writes Base64 as URLs carry it, which `fromBase64` has to undo.
  const inUrl = (code: string) => code.replaceAll('+', '-').replaceAll('/', '_').replace(/=+$/, '')
  for (const code of [...personalCodes, ...personalCodes.map(inUrl), '  {"phonenumber":"13800000001"} ']) {
    expect(smCrypto.parsePersonalQrCode(code).phonenumber).toBe('13800000001')
  }
  // Cutting 24 letters off a code takes away at least its last block of 16 bytes, and the padding
  // with it.
  const messages = [
    [' ', '个人码内容为空'],
    [notAPersonalCode, '个人码解密失败'],
    [personalCodes[0].slice(0, -24), '个人码解密失败'],
    ['{"phonenumber":', /JSON/],
  ] as const
  for (const [code, message] of messages) expect(() => smCrypto.parsePersonalQrCode(code)).toThrow(message)
  expect(() => smCrypto.doAesQrDecrypt('')).toThrow('个人码密文为空')
})
