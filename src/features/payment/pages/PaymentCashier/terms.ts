/*
 * Turns what the opener sends to the cashier into complete terms, so that the cashier needs no
 * defaults of its own. Numbers and flags are converted first, because the rows depend on them: the
 * balance row compares the balance with the amount. The rows then decide which method is selected
 * at the start.
 */
import { payChannels } from '@/api/payWay'
import { getPaymentChannel, type PaymentChannel } from '@/services/payment/paymentChannels'
import { toCents, toYuan } from '@/utils/money'

type CreatePayment = (order: { amount: number, paymentMethod: PaymentChannel }) => Promise<object | undefined>
/**
 * A bare type such as 'alipay' means the same as `{ type: 'alipay' }`.
 */
type Entry = string | (Partial<PaymentChannel> & { type?: string })

/** These values may come from the page's address, so flags such as `disabled` may be texts. */
export interface PaymentCashierInit {
  title?: string
  /** In yuan. */
  amount?: number | string
  /** Missing if the order doesn't exist yet. */
  outTradeNo?: string
  /** In yuan. */
  balanceAmount?: number | string
  disabled?: unknown
  paymentWebviewPath?: string
  webviewTitle?: string
  autoCheckOnShow?: unknown
  pendingStorageKey?: string
  pendingExpireMs?: number | string
  showBalance?: unknown
  paymentMethods?: Entry[]
  selectedMethod?: string
  createAlipayPayment?: CreatePayment
  createWechatPayment?: CreatePayment
  createBalancePayment?: CreatePayment
  queryPaymentResult?: (payment: object) => Promise<object | undefined>
}

/**
 * A type that isn't listed here, such as 'wechat', still gets a row, but its name has to come from
 * the opener's entry.
 */
const methods = new Map([
  ['alipay', getPaymentChannel('alipay', { desc: '支付宝快捷支付' })],
  ['balance', getPaymentChannel('balance')],
])

/**
 * Only a missing flag takes the default. `null`, `0`, 'false' and '0' all mean off, and any other
 * value means on.
 */
const isOn = (flag: unknown, otherwise: boolean) => flag === undefined ? otherwise : !['false', '0', ''].includes(String(flag ?? ''))

export function readTerms(init: PaymentCashierInit) {
  const [amount, balance] = [init.amount, init.balanceAmount].map(value => Number(value) || 0)
  const showBalance = isOn(init.showBalance, true)

  // Returns a list, so that `flatMap` drops an entry without a type, or the balance if it is
  // hidden, by getting an empty one.
  function toRow(entry: Entry): PaymentChannel[] {
    const given = typeof entry === 'string' ? { type: entry } : entry
    const { type } = given
    if (!type || (type === 'balance' && !showBalance)) return []
    // Later spreads win: general defaults, then the known channel, then the opener's own entry.
    const row = { name: '', channelCode: '', payChannel: payChannels.online, ...methods.get(type), ...given, type }
    if (type !== 'balance') return [{ ...row, available: Boolean(given.available ?? true) }]
    // Compared in cents. A balance equal to the amount is enough: 80 for 80 is available, 50 for
    // 80 is not.
    const isBalanceEnough = toCents(balance) >= toCents(amount)
    return [{
      ...row,
      desc: given.desc || `可用余额 ${toYuan(balance)}`,
      available: Boolean(given.available ?? isBalanceEnough),
      disabledText: given.disabledText || (isBalanceEnough ? undefined : '余额不足'),
      tag: given.tag || (isBalanceEnough ? '可使用' : undefined),
    }]
  }
  const rows = (init.paymentMethods ?? ['alipay', 'balance']).flatMap(toRow)
  // The wanted method is selected only if it can be used. With 'balance' wanted but only 50 of 80
  // yuan there, the selection falls to the first available row, or to none if no row is left.
  const availableRows = rows.filter(({ available }) => available ?? true)

  // `init` is spread first, so that the converted values below replace the raw ones. An unreadable
  // `pendingExpireMs` becomes 0, which makes a stored payment count as old almost at once.
  return {
    ...init,
    title: init.title || '付款收银台',
    amount,
    outTradeNo: init.outTradeNo ?? '',
    disabled: isOn(init.disabled, false),
    paymentWebviewPath: init.paymentWebviewPath || '/pagesSub/pay/paymentWebview',
    webviewTitle: init.webviewTitle || '支付',
    autoCheckOnShow: isOn(init.autoCheckOnShow, true),
    pendingStorageKey: init.pendingStorageKey ?? 'payment-cashier:pending-payment',
    pendingExpireMs: Number(init.pendingExpireMs ?? 300000) || 0,
    rows,
    selected: (availableRows.find(({ type }) => type === (init.selectedMethod || 'alipay')) ?? availableRows[0])?.type,
  }
}

export type PaymentCashierTerms = ReturnType<typeof readTerms>
