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
 * Returns a function that sets a new payment password. The `proof` of who the user is can be the old password or an SMS code.
 * After a lost answer the new password may be valid already. The next try finds that out first: the service locks a password
 * after some wrong tries.
 */
export function passwordSetter(mode: PaymentPasswordMode, proof: string) {
  /** The valid password, if the app knows it. */
  let current = mode === 'changeByOldPassword' ? proof : ''
  let unanswered: { digits: string, password: string } | undefined

  // The known password is tried first: the service forgets the wrong tries after a right one.
  const isInForce = async (password: string) => !(current && await isRight(current)) && isRight(password)

  function send(password: NewPayPassword) {
    if (current) return changePayPassword({ ...password, oldPassword: current })
    return mode === 'initialize' ? initializePayPassword(password) : resetPayPassword({ ...password, smsCode: proof })
  }

  return async (digits: string) => {
    if (unanswered && await isInForce(unanswered.password)) {
      current = unanswered.password
      if (unanswered.digits === digits) return
    }
    const [password, confirmPassword] = await Promise.all([encrypt(digits), encrypt(digits)])
    try {
      await leaveFailureToCaller(() => send({ password, confirmPassword }))
    } catch (failure) {
      unanswered = isUnanswered(failure) ? { digits, password } : undefined
      if (!unanswered || !await isInForce(password).catch(() => false)) {
        tellFailure(failure)
        throw failure
      }
    }
    current = password
    unanswered = undefined
  }
}
