/*
 * Checks that mobile numbers are recognised, masked and extracted, both from a field that holds
 * only a number and from a contact with a room, a name or an ID number beside it.
 */
import { expect, test } from 'vitest'
import { findMobilePhone, isMobilePhone, maskPhone, typedPhone } from './phoneNumber'

test('the app recognises mobile numbers, and hides their middle digits', () => {
  expect(['13800000001', '12800000001', '138000000011', ''].map(isMobilePhone)).toEqual([true, false, false, false])
  expect([maskPhone('电话13800000001'), maskPhone()]).toEqual(['电话138****0001', ''])
})

test.each(['138 1234 5678', '+86 138-1234-5678', '0086 13812345678', '１３８１２３４５６７８', '\u202D138 1234 5678\u202C'])(
  '%j is read as a mobile number', typed => expect(typedPhone(typed)).toBe('13812345678'))

// The last two rows must find nothing: one has twelve digits in a row, the other is a landline.
test.each([
  ['1栋302 王晓梅+8613812345678', '13812345678'], ['302 138-1234-5678，张三', '13812345678'], ['330106199001011234 13812345678', '13812345678'],
  ['138123456789', undefined], ['1栋302 0571-88881234', undefined],
])('in the contact %j the app finds the mobile number %j', (contact, phone) => expect(findMobilePhone(contact)).toBe(phone))
