/*
 * Takes an order from the wish to pay to the paid state. `startPayment` settles free orders and
 * balance payments at once; for other channels it opens a trade, which `endTrade` later turns into
 * a paid or closed one. The order learns of the payment through its `onPaid`, which may run later
 * than the payment itself if `reportDelay` is set. Opening a trade, paying from the balance and
 * cancelling all close the order's earlier open trades.
 */
import dayjs from 'dayjs'
import { createHmac } from 'node:crypto'
import { Refusal, type Call, type Sandbox } from '../http.ts'
import { settings } from '../settings.ts'
import { perWorld, type World } from '../world.ts'
import { timedUpdatesOf } from './phones.ts'
import { changeBalance } from '../features/payment/wallet.ts'

export interface Payable {
  /** The number by which the app asks for the order. */
  orderNo: string
  userId: string
  subject: string
  /** The amount in yuan. */
  amount: number
  isPaid: () => boolean
  /**
   * For an online payment, this runs when the provider reports it, which can be after the trade
   * has become 'paid'.
   */
  onPaid: (payment: Payment) => void
  /** Runs when the user has cancelled the payment. */
  onFailed?: () => void
}

export interface Payment {
  /** "1" means online, "2" means from the balance. */
  payChannel: string
  channelCode: string
  payTime: string
}

interface Trade {
  payable: Payable
  channelCode: string
  /**
   * Only an 'open' trade can be ended, and only a 'paid' one becomes 'refunded'.
   */
  status: 'open' | 'paid' | 'closed' | 'refunded'
  /** True if the provider has reported the payment to the server. */
  isReported?: boolean
}

/** The keys are the numbers that the payment provider gives to the payments. */
export const tradesOf = perWorld(() => new Map<string, Trade>())
/** The server learns of a payment after `reportDelay` ms. Nobody can pay the orders for which `isClosed` returns true. */
export const providerOf = perWorld(() => ({ usesWebPage: false, reportDelay: 0, isClosed: (_orderNo: string): boolean => false }))

export const merchant = '江畔生活服务'
const sign = (text: string) => createHmac('sha256', settings.SANDBOX_TOKEN_KEY).update(text).digest('hex').slice(0, 32)

const payment = (payChannel: string, channelCode: string): Payment =>
  ({ payChannel, channelCode, payTime: dayjs().format('YYYY-MM-DD HH:mm:ss') })

export function startPayment(world: World, payable: Payable, sent: Record<string, string>, origin: Call['origin']) {
  const { orderNo, userId, subject, amount } = payable
  if (payable.isPaid()) throw new Refusal('订单已支付，请勿重复支付')
  if (providerOf(world).isClosed(orderNo)) throw new Refusal('订单已关闭，请重新下单')
  // Such an order reaches neither the wallet nor the provider. It counts as paid at once, under
  // the balance's channel number "2".
  if (amount <= 0) {
    payable.onPaid(payment('2', 'ZERO'))
    return { outTradeNo: orderNo, payRoute: 'ZERO' }
  }
  // Because of `||`, an empty string counts as missing, so the next field or the balance is used.
  const channelCode = sent.channelCode || sent.payChannelCode || 'BALANCE'
  if (channelCode === 'BALANCE') {
    // The balance is also the fallback, so the call must ask for it with `payChannel` 2, as a
    // number or a text. A call that names no channel at all is refused here instead of costing the
    // user money.
    if (String(sent.payChannel) !== '2') throw new Refusal('请选择支付方式')
    // The money moves first. If this throws, the order stays unpaid and its open trades stay open.
    changeBalance(world, userId, 'pay', subject, -amount)
    closeTrades(world, orderNo)
    payable.onPaid(payment('2', 'BALANCE'))
    return { outTradeNo: orderNo, payRoute: 'BALANCE' }
  }
  return { outTradeNo: orderNo, ...openTrade(world, payable, channelCode, sent.code, origin) }
}

/** Closes the order's open payments, so that nobody pays twice. */
export function closeTrades(world: World, orderNo: string) {
  for (const trade of tradesOf(world).values()) {
    if (trade.payable.orderNo === orderNo && trade.status === 'open') trade.status = 'closed'
  }
}

/** Returns true if the user has paid the order and the provider hasn't told the server yet. */
export const isPaymentPending = (world: World, orderNo: string) =>
  [...tradesOf(world).values()].some(({ payable, status, isReported }) => payable.orderNo === orderNo && status === 'paid' && !isReported)

/** Money from a payment app goes back there, and all other money to the balance. */
export function refundPayment(world: World, { orderNo, userId, subject, amount }: Omit<Payable, 'isPaid' | 'onPaid'>) {
  // Balance payments and free orders leave no paid trade behind, so their refund goes to the
  // balance. A paid trade counts even if its report is still on the way.
  const trade = [...tradesOf(world).values()].find(({ payable, status }) => payable.orderNo === orderNo && status === 'paid')
  if (trade) trade.status = 'refunded'
  else changeBalance(world, userId, 'refund', subject, amount)
}

export function cancelPayment(world: World, orderNo: string) {
  // During the report's delay the order still looks unpaid to the server. Without this check, the
  // user could cancel an order that already has their money.
  if (isPaymentPending(world, orderNo)) throw new Refusal('订单已支付')
  closeTrades(world, orderNo)
}

