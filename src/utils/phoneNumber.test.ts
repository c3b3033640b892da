import { expect, test } from 'vitest'
import { isMobilePhone, maskPhone, typedPhone } from './phoneNumber'

test('the app recognises mobile numbers, and hides their middle digits', () => {
  expect(['13800000001', '12800000001', '138000000011', ''].map(isMobilePhone)).toEqual([true, false, false, false])
  expect([maskPhone('电话13800000001'), maskPhone()]).toEqual(['电话138****0001', ''])
})

test.each(['138 1234 5678', '+86 138-1234-5678', '0086 13812345678', '１３８１２３４５６７８', '\u202D138 1234 5678\u202C'])(
  '%j is read as a mobile number', typed => expect(typedPhone(typed)).toBe('13812345678'))
