/** The types of a payment that a page asks for, and of the popup that opens in the mini-program. */
import type { CreateAnswer } from './createAnswer'
import type { ChannelFlags, PayChannel, PaymentScene } from './paymentChannels'
import type { SuccessDisplay } from './announcePayment'
import type { Purchase } from './till'

export interface PaymentPopupOptions {
  amount?: number
  title?: string
  subtitle?: string
  channels?: Partial<ChannelFlags>
  balanceFirst?: boolean
  defaultPayChannel?: PayChannel
  fetchBalance?: () => Promise<{ balance?: number | string }>
  onlineChannelCode?: string
  skipChannelSelect?: boolean
  passwordOnly?: boolean
  confirmButtonText?: string
}

export interface PaymentSelection {
  payChannel: PayChannel
  channelCode: string
  name: string
  /** Payments from the balance or with points need the right password. */
  passwordVerified: boolean
}

export interface PaymentPopup {
  /** Returns nothing if the user closes the popup, or if it is opened again. */
  open: (options: PaymentPopupOptions) => Promise<PaymentSelection | null>
}

export type PaymentPopupRef = { value?: PaymentPopup | null } | PaymentPopup | null | undefined

export interface PaymentRequest
  extends Omit<PaymentPopupOptions, 'passwordOnly' | 'amount'>, Omit<Purchase, 'scene' | 'number'>, SuccessDisplay {
  /** The order's number, if the order exists before its payment. */
  number?: string
  scene?: PaymentScene
  /** If this channel is given, neither the cashier nor the popup opens. */
  chosenChannelCode?: string
  /** In seconds. */
  timeLeft?: number
  /** Completes an order that costs nothing. */
  payNothing?: () => Promise<CreateAnswer>
  paymentMethods?: string[]
  left?: AbortSignal
  /** The page has already told the user about the earlier payments without a result. */
  hasHint?: boolean
}

export interface PaymentOutcome {
  /** "pending": the payment may still finish outside the app. */
  status: 'success' | 'fail' | 'cancel' | 'pending'
  isFromBalance?: boolean
}
