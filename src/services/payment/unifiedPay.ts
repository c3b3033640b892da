/** Leads the user through one payment, from the choice of a channel to the outcome. */
import { payChannels } from '@/api/payWay'
import { queryUserBalance, type WalletSummary } from '@/api/wallet'
import { createUserCheck } from '@/api/token'
import { toast } from '@/platform/dialogs'
import { blockRestart } from '@/platform/lifecycle'
import { push, refreshTopPage, topPage } from '@/platform/pages'
import { isWeixinMiniProgram } from '@/platform/system'
import { store } from '@/store'
import { failureText } from './answers'
import { openAllinpayCashier } from './cashier'
import {
  ALLINPAY_METHODS, getPaymentChannel, PAYMENT_SCENES, RECHARGE_ALLINPAY_METHODS, type PaymentScenePreset,
} from './paymentChannels'
import { buildPaymentResultUrl } from './results'
import { isResultUnknown } from './rules'
import { showPaidToast, announcePayment, type PaymentDefinition } from './announcePayment'
import { openTill, type Till } from './till'
import { cancelledText } from './weixin'
import type { PaymentOutcome, PaymentPopup, PaymentPopupOptions, PaymentPopupRef, PaymentRequest } from './types'

/**
 * A failed or empty query comes back as a balance of 0, so callers can't tell it from an empty
 * wallet.
 */
export async function fetchWalletBalance(): Promise<WalletSummary> {
  return await queryUserBalance().catch(() => undefined) ?? { balance: 0 }
}

function openPopup(popup: PaymentPopupRef, options: PaymentPopupOptions) {
  // Takes both a ref and the popup itself: whatever has a `value` is unwrapped. A ref that is
  // still empty ends in the error below.
  const mounted = popup && 'value' in popup ? popup.value : popup as PaymentPopup
  if (!mounted) throw new Error('统一支付弹窗未挂载，请添加 <unified-payment-popup ref="unifiedPaymentPopupRef" />')
  return mounted.open(options)
}

/** Asks for the password even if the price is 0, so that nobody orders by accident. */
export async function confirmNothing(popup: PaymentPopupRef, options: PaymentPopupOptions) {
  // The fixed fields follow the spread, so a caller's own amount can't replace the 0. An empty
  // subtitle gets the default prompt too.
  const proof = await openPopup(popup, { ...options, amount: 0, passwordOnly: true, subtitle: options.subtitle || '请输入支付密码完成验证' })
  return Boolean(proof?.passwordVerified)
}

/**
 * What the request gives wins over the preset of its scene. Channels are merged one by one: a
 * request with only `{ balance: false }` switches that one off and keeps the preset's others.
 */
function withPreset<Request extends PaymentRequest>(request: Request) {
  const preset: Partial<PaymentScenePreset> = request.scene ? PAYMENT_SCENES[request.scene] : {}
  return { ...preset, ...request, channels: { ...preset.channels, ...request.channels } }
}

export const unifiedPay = (popup: PaymentPopupRef, request: PaymentRequest, definition: PaymentDefinition) =>
  blockRestart(run(popup, request, definition))

async function run(popup: PaymentPopupRef, given: PaymentRequest, definition: PaymentDefinition): Promise<PaymentOutcome> {
  // Page and user are noted before the first await, because both may change while the payment
  // runs.
  const page = topPage()
  const isSameUser = createUserCheck()
  // Each payment is stored with its user, so the account must be loaded.
  if (!store.userInfo.userId) await store.ensureAccount()
  const { number, scene, payNothing, left } = given
  // Every scene but "recharge" counts as "order" here. For a free order `payNothing` takes the
  // place of `payBalance`, so `takePayment` can settle it through the ordinary balance channel.
  const till = openTill({
    ...given, number: number || undefined, scene: scene === 'recharge' ? scene : 'order', ...(isFree(given) && { payBalance: payNothing }),
  }, definition)
  left?.addEventListener('abort', () => void till.leave())
  try {
    // The page may still show a paid order as unpaid.
    if (!till.isPaid()) await takePayment(popup, given, till)
  } catch (error) {
    if (isSameUser()) toast(failureText(error))
    return { status: 'fail' }
  }
  // If another user has logged in meanwhile, nothing is announced and the caller gets "cancel".
  return isSameUser() ? await reportOutcome(till, topPage() === page, given, definition) : { status: 'cancel' }
}

