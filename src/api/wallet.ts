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

/** Only the value true counts in these fields. */
interface PayPasswordStatus {
  configured?: boolean
  locked?: boolean
  isLocked?: boolean
}

/** The data that may come with a wrong password. */
export interface PayPasswordRefusal {
  locked?: boolean
  isLocked?: boolean
  remainingAttempts?: number | string
  attemptsRemaining?: number | string
}

/** After these failures the password wasn't checked: no answer, no session or no account. */
const otherFailures = ['REQUEST_FAIL', 'REQUEST_ABORT', '401', '2000']
export const isPayPasswordRefusal = ({ code }: Partial<ApiError>) => code !== undefined && !otherFailures.includes(String(code))
export const isPayPasswordLocked = ({ code }: Partial<ApiError>) => ['PAY_PASSWORD_LOCKED', 'PAY_PASSWORD_LOCK'].includes(String(code))
/**
 * Whether the service has found the password wrong: it says so by data, by a code or in the text. After other failures no attempt is
 * lost.
 */
export const isWrongPayPassword = (failure: Partial<ApiError>) =>
  isPayPasswordLocked(failure) || (isPayPasswordRefusal(failure) && (Boolean(failure.data) || /密码/.test(failure.msg ?? '')))

/** The keypads tell the user of failures themselves. */
export const requestPayPassword = <Data extends AsRead<Data>>(action: string, data?: object) => requestData<Data>({
  url: `/app/user/balance/payPassword/${action}`, method: data && 'post', data, showErrorToast: false,
})

export const getPayPasswordStatus = async (): Promise<PayPasswordStatus> =>
  (await requestPayPassword<PayPasswordStatus | undefined>('status')) ?? {}
export const verifyPayPassword = (data: { password: string }) => requestPayPassword<Record<string, unknown> | undefined>('verify', data)
