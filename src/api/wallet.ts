import type { AsRead } from '@/utils/answer'
import { failureKinds, type ApiError } from './failures'
import { requestData } from './request'

/** Amounts are in yuan. */
export interface WalletSummary {
  balance?: number | string
  totalRecharge?: number | string
  totalPay?: number | string
  payChannel?: string
}

export const queryUserBalance = async (): Promise<WalletSummary> =>
  (await requestData<WalletSummary>({ url: '/app/user/balance/query' })) ?? {}

interface PayPasswordStatus {
  configured?: boolean
  /** Some servers call this field `isLocked`. */
  locked?: boolean
  isLocked?: boolean
}

export interface PayPasswordRefusal {
  locked?: boolean
  isLocked?: boolean
  remainingAttempts?: number | string
  attemptsRemaining?: number | string
}

/** With these codes, the server hasn't checked the password, because there was no answer, no session or no account. */
const otherFailures = [failureKinds.unanswered, failureKinds.cancelled, '401', '2000']
export const isPayPasswordRefusal = ({ code }: Partial<ApiError>) => code !== undefined && !otherFailures.includes(String(code))
export const isPayPasswordLocked = ({ code }: Partial<ApiError>) => ['PAY_PASSWORD_LOCKED', 'PAY_PASSWORD_LOCK'].includes(String(code))
export const isWrongPayPassword = (failure: Partial<ApiError>) =>
  isPayPasswordLocked(failure) || (isPayPasswordRefusal(failure) && (Boolean(failure.data) || /密码/.test(failure.msg ?? '')))

/** The password keypad shows the error message itself, so no other message should appear. */
export const requestPayPassword = <Data extends AsRead<Data>>(action: string, data?: object) => requestData<Data>({
  url: `/app/user/balance/payPassword/${action}`, method: data && 'post', data, showErrorToast: false,
})

export const getPayPasswordStatus = async (): Promise<PayPasswordStatus> =>
  (await requestPayPassword<PayPasswordStatus | undefined>('status')) ?? {}
export const verifyPayPassword = (data: { password: string }) => requestPayPassword<Record<string, unknown> | undefined>('verify', data)