/**
 * A missing amount isn't free: `undefined <= 0` is false. Without `payNothing`, even 0 takes the
 * normal way.
 */
const isFree = ({ payNothing, amount }: PaymentRequest) => Boolean(payNothing) && amount <= 0

async function takePayment(popup: PaymentPopupRef, given: PaymentRequest, till: Till) {
  const request = withPreset(given)
  const { chosenChannelCode: channelCode, skipChannelSelect, hasHint } = request
  if (isFree(given)) {
    // `skipChannelSelect` also skips the password. The subtitle comes from `given`, so that one
    // from a preset can't push out the password prompt.
    const isConfirmed = skipChannelSelect || await confirmNothing(popup, { ...request, subtitle: given.subtitle })
    if (isConfirmed) await till.pay(getPaymentChannel('balance'))
  } else if (channelCode) await till.pay({ type: channelCode.toLowerCase(), channelCode, payChannel: payChannels.online }, { hasHint })
  else if (isWeixinMiniProgram) await payInPopup(popup, request, till)
  else await payInCashier(request, till)
}

/** `isHere` is false if the user has gone to another page meanwhile, which shows its own messages. */
async function reportOutcome(
  till: Till, isHere: boolean, given: PaymentRequest, definition: PaymentDefinition,
): Promise<PaymentOutcome> {
  // The order of these checks matters: a paid order is a success even if an earlier try failed,
  // and "cancel" remains only when no payment was begun.
  if (till.isPaid()) {
    const { paid } = till
    if (isHere) await (paid ? announcePayment(paid, definition, given) : showPaidToast())
    if (paid && given.isOther?.(paid)) return { status: 'cancel' }
    return { status: 'success', isFromBalance: paid?.way === 'balance' || undefined }
  }
  if (till.closedReason || till.failure) {
    toast(till.closedReason || till.failure)
    refreshTopPage()
    return { status: 'fail' }
  }
  if (till.payments.length) {
    // Stays silent if the result of even one payment is unknown; the outcome is "pending" all the
    // same.
    if (isHere && !till.payments.some(isResultUnknown)) toast(till.explainWait()!)
    return { status: 'pending' }
  }
  if (isHere) toast('已取消支付')
  return { status: 'cancel' }
}

function payInCashier(request: PaymentRequest, till: Till) {
  const { amount, title, webviewTitle, subtitle, timeLeft, paymentMethods, scene, channels, payBalance, onlineChannelCode } = request
  // The request's own list wins unless it is empty. The balance is added only if its channel is on
  // and `payBalance` exists; the set keeps a list that already has "balance" from showing it
  // twice.
  const online = paymentMethods?.length ? paymentMethods : scene === 'recharge' ? RECHARGE_ALLINPAY_METHODS : ALLINPAY_METHODS
  return openAllinpayCashier(till, {
    amount, title: title || webviewTitle, subtitle, timeLeft, selected: onlineChannelCode?.toLowerCase(),
    methods: channels?.balance && payBalance ? [...new Set([...online, 'balance'])] : online,
  })
}

/** The mini-program has no cashier, and WeChat is its only online channel. */
async function payInPopup(popup: PaymentPopupRef, request: PaymentRequest, till: Till) {
  const selection = await openPopup(popup, { ...request, onlineChannelCode: request.onlineChannelCode || 'WECHAT' })
  if (!selection) return
  const { payChannel, channelCode, passwordVerified } = selection
  const isOnline = payChannel === payChannels.online
  const type = isOnline ? channelCode.toLowerCase() : 'balance'
  // Online channels need no password here; anything else is paid as "balance" and only after the
  // password was right.
  if (isOnline || passwordVerified) await till.pay({ type, channelCode, payChannel })
  if (!isOnline || till.isOver()) return
  const failReason = till.failure || '支付结果确认中，请稍后再查看'
  // No failure means the result is still open. A failure text that begins with `cancelledText`
  // counts as the user's own cancelling, any other as "fail".
  const status = !till.failure ? 'pending' : failReason.startsWith(cancelledText) ? 'cancel' : 'fail'
  await push(buildPaymentResultUrl({ ...request, scene: 'order', payChannel: channelCode, status, failReason }))
}
