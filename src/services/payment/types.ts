import type { CreateAnswer } from './createAnswer'
import type { ChannelFlags, PayChannel, PaymentScene } from './paymentChannels'
import type { Place } from './telling'
import type { Purchase } from './till'

/** What a payment asks of the popup. */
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
  /** No list: the confirm button answers the online channel. */
  skipChannelSelect?: boolean
  /** Only the password, as for a payment from the balance. */
  passwordOnly?: boolean
  confirmButtonText?: string
}

/** How the user wants to pay. */
export interface PaymentSelection {
  payChannel: PayChannel
  channelCode: string
  name: string
  /** The user has proved the payment password, which balance and points need. */
  passwordVerified: boolean
}

/** The popup that every paying page holds. */
export interface PaymentPopup {
  /** Answers nothing when the user closes it or when it is opened anew. */
  open: (options: PaymentPopupOptions) => Promise<PaymentSelection | null>
}

/** What a page passes: its template reference, or the popup itself. */
export type PaymentPopupRef = { value?: PaymentPopup | null } | PaymentPopup | null | undefined

/** One payment. What it leaves out comes from the preset of its scene. */
export interface PaymentRequest extends Omit<PaymentPopupOptions, 'passwordOnly' | 'amount'>, Omit<Purchase, 'scene'>, Place {
  scene?: PaymentScene
  /** How to pay online, where the page itself lets the user choose: neither the cashier nor the popup asks again. */
  chosenChannelCode?: string
  /** Seconds until the order is given up, which the cashier counts down. */
  timeLeft?: number
  /** Orders what costs nothing, by the same road as a payment from the balance; its whole answer is needed. */
  payNothing?: () => Promise<CreateAnswer>
  /** The cashier's methods, in its order. */
  paymentMethods?: string[]
  /** Ends once the page is closed that takes the money: nobody waits for an answer any more. */
  left?: AbortSignal
}

export interface PaymentOutcome {
  /** "pending": the payment may still finish outside the app. */
  status: 'success' | 'fail' | 'cancel' | 'pending'
}
