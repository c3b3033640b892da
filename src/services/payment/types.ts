import type { CreateAnswer } from './createAnswer'
import type { ChannelFlags, PayChannel, PaymentScene } from './paymentChannels'
import type { Place } from './telling'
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
  /** The code of the online row. */
  onlineChannelCode?: string
  /** Shows no list: the confirm button chooses the online channel. */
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
  /** The payment password was right. Balance and points need it. */
  passwordVerified: boolean
}

/** The payment popup. Every page that takes money has one. */
export interface PaymentPopup {
  /** Returns nothing if the user closes the popup, or if it is opened again. */
  open: (options: PaymentPopupOptions) => Promise<PaymentSelection | null>
}

/** The popup, or the page's template reference to it. */
export type PaymentPopupRef = { value?: PaymentPopup | null } | PaymentPopup | null | undefined

/** One payment. Missing fields come from the preset of its scene. */
export interface PaymentRequest extends Omit<PaymentPopupOptions, 'passwordOnly' | 'amount'>, Omit<Purchase, 'scene'>, Place {
  scene?: PaymentScene
  /** The online channel, if the user has chosen it on the page: the cashier and the popup don't open then. */
  chosenChannelCode?: string
  /** Seconds until the order is given up, which the cashier counts down. */
  timeLeft?: number
  /** Makes an order that costs nothing. It goes the same way as a payment from the balance. */
  payNothing?: () => Promise<CreateAnswer>
  /** The cashier's methods, in its order. */
  paymentMethods?: string[]
  /** Aborts when the page that takes the money is closed: nobody waits for an answer any more. */
  left?: AbortSignal
}

export interface PaymentOutcome {
  /** "pending": the payment may still finish outside the app. */
  status: 'success' | 'fail' | 'cancel' | 'pending'
}
