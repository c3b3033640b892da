import type { CreateAnswer } from './createAnswer'
import type { ChannelFlags, PayChannel, PaymentScene } from './paymentChannels'
import type { SuccessDisplay } from './announcePayment'
import type { Purchase } from './till'

/** The choices that the popup offers for a payment. */
export interface PaymentPopupOptions {
  amount?: number
  title?: string
  subtitle?: string
  channels?: Partial<ChannelFlags>
  balanceFirst?: boolean
  defaultPayChannel?: PayChannel
  fetchBalance?: () => Promise<{ balance?: number | string }>
  /** The channel code of the row for online payment. */
  onlineChannelCode?: string
  /** The popup shows no list of channels. Its button confirms the online channel. */
  skipChannelSelect?: boolean
  /** Asks only for the password, as for a payment from the balance. */
  passwordOnly?: boolean
  confirmButtonText?: string
}

/** The user's choice in the popup. */
export interface PaymentSelection {
  payChannel: PayChannel
  channelCode: string
  name: string
  /** The user has entered the right payment password. Payments from the balance or with points need it. */
  passwordVerified: boolean
}

/** The payment popup of a page. Outside the mini-program, the popup only confirms orders that cost nothing. */
export interface PaymentPopup {
  /** Returns nothing if the user closes the popup, or if it is opened again. */
  open: (options: PaymentPopupOptions) => Promise<PaymentSelection | null>
}

/** The popup, or the page's template reference to it. */
export type PaymentPopupRef = { value?: PaymentPopup | null } | PaymentPopup | null | undefined

/** One payment. Missing fields come from the preset of its scene. */
export interface PaymentRequest extends Omit<PaymentPopupOptions, 'passwordOnly' | 'amount'>, Omit<Purchase, 'scene'>, SuccessDisplay {
  scene?: PaymentScene
  /** The online channel that the user has already chosen on the page, so that neither the cashier nor the popup opens. */
  chosenChannelCode?: string
  /** The seconds left to pay the order. The cashier counts them down. */
  timeLeft?: number
  /** Creates an order that costs nothing. The app treats this like a payment from the balance. */
  payNothing?: () => Promise<CreateAnswer>
  /** The types of the cashier's payment methods, in the order in which they show. */
  paymentMethods?: string[]
  /** Aborts when the page that has started the payment is closed. */
  left?: AbortSignal
}

export interface PaymentOutcome {
  /** "pending": the payment may still finish outside the app. */
  status: 'success' | 'fail' | 'cancel' | 'pending'
}
