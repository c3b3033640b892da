/*
 * Checks the way of a record from the server to a form and back. `readAnswer` gives the fields
 * fixed types and remembers the original, which `writeBack` uses to restore the values that the
 * user left alone.
 */
import { expect, it } from 'vitest'
import { reactive } from 'vue'
import { getOriginal, readAnswer, writeBack } from './answer'

const fromServer = {
  id: 12, price: '60.00', amount: '', title: 88, isDefault: true, success: 'FAIL', hot: 1, status: true, remark: null,
  phone: '04ab', charges: '', rate: '5.00',
  deviceIds: [3, '4'], house: { houseId: 91, area: null }, formData: { count: 1, isPlus: false }, createdBy: 7,
}
interface Read { id: string, price: number, title: string, remark?: string, phone: string, house: { houseId: string } }
const read = () => readAnswer(fromServer) as unknown as Read

it('gives each field its type, and remembers the original record', () => {
  expect(JSON.parse(JSON.stringify(read()))).toEqual({
    id: '12', price: 60, title: '88', isDefault: '1', success: false, hot: true, status: true, phone: '04ab',
    deviceIds: ['3', '4'], house: { houseId: '91' }, formData: { count: 1, isPlus: false }, createdBy: '7', rate: '5.00',
  })
  // Both the copy and Vue's proxy keep the symbol key that leads to the original.
  expect(getOriginal(reactive({ ...read() }))).toBe(fromServer)
})

it('turns a time that the server sends as a number into a text', () => {
  // Ten digits count as seconds, thirteen as ms, and midnight UTC reads as 08:00 in UTC+8. `phone`
  // keeps its digits, because only names ending in "time" or "date" are converted.
  const [visitTime, endDate, phone] = [1767225600000, '1767225600', 1767225600]
  expect({ ...readAnswer({ visitTime, endDate, phone, startTime: '09:00', payTime: '20260101080000' }) }).toMatchObject({
    visitTime: '2026-01-01 08:00:00', endDate: '2026-01-01 08:00:00', phone: '1767225600', startTime: '09:00', payTime: '20260101080000',
  })
})

it('sends the original values back, except for fields that the user has changed', () => {
  const { phone, ...form } = read()
  const rest: Partial<typeof fromServer> = { ...fromServer }
  delete rest.phone
  expect(phone).toBe('04ab')
  expect(writeBack(reactive(form))).toEqual(rest)
  expect(writeBack({ ...form, title: '89', remark: '带梯子', extra: 1 })).toEqual({ ...rest, title: '89', remark: '带梯子', extra: 1 })
  // An empty remark equals the original null and isn't a change, but emptying the price of "60.00"
  // is.
  expect(writeBack({ ...form, remark: '', price: '' })).toEqual({ ...rest, price: '' })
  expect(writeBack({ ...form, amount: null })).toEqual({ ...rest, amount: null })
  expect(writeBack({ ...form, house: { ...form.house, houseId: '92' } })).toEqual({ ...rest, house: { houseId: '92', area: null } })
})
