/** Asks for the payment password: on the overlay of each page, and over the pages that set a new one. */
import { back, pageStack, topPage, type Page } from '@/platform/pages'

export type PaymentPasswordMode = 'initialize' | 'changeByOldPassword' | 'resetBySms'

export interface PaymentPasswordResult {
  /** The password was right. Only this allows to spend something. */
  verified: boolean
  data?: object
  /** The password was set or changed meanwhile. That doesn't prove who the user is. */
  passwordChanged?: true
  mode?: PaymentPasswordMode
  status?: 'cancel' | 'busy' | 'navigate-failed'
}

type Listener = (result: PaymentPasswordResult) => void

export interface PaymentPasswordOptions {
  /** Shown when it is given. */
  amount?: number | string
  onVerified?: Listener
  onPasswordChanged?: Listener
  onCancel?: Listener
}

type Ask = (options?: PaymentPasswordOptions) => Promise<PaymentPasswordResult>

export interface PaymentPasswordOverlay {
  open: Ask
  /** Lets the user set a new password after an SMS code. */
  reset: Ask
  /** Closes the overlay without an answer. */
  close: () => void
}

const overlays: { page: Page, overlay: PaymentPasswordOverlay }[] = []

/** Registers the overlay of the page on top, and returns how to remove it. A `payment-password-overlay` does this by itself. */
export function registerPaymentPasswordOverlay(overlay?: PaymentPasswordOverlay | null) {
  const page = topPage()
  if (!page || !overlay) return () => {}
  const entry = { page, overlay }
  overlays.push(entry)
  return () => {
    const index = overlays.indexOf(entry)
    if (index >= 0) overlays.splice(index, 1)
  }
}

export const getPaymentPasswordOverlay = () => overlays.findLast(({ page }) => page.id === topPage()?.id)?.overlay

/** Asks for the payment password on the page shown, which holds a `payment-password-overlay`. */
export async function verifyPaymentPassword(options?: PaymentPasswordOptions) {
  const overlay = getPaymentPasswordOverlay()
  if (!overlay) throw new Error('当前页面暂不支持支付密码验证')
  return overlay.open(options)
}

export const requiresPointsPassword = ({ deductPoints }: { deductPoints?: number | string }) => Number(deductPoints) > 0

/** The proof of who the user is. One page checks it, the next one sets the new password with it. */
const credentials = { oldPassword: '', smsCode: '' }

const setCredentials = (own: Partial<typeof credentials>) => void Object.assign(credentials, { oldPassword: '', smsCode: '' }, own)
/** Takes the old password in its encrypted form. */
export const setPaymentPasswordOldPassword = (oldPassword: string) => setCredentials({ oldPassword })
export const setPaymentPasswordSmsCode = (smsCode: string) => setCredentials({ smsCode })
export const clearPaymentPasswordCredentials = () => setCredentials({})

export function getPaymentPasswordCredential(mode: PaymentPasswordMode) {
  if (mode === 'initialize') return true
  return mode === 'resetBySms' ? credentials.smsCode : credentials.oldPassword
}

/** A run that may lead over the password pages. */
export interface PaymentPasswordSession {
  /** The number of open pages, with the one that asks on top. */
  depth: number
  changed: (mode: PaymentPasswordMode) => void
  /** The password is set, and the page that asked is about to be told. */
  completed: boolean
}

let current: PaymentPasswordSession | undefined

export const isPaymentPasswordSessionActive = () => Boolean(current)

/** The password pages report to the latest run. */
export function startPaymentPasswordSession(changed: PaymentPasswordSession['changed']) {
  clearPaymentPasswordCredentials()
  return (current = { depth: pageStack.length, changed, completed: false })
}

export function endPaymentPasswordSession(session: PaymentPasswordSession) {
  if (session !== current) return
  current = undefined
  clearPaymentPasswordCredentials()
}

/** Leads back to the page that asked, and tells it of the new password. Returns false if no page has asked. */
export function completePaymentPasswordSession(mode: PaymentPasswordMode) {
  if (!current) return false
  const session = current
  session.completed = true
  endPaymentPasswordSession(session)
  void returnTo(session.depth).finally(() => session.changed(mode))
  return true
}

async function returnTo(depth: number) {
  if (pageStack.length > depth) await back(pageStack.length - depth)
}
