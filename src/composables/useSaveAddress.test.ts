/*
 * Checks that `useSaveAddress` remembers a group of fields across a failed save: the second save
 * puts the old phone number back, yet must still send it.
 */
import { expect, test, vi } from 'vitest'
import { listUserAddressManage, type UserAddress } from '@/api/address'
import { lateArrivalTime } from '@/api/changesInTurn'
import { inPage, openApp, signIn } from '~/test/app'
import { goOfflineAfter, sandbox } from '~/test/sandbox'
import { useSaveAddress } from './useSaveAddress'

test('the user can undo a change that was saved although it seemed to fail', async () => {
  await openApp()
  await signIn()
  const [address] = await listUserAddressManage()
  const form = { ...address, contactPhone: '13912345678' }
  const save = inPage(() => useSaveAddress({ form, shown: () => address, prepare: async () => {} }))
  const goOnline = goOfflineAfter('/userAddressManage')
  await expect(save()).rejects.toThrow()
  goOnline()
  let sent: Partial<UserAddress> = {}
  // This door number differs from the form's, so finding it in `sent` proves that unchanged fields
  // come from the server's current record.
  sandbox.get('/app/userAddressManage/:id', () => ({ ...address, contactPhone: '13912345678', doorNumber: '9幢901室' }))
  sandbox.put('/app/userAddressManage', ({ body }) => void (sent = body as typeof sent))
  // The form equals `shown()` again, so only the group kept from the first try brings the phone
  // number along.
  form.contactPhone = address.contactPhone
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const saving = save()
  await vi.advanceTimersByTimeAsync(lateArrivalTime)
  vi.useRealTimers()
  await saving
  expect(sent).toMatchObject({ contactPhone: address.contactPhone, doorNumber: '9幢901室' })
})
