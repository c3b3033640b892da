/** Tells a user who is on the home page that a payment has just succeeded. */
import { queueModal, homePath, topPage } from '@/platform/pages'
import { now } from '@/platform/now'
import { store } from '@/store'
import { toYuan } from '@/utils/money'
import { getStartTime, recordEvidence, paymentsFor } from './ledger'

/** In ms. */
const longestAge = 10 * 60 * 1000

export async function announceAtHome() {
  if (!store.token || topPage()?.path !== homePath) return
  await store.ensureAccount()
  const paid = paymentsFor('').find(payment => payment.stage === 'paid' && !payment.isSaid && now() - getStartTime(payment) < longestAge)
  if (!paid) return
  const text = `上一笔 ${toYuan(paid.amount)} 已支付成功，请勿重复支付`
  const answer = await queueModal(modal => modal({ text, showCancel: false, confirmText: '知道了' }), homePath)
  if (answer && !answer.isDismissed) recordEvidence(paid.id, 'paid', { isSaid: true })
}
