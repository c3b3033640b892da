/** Asks for the payment password on the present page, and connects this page with the pages that set a new password. */
import { back, pageStack, topPage, type Page } from '@/platform/pages'

export type PaymentPasswordMode = 'initialize' | 'changeByOldPassword' | 'resetBySms'

export interface PaymentPasswordResult {
  /** The user has entered the right password. Nothing may be paid without this. */
  verified: boolean
  data?: object
  /** The user has set or changed the password. They still have to enter it before they pay. */
  passwordChanged?: true
  mode?: PaymentPasswordMode
  status?: 'cancel' | 'busy' | 'navigate-failed'
}

type Listener = (result: PaymentPasswordResult) => void

export interface PaymentPasswordOptions {
  /** The amount to pay. The overlay shows it if it is given. */
  amount?: number | string
  onVerified?: Listener
  onPasswordChanged?: Listener
  onCancel?: Listener
}

type Ask = (options?: PaymentPasswordOptions) => Promise<PaymentPasswordResult>

export interface PaymentPasswordOverlay {
  open: Ask
  /** Lets the user confirm an SMS code and then set a new password. */
  reset: Ask
  /** Closes the overlay without an answer. */
  close: () => void
}

const overlays: { page: Page, overlay: PaymentPasswordOverlay }[] = []

/** Registers the overlay of the present page, and returns a function that removes the overlay. */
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

/** Asks for the payment password on the page shown. The page must contain a `payment-password-overlay`. */
export async function verifyPaymentPassword(options?: PaymentPasswordOptions) {
  const overlay = getPaymentPasswordOverlay()
  if (!overlay) throw new Error('当前页面暂不支持支付密码验证')
  return overlay.open(options)
}

export const requiresPointsPassword = ({ deductPoints }: { deductPoints?: number | string }) => Number(deductPoints) > 0

/** The old password or the SMS code that the user has entered, which the next page needs to set the new password. */
const credentials = { oldPassword: '', smsCode: '' }

const setCredentials = (given: Partial<typeof credentials>) => void Object.assign(credentials, { oldPassword: '', smsCode: '' }, given)
/** Stores the old password, which must already be encrypted. */
export const setPaymentPasswordOldPassword = (oldPassword: string) => setCredentials({ oldPassword })
export const setPaymentPasswordSmsCode = (smsCode: string) => setCredentials({ smsCode })
export const clearPaymentPasswordCredentials = () => setCredentials({})

export function getPaymentPasswordCredential(mode: PaymentPasswordMode) {
  // The first password can be set without a credential.
  if (mode === 'initialize') return true
  return mode === 'resetBySms' ? credentials.smsCode : credentials.oldPassword
}

/** The user's way from a page that needs the payment password, through the password pages, and back. */
export interface PaymentPasswordSession {
  /** The number of open pages at the start. The page that needs the password is the last of them. */
  depth: number
  changed: (mode: PaymentPasswordMode) => void
  /** True once the user has set a new password. If they come back without one, they have cancelled. */
  completed: boolean
}

let current: PaymentPasswordSession | undefined

export const isPaymentPasswordSessionActive = () => Boolean(current)

/** Starts a session. The password pages report to the latest one. */
export function startPaymentPasswordSession(changed: PaymentPasswordSession['changed']) {
  clearPaymentPasswordCredentials()
  return (current = { depth: pageStack.length, changed, completed: false })
}

export function endPaymentPasswordSession(session: PaymentPasswordSession) {
  if (session !== current) return
  current = undefined
  clearPaymentPasswordCredentials()
}

/**
 * Goes back to the page that needs the password, and tells the page that there is a new one. Returns false if no page has asked for this.
 */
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
