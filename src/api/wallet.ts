import type { AsRead } from '@/utils/answer'
import { requestData, type ApiError } from './request'

/** Amounts are yuan, as numbers or texts. */
export interface WalletSummary {
  balance?: number | string
  totalRecharge?: number | string
  totalPay?: number | string
  /** "TL_PAY": the cashier asks for the method, pages don't. */
  payChannel?: string
}

export const queryUserBalance = async (): Promise<WalletSummary> =>
  (await requestData<WalletSummary>({ url: '/app/user/balance/query' })) ?? {}

/** Of these only true counts. */
interface PayPasswordStatus {
  configured?: boolean
  locked?: boolean
  isLocked?: boolean
}

/** What the service says of a wrong password. */
export interface PayPasswordRefusal {
  locked?: boolean
  isLocked?: boolean
  remainingAttempts?: number | string
  attemptsRemaining?: number | string
}

/** Failures in which nothing was checked: no answer, no session, no account. They say nothing about a password. */
const otherFailures = ['REQUEST_FAIL', 'REQUEST_ABORT', '401', '2000']
export const isPayPasswordRefusal = ({ code }: Partial<ApiError>) => code !== undefined && !otherFailures.includes(String(code))
export const isPayPasswordLocked = ({ code }: Partial<ApiError>) => ['PAY_PASSWORD_LOCKED', 'PAY_PASSWORD_LOCK'].includes(String(code))
/** What the service knows of a wrong one comes as data, as a code, or in its words. In trouble it hasn't judged any, and no try is lost. */
export const isWrongPayPassword = (failure: Partial<ApiError>) =>
  isPayPasswordLocked(failure) || (isPayPasswordRefusal(failure) && (Boolean(failure.data) || /密码/.test(failure.msg ?? '')))

/** The keypads tell the user themselves what is wrong. */
export const requestPayPassword = <Data extends AsRead<Data>>(action: string, data?: object) => requestData<Data>({
  url: `/app/user/balance/payPassword/${action}`, method: data && 'post', data, showErrorToast: false,
})

export const getPayPasswordStatus = async (): Promise<PayPasswordStatus> =>
  (await requestPayPassword<PayPasswordStatus | undefined>('status')) ?? {}
export const verifyPayPassword = (data: { password: string }) => requestPayPassword<Record<string, unknown> | undefined>('verify', data)
