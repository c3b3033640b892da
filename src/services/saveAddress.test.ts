/*
 * Checks that a change whose answer was lost can be taken back without undoing what another phone
 * has changed.
 */
import { expect, test, vi } from 'vitest'
import { listUserAddressManage, type UserAddress } from '@/api/address'
import { mayArrive } from '@/api/changesInTurn'
import { signIn } from '../../test/app'
import { loseAnswers, sandbox } from '../../test/sandbox'
import { saveAddress } from './saveAddress'

test('who takes back a change that seemed to fail has it taken back', async () => {
  await signIn()
  const [address] = await listUserAddressManage()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // The server's answer gets lost, so the save rejects although the change may have arrived.
  void loseAnswers('/userAddressManage', 1)
  await expect(saveAddress({ ...address, contactPhone: '13912345678' }, address)).rejects.toThrow()
  // Another phone has changed something else meanwhile.
  let sent: Partial<UserAddress> = {}
  sandbox.get('/app/userAddressManage/:id', () => ({ ...address, contactPhone: '13912345678', doorNumber: '9幢901室' }))
  sandbox.put('/app/userAddressManage', ({ body }) => void (sent = body as typeof sent))
  // Both arguments are equal, so only the remembered attempt shows that the phone number has to be
  // sent.
  const saving = saveAddress(address, address)
  // The fake clock skips the time during which the lost request may still arrive.
  await vi.advanceTimersByTimeAsync(mayArrive)
  vi.useRealTimers()
  await saving
  expect(sent).toMatchObject({ contactPhone: address.contactPhone, doorNumber: '9幢901室' })
})
