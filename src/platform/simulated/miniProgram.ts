/*
 * Plays WeChat's side of the mini-program bridge. `invoke` confirms at once, then reads the query
 * from the requested address, and the user's answer comes back later in the fragment of
 * `returnUrl`.
 */
import type { BridgeAnswer, BridgeQuery } from '../contract'
import { now } from '../now'
import { formatAddress, parseAddress, type Query } from '../pages/address'
import { wait } from '../timers'
import { showPaymentApp } from './paymentApps'

interface Command { name: string, arg: { url: string } }

async function askWeixin({ action, payPayload }: BridgeQuery): Promise<Partial<BridgeAnswer> | undefined> {
  if (action === 'requestCode') return { mp_code: `simulated-${now()}` }
  // `package` looks like `prepay_id=A1`, which gives the order number `A1`.
  const choice = await showPaymentApp('wechat', JSON.parse(payPayload!).package.replace('prepay_id=', ''))
  if (choice) return choice === 'pay' ? { mp_pay_status: 'success' } : { mp_pay_status: 'cancel', mp_pay_msg: '支付已取消' }
}

async function openBridgePage(query: BridgeQuery) {
  await wait(500) // the page slides in
  const answer = await askWeixin(query)
  if (!answer) return // the user has gone back without an answer
  const { returnUrl, requestId } = query
  // Everything from the first `#` is replaced, and the rest of the address stays. The request's id
  // goes back with the answer, so that the two can be matched.
  location.href = returnUrl.replace(/#.*/s, `#${formatAddress({
    path: '', query: { ...answer, mp_request_id: requestId, _mp_ts: String(now()) } as Query,
  })}`)
}

window.WeixinJSBridge ??= {
  invoke(_name: string, { arg }: Command, onAnswer: (answer: object) => void) {
    // This says only that the call was accepted, not how it ended.
    onAnswer({ errMsg: 'invokeMiniProgramAPI:ok' })
    void openBridgePage(parseAddress(arg.url).query as unknown as BridgeQuery)
  },
}
