import { askInTurn, homePath, topPage } from '@/platform/pages'
import { now } from '@/platform/now'
import { store } from '@/store'
import { toYuan } from '@/utils/money'
import { begunAt, recordEvidence, paymentsFor } from './ledger'

/** The user hears the message only within this time after the payment, in ms. */
const lately = 10 * 60 * 1000

/**
 * Tells on the home page that a payment has succeeded. A reload just as the success opens may lead there. The order's own page shows
 * the rest later.
 */
export async function sayPaidAtHome() {
  if (!store.token || topPage()?.path !== homePath) return
  await store.ensureAccount()
  const paid = paymentsFor('').find(payment => payment.stage === 'paid' && !payment.isSaid && now() - begunAt(payment) < lately)
  if (!paid) return
  const text = `上一笔 ${toYuan(paid.amount)} 已支付成功，可在订单中查看`
  const answer = await askInTurn(modal => modal({ text, showCancel: false, confirmText: '知道了' }), homePath)
  if (answer) recordEvidence(paid.id, 'paid', { isSaid: true })
}
