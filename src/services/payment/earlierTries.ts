/** Finds out what has become of the earlier tries to pay for a thing, before the app takes money for it again. */
import { computed } from 'vue'
import { createUserCheck } from '@/api/token'
import { pageDialogs } from '@/platform/dialogs'
import type { Page } from '@/platform/pages'
import { toYuan } from '@/utils/money'
import { queryPayments, queryPaymentsNow, type FailedTry } from './queryPayments'
import { countTold, isPaymentTold, recordEvidence, paymentsFor, type Payment } from './ledger'
import { findDoubtfulTries, findTriesToMention, isEndedFor, mayPay, type Try, type NextPayment } from './rules'
import type { PaymentDefinition } from './announcePayment'

const waitText = ({ amount }: Pick<Payment, 'amount'>) => `正在查询上一笔 ${toYuan(amount)} 的支付结果，请稍候`

function describeTry(payment: Payment) {
  const { stage, patience, amount, reason } = payment
  if (stage === 'refused') return `${reason ? `${reason}，` : ''}正在查询是否已扣款…`
  if (stage === 'opened') return '暂未查到支付结果：已支付的请稍候，未支付的可重新支付'
  return patience ? waitText(payment) : `上一笔 ${toYuan(amount)} 暂未查到支付结果`
}
export function describeOpenPayment(payments: Payment[], next: NextPayment = { way: 'app' }) {
  const [payment] = findTriesToMention(payments, next)
  return payment && describeTry(payment)
}

interface SearchOptions {
  number?: string
  isDone?: () => boolean
  onFailures?: (ends: FailedTry[]) => void
  cancelsOpen?: boolean
}

export function findEarlierTries(
  thing: string, definition: PaymentDefinition,
  { number, isDone = () => false, onFailures = () => {}, cancelsOpen }: SearchOptions = {},
) {
  const payments = computed(() => paymentsFor(thing).filter(payment => !isEndedFor(payment, { number })))
  const nextPayment = (way: Try['way'] = 'app'): NextPayment => ({ way, number })
  const paid = computed(() => payments.value.find(({ stage }) => stage === 'paid'))
  const before = countTold(thing)
  /** Another tab may have reported the payment in the meantime. */
  const isPaid = () => Boolean(paid.value) || countTold(thing) > before || isPaymentTold({ thing, number })
  const isSameUser = createUserCheck()
  /** True if the app must not take any more money, for example because the user has left or an earlier try has succeeded. */
  const isOver = () => isDone() || isPaid() || !isSameUser()

  async function queryAll(options?: Parameters<typeof queryPayments>[2]) {
    // An earlier order is cancelled even if its payment no longer matters.
    const asked = options?.cancelsOpen && definition.onCancelOrder ? paymentsFor(thing) : payments.value
    onFailures(await queryPayments(asked, definition, options))
  }
  const accept = (some: Payment[]) => some.forEach(({ id }) => recordEvidence(id, 'accepted', { acceptedFor: number }))

  /** Queries the earlier tries, and asks the user on `page` if they might pay twice. Returns whether the app may take money now. */
  async function settleEarlierTries(page: Page | undefined, way: Try['way'] = 'app', hasHint = false): Promise<boolean> {
    const { modal } = pageDialogs(page)
    const findDoubtful = () => findDoubtfulTries(payments.value, nextPayment(way))
    // The note only says that this order can be paid again.
    const isNoted = ({ stage, ...payment }: Payment) => stage === 'opened' && (!number || payment.number === number)
    if (hasHint) accept(findDoubtful().filter(isNoted))
    await queryAll({ cancelsOpen })
    const verdict = mayPay(payments.value, nextPayment(way))
    if (isOver() || verdict !== 'ask') return !isOver() && verdict === 'pay'
    // The user may pay on another page before they answer. The next question is about that payment.
    const doubtful = findDoubtful()
    const withoutAnswer = doubtful.find(({ stage }) => stage !== 'opened')
    const text = withoutAnswer ? `上一笔 ${toYuan(withoutAnswer.amount)} 暂未查到支付结果，再付一次可能重复扣款` : describeTry(doubtful[0])
    const { confirm } = await modal({ text, cancelText: '继续查询', confirmText: withoutAnswer ? '再付一次' : '重新支付' })
    if (confirm) accept(doubtful)
    else queryPaymentsNow()
    return confirm && settleEarlierTries(page, way, hasHint)
  }

  return {
    payments, paid, isPaid, isSameUser, isOver, queryAll, settleEarlierTries,
    mustWait: (way?: Try['way']) => ['busy', 'wait'].includes(mayPay(payments.value, nextPayment(way))),
    hint: (way?: Try['way']) => describeOpenPayment(payments.value, nextPayment(way)),
    explainWait() {
      const calling = payments.value.find(({ stage }) => stage === 'calling')
      return calling ? waitText(calling) : describeOpenPayment(payments.value, nextPayment())
    },
  }
}