function openTrade(world: World, payable: Payable, channelCode: string, weixinCode: string | undefined, origin: string) {
  closeTrades(world, payable.orderNo)
  // Trades are never removed here, so the map's size tells apart the numbers given within one
  // second: the first trade ends in "0001", the second in "0002".
  const reqsn = `T${dayjs().format('YYYYMMDDHHmmss')}${String(tradesOf(world).size + 1).padStart(4, '0')}`
  tradesOf(world).set(reqsn, { payable, channelCode, status: 'open' })
  // This setting comes before the code, so even a call with a `weixinCode` gets the web page.
  if (providerOf(world).usesWebPage) return { payUrl: `${origin}/allinpay/cashier?reqsn=${reqsn}` }
  if (weixinCode) {
    // WeChat's payment call expects the time as a text in seconds, not as a number.
    const [timeStamp, nonceStr] = [String(dayjs().unix()), reqsn.toLowerCase()]
    return { payInfo: { timeStamp, nonceStr, package: `prepay_id=${reqsn}`, signType: 'RSA', paySign: sign(timeStamp + nonceStr) } }
  }
  // Rounding removes the error of floating-point numbers: 19.99 * 100 is 1998.9999999999998, and
  // becomes "1999".
  const cents = String(Math.round(payable.amount * 100))
  return { payUrl: JSON.stringify({ reqsn, merchant, body: payable.subject, trxamt: cents, sign: sign(reqsn + cents) }) }
}

export function endTrade(world: World, reqsn: string, paid: boolean) {
  // This must come before the status check, so that a trade which one of these updates closes
  // can't be paid any more.
  timedUpdatesOf(world).forEach(updateRecords => updateRecords())
  const trade = tradesOf(world).get(reqsn)
  // This also keeps a trade from ending twice, so `onPaid` runs at most once for each trade.
  if (!trade || trade.status !== 'open') throw new Refusal('交易不存在或已关闭')
  // The status changes before the report, so `isPaymentPending` returns true during the delay.
  trade.status = paid ? 'paid' : 'closed'
  if (!paid) return trade.payable.onFailed?.()
  // The details are made now, so that `payTime` is the time of the payment and not of a delayed
  // report.
  const details = payment('1', trade.channelCode)
  const { reportDelay } = providerOf(world)
  function reportPayment() {
    trade!.isReported = true
    trade!.payable.onPaid(details)
  }
  // Without a delay, `onPaid` has already run when `endTrade` returns.
  if (reportDelay) setTimeout(reportPayment, reportDelay)
  else reportPayment()
}

/**
 * Only an open trade shows buttons. Their addresses are relative: on `/allinpay/cashier` they lead
 * to `/allinpay/pay` and `/allinpay/cancel`.
 */
const cashier = ({ payable: { subject, amount }, status }: Trade, reqsn: string) => `<!doctype html><html lang="zh-CN">
  <meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>收银台</title>
  <style>body{font:16px system-ui;text-align:center;padding:48px 24px}b{display:block;font-size:40px;margin:16px}
  button{display:block;width:100%;margin:16px 0;padding:14px;border:1px solid #ff8705;border-radius:28px}
  button{background:#fff;color:#ff8705;font:inherit}</style>
  <p>${merchant}</p><p>${subject}</p><b>¥${amount.toFixed(2)}</b>
  ${status === 'open'
    ? `<form method="post"><button formaction="pay?reqsn=${reqsn}">确认付款</button>
      <button formaction="cancel?reqsn=${reqsn}">取消付款</button></form>`
    : `<p>${status === 'paid' ? '付款成功' : '交易已关闭'}</p>`}`

export function payments({ world, site, get }: Sandbox) {
  site('/allinpay/', (request, response, url) => {
    const reqsn = url.searchParams.get('reqsn') ?? ''
    const trade = tradesOf(world).get(reqsn)
    // Browsers ask for HTML and get the cashier page. Other callers get the same facts as JSON.
    const forPeople = /text\/html/.test(request.headers.accept ?? '')
    response.setHeader('Content-Type', `${forPeople ? 'text/html' : 'application/json'}; charset=utf-8`)
    if (!trade) return response.writeHead(404).end(JSON.stringify({ msg: '交易不存在' }))
    let msg: string | undefined
    if (request.method === 'POST') {
      try {
        // Any POST whose path doesn't end in "/pay" cancels the trade.
        endTrade(world, reqsn, url.pathname.endsWith('/pay'))
      } catch (error) {
        msg = (error as Refusal).msg
      }
    }
    // The status is read after `endTrade`, so the answer already shows the change.
    const { payable: { subject, amount }, status } = trade
    response.end(forPeople ? cashier(trade, reqsn) : JSON.stringify({ msg, merchant, subject, amount, status }))
  })
  /** To try out payments on the provider's web page, open `/app-api/sandbox/paymentPage?on=true`. */
  get('/sandbox/paymentPage', ({ query }) => {
    // This affects only trades opened afterwards. Any value but "true" switches the web page off.
    providerOf(world).usesWebPage = query.on === 'true'
  })
}
