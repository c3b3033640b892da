/*
 * Pays through the simulated UnionPay screen, and reports a cancelled payment as an answer, not an
 * exception.
 */
import type { CloudPayAnswer } from '../cloudPay'
import { showPaymentApp } from './paymentApps'

export async function pay({ reqsn }: Record<string, unknown>): Promise<CloudPayAnswer> {
  const choice = await showPaymentApp('unionpay', String(reqsn))
  return choice === 'cancel' ? { success: false, retErrmsg: '用户取消支付' } : { success: true }
}
