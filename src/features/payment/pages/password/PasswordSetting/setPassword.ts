/*
 * Sets the payment password so that a lost answer does no harm. The returned function remembers
 * the password in force and the latest try without an answer. Before it sends again, it asks the
 * server whether that try took effect, since the old password would no longer fit then.
 */
import { isUnanswered, leaveFailureToCaller, showFailure } from '@/api/failures'
import { isWrongPayPassword, verifyPayPassword } from '@/api/wallet'
import {
  changePayPassword, initializePayPassword, resetPayPassword, type NewPayPassword,
} from '@/features/payment/api/payPassword'
import type { PaymentPasswordMode } from '@/services/payment/paymentPassword'
import { encrypt } from '@/utils/crypto/encrypt'

/**
 * Only a wrong password means `false`. Other failures are thrown, because they tell nothing about
 * the password.
 */
const isRight = (password: string) => verifyPayPassword({ password }).then(() => true, (failure) => {
  if (isWrongPayPassword(failure)) return false
  throw failure
})

/** `proof` is the old password or an SMS code. */
export function passwordSetter(mode: PaymentPasswordMode, proof: string) {
  let current = mode === 'changeByOldPassword' ? proof : ''
  /** The password of the latest try, if the server's answer got lost. */
  let unanswered: { digits: string, password: string } | undefined

  // While the old password is still right, the try had no effect, and the new one needn't be
  // tested.
  const isInForce = async (password: string) => !(current && await isRight(current)) && isRight(password)

  function send(password: NewPayPassword) {
    // Once a password is known, it is the proof in any mode; the SMS code serves only until then.
    if (current) return changePayPassword({ ...password, oldPassword: current })
    return mode === 'initialize' ? initializePayPassword(password) : resetPayPassword({ ...password, smsCode: proof })
  }

  return async (digits: string) => {
    if (unanswered && await isInForce(unanswered.password)) {
      current = unanswered.password
      // The same digits are in force already. Other digits go on to a change from the password
      // found here.
      if (unanswered.digits === digits) return
    }
    const [password, confirmPassword] = await Promise.all([encrypt(digits), encrypt(digits)])
    try {
      await leaveFailureToCaller(() => send({ password, confirmPassword }))
    } catch (failure) {
      unanswered = isUnanswered(failure) ? { digits, password } : undefined
      // If the check fails too, the try stays in `unanswered`, and the next call asks again.
      if (!unanswered || !await isInForce(password).catch(() => false)) {
        showFailure(failure)
        throw failure
      }
    }
    current = password
    unanswered = undefined
  }
}
