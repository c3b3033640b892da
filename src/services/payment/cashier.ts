/** Opens the page on which the user chooses how to pay. */
import { ApiError } from '@/api/failures'
import { needsBrowserText } from '@/platform/appLinks'
import { push } from '@/platform/pages'
import { ALLINPAY_METHODS, getPaymentChannel, needsBrowserToPay, payableHere, type PaymentChannel } from './paymentChannels'
import type { Till } from './till'

interface CashierTerms {
  /** Yuan. */
  amount: number
  title: string
  subtitle: string
  /** In seconds. */
  timeLeft?: number
}

/**
 * Goes to the page through its channel rather than its address, because the till is a live object
 * that an address can't carry.
 */
export interface CashierInit extends CashierTerms {
  till: Till
  methods: PaymentChannel[]
}

interface CashierOptions extends Partial<CashierTerms> {
  methods?: (string | (Partial<PaymentChannel> & { type: string }))[]
  selected?: string
}

const cashierPath = 'pagesSub/pay/paymentAllinpayCashier'
const anyMethod = [...ALLINPAY_METHODS, 'balance']

export async function openAllinpayCashier(till: Till, { amount = 0, title, subtitle, timeLeft, methods, selected }: CashierOptions) {
  // Brings both notations into one form and drops methods without a type: "balance" becomes {
  // type: "balance" }. If nothing remains, `anyMethod` is offered.
  const given = (methods ?? []).map(method => typeof method === 'string' ? { type: method } : method).filter(({ type }) => type)
  const offered = (given.length ? given : anyMethod.map(type => ({ type }))).map(method => getPaymentChannel(method.type, method))
  const payable = await payableHere(offered)
  // Without another way to pay, the cashier stays closed, because the browser has to open the page that leads to it.
  if (needsBrowserToPay && payable[0]?.type === 'alipay') throw new ApiError({ msg: needsBrowserText })
  // If no method can be used here, the page still lists those offered, so `terms.methods` has at
  // least one entry and the preselection below finds a first one.
  const terms = {
    amount, title: title || '通联支付收银台', subtitle: subtitle || '请选择支付方式', timeLeft, methods: payable.length ? payable : offered,
  }
  // A wanted method that isn't in the list gives way to the first one.
  const selectedMethod = (terms.methods.find(({ type }) => type === selected) ?? terms.methods[0]).type
  const page = await push(`/${cashierPath}`, {
    amount, title: terms.title, selectedMethod, paymentMethods: terms.methods.map(({ type }) => type).join(','),
  }).catch(() => { throw new ApiError({ msg: '支付页面打开失败，请重试' }) })
  // Listens before the page gets its data, so that an early "left" isn't missed. The caller waits
  // until the page is gone and the till has been told.
  const isClosed = new Promise<void>(resolve => page.channel.on('left', resolve))
  page.channel.emit('initAllinpayPaymentCashier', { ...terms, till } satisfies CashierInit)
  await isClosed
  await till.leave()
}
