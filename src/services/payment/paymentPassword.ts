/** Asks for the payment password, and keeps what the user has entered while they set a new one. */
import { back, pageStack, topPage, type Page } from '@/platform/pages'

export type PaymentPasswordMode = 'initialize' | 'changeByOldPassword' | 'resetBySms'

export interface PaymentPasswordResult {
  /** True only if the user has entered the right password. */
  verified: boolean
  data?: object
  /** True if the user has just changed the password. They must enter the new one before they pay. */
  passwordChanged?: true
  mode?: PaymentPasswordMode
  status?: 'cancel' | 'busy' | 'navigate-failed'
}

type Listener = (result: PaymentPasswordResult) => void

export interface PaymentPasswordOptions {
  amount?: number | string
  onVerified?: Listener
  onPasswordChanged?: Listener
  onCancel?: Listener
}

type Ask = (options?: PaymentPasswordOptions) => Promise<PaymentPasswordResult>

export interface PaymentPasswordOverlay {
  open: Ask
  reset: Ask
  close: () => void
}

/**
 * Several pages of the stack can have an entry at once, so each overlay is kept with the page that
 * was on top when it registered.
 */
const overlays: { page: Page, overlay: PaymentPasswordOverlay }[] = []

/**
 * Returns the function that takes the entry out again. Without a page or an overlay nothing is
 * registered, and that function does nothing.
 */
export function registerPaymentPasswordOverlay(overlay?: PaymentPasswordOverlay | null) {
  const page = topPage()
  if (!page || !overlay) return () => {}
  const entry = { page, overlay }
  overlays.push(entry)
  return () => {
    // Looked up at removal, because other entries may have gone meanwhile; a second call finds
    // nothing and changes nothing.
    const index = overlays.indexOf(entry)
    if (index >= 0) overlays.splice(index, 1)
  }
}

/**
 * The page is compared at the time of the call, so an overlay on a covered page isn't found. If
 * one page has registered several, the latest counts.
 */
export const getPaymentPasswordOverlay = () => overlays.findLast(({ page }) => page.id === topPage()?.id)?.overlay

/** The page must contain a `payment-password-overlay`. */
export async function verifyPaymentPassword(options?: PaymentPasswordOptions) {
  const overlay = getPaymentPasswordOverlay()
  if (!overlay) throw new Error('当前页面暂不支持支付密码验证')
  return overlay.open(options)
}

/**
 * A missing or unreadable number becomes NaN, which isn't above 0, so no password is asked for;
 * "5" gives true.
 */
export const requiresPointsPassword = ({ deductPoints }: { deductPoints?: number | string }) => Number(deductPoints) > 0

const credentials = { oldPassword: '', smsCode: '' }

/**
 * Resets both fields before it takes the given one, so an old password and an SMS code are never
 * held together.
 */
const setCredentials = (given: Partial<typeof credentials>) => void Object.assign(credentials, { oldPassword: '', smsCode: '' }, given)
/** The old password must already be encrypted. */
export const setPaymentPasswordOldPassword = (oldPassword: string) => setCredentials({ oldPassword })
export const setPaymentPasswordSmsCode = (smsCode: string) => setCredentials({ smsCode })
export const clearPaymentPasswordCredentials = () => setCredentials({})

/**
 * Setting a first password needs no earlier proof, hence plain `true`; the other modes get back
 * what was stored for them.
 */
export function getPaymentPasswordCredential(mode: PaymentPasswordMode) {
  if (mode === 'initialize') return true
  return mode === 'resetBySms' ? credentials.smsCode : credentials.oldPassword
}

export interface PaymentPasswordSession {
  depth: number
  changed: (mode: PaymentPasswordMode) => void
  /**
   * Stays true on the session object after it has ended, which tells a finished session from one
   * that was given up.
   */
  completed: boolean
}

let current: PaymentPasswordSession | undefined

export const isPaymentPasswordSessionActive = () => Boolean(current)

/**
 * Remembers how many pages are open now: begun at 3 and completed at 5, the session goes back 2. A
 * session still running is replaced.
 */
export function startPaymentPasswordSession(changed: PaymentPasswordSession['changed']) {
  clearPaymentPasswordCredentials()
  return (current = { depth: pageStack.length, changed, completed: false })
}

export function endPaymentPasswordSession(session: PaymentPasswordSession) {
  // An earlier session that ends late must not wipe the credentials of the one that replaced it.
  if (session !== current) return
  current = undefined
  clearPaymentPasswordCredentials()
}

/**
 * Ends the session before going back, so a second call returns false. `changed` waits for the way
 * back and runs even if that fails.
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
