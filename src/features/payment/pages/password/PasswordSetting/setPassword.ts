import { isUnanswered, leaveFailureToCaller, tellFailure } from '@/api/request'
import { isWrongPayPassword, verifyPayPassword } from '@/api/wallet'
import {
  changePayPassword, initializePayPassword, resetPayPassword, type NewPayPassword,
} from '@/features/payment/api/payPassword'
import type { PaymentPasswordMode } from '@/services/payment/paymentPassword'
import { encrypt } from '@/utils/crypto/encrypt'

const isRight = (password: string) => verifyPayPassword({ password }).then(() => true, (failure) => {
  if (isWrongPayPassword(failure)) return false
  throw failure
})

/**
 * Sets a new payment password, with the proof of who the user is. When an answer is lost, the new one may count already, and
 * further tries with the old one would end in a locked password: what counts is found out first.
 */
export function passwordSetter(mode: PaymentPasswordMode, proof: string) {
  /** The password that counts, as far as it is known. */
  let old = mode === 'changeByOldPassword' ? proof : ''
  let unanswered: { digits: string, password: string } | undefined

  // The old one is asked for first: a right one ends the count of the wrong ones.
  const counts = async (password: string) => !(old && await isRight(old)) && isRight(password)

  function send(password: NewPayPassword) {
    if (old) return changePayPassword({ ...password, oldPassword: old })
    return mode === 'initialize' ? initializePayPassword(password) : resetPayPassword({ ...password, smsCode: proof })
  }

  return async (digits: string) => {
    if (unanswered && await counts(unanswered.password)) {
      old = unanswered.password
      if (unanswered.digits === digits) return
    }
    const [password, confirmPassword] = await Promise.all([encrypt(digits), encrypt(digits)])
    try {
      await leaveFailureToCaller(() => send({ password, confirmPassword }))
    } catch (failure) {
      unanswered = isUnanswered(failure) ? { digits, password } : undefined
      if (!unanswered || !await counts(password).catch(() => false)) {
        tellFailure(failure)
        throw failure
      }
    }
    old = password
    unanswered = undefined
  }
}
