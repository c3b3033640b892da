/*
 * Checks that a password can still be set after the server's answers got lost, in each of the
 * three modes. The first try must fail, and the second must work out which password is in force,
 * whether the user types the same digits again or others.
 */
import { beforeAll, expect, test } from 'vitest'
import { verifyPayPassword } from '@/api/wallet'
import type { PaymentPasswordMode } from '@/services/payment/paymentPassword'
import { encrypt } from '@/utils/crypto/encrypt'
import { openApp, signIn } from '~/test/app'
import { loseAnswers } from '~/test/sandbox'
import { passwordSetter } from './setPassword'

beforeAll(() => openApp())

test.each<[PaymentPasswordMode, string, string, () => string | Promise<string>]>([
  ['changeByOldPassword', '246802', '13800000001', () => encrypt('135790')],
  ['changeByOldPassword', '357913', '13800000002', () => encrypt('135790')],
  ['resetBySms', '246802', '13800000003', () => '1234'],
  ['initialize', '357913', '13800000004', () => 'true'],
])('%s: if the answer to the first try gets lost, a second try still sets the password %s', async (mode, digits, phone, proof) => {
  await signIn(phone)
  const set = passwordSetter(mode, await proof())
  // 'verify' loses an answer too. Otherwise the setter would find out at once that the password
  // was set, and the first try wouldn't fail.
  for (const path of [{ changeByOldPassword: 'change', resetBySms: 'reset', initialize: 'initialize' }[mode], 'verify']) {
    loseAnswers(`/payPassword/${path}`, 1)
  }
  await expect(set('246802')).rejects.toMatchObject({ code: 'REQUEST_FAIL' })
  await set(digits)
  await verifyPayPassword({ password: await encrypt(digits) })
  const wrong = verifyPayPassword({ password: await encrypt('100000') })
  // Four attempts left after this wrong one shows that the tries before used none up for good.
  await expect(wrong).rejects.toMatchObject({ data: { remainingAttempts: 4 } })

  // Here only the change loses its answer, so the setter can verify the password and succeeds. The
  // path is 'change' in all modes, because a password set once serves as the old one.
  loseAnswers('/payPassword/change', 1)
  await set('135790')
})
