import { askInTurn, homePath, topPage } from '@/platform/pages'
import { now } from '@/platform/now'
import { store } from '@/store'
import { toYuan } from '@/utils/money'
import { begunAt, note, paymentsFor } from './ledger'

/** So long, in ms, the user may wonder. */
const lately = 10 * 60 * 1000

/**
 * A reload just as the page of a success opens may lead home, where nobody waits for it. Here it is only said: the order's own
 * page does the rest.
 */
export async function sayPaidAtHome() {
  if (!store.token || topPage()?.path !== homePath) return
  await store.ensureAccount()
  const paid = paymentsFor('').find(payment => payment.stage === 'paid' && !payment.isSaid && now() - begunAt(payment) < lately)
  if (!paid) return
  const text = `上一笔 ${toYuan(paid.amount)} 已支付成功，可在订单中查看`
  const answer = await askInTurn(modal => modal({ text, showCancel: false, confirmText: '知道了' }), homePath)
  if (answer) note(paid.id, 'paid', { isSaid: true })
}
