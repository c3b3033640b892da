/** What a page's `unified-payment-popup` is asked, and what the user answers there. */
import type { ChannelFlags } from './paymentChannels'

export interface PaymentPopupOptions {
  /** Yuan. */
  amount?: number
  title?: string
  subtitle?: string
  channels?: Partial<ChannelFlags>
  balanceFirst?: boolean
  /** The channel chosen at first, as long as it can be. */
  defaultPayChannel?: number
  fetchBalance?: () => Promise<{ balance?: number | string }>
  onlineChannelCode?: string
  /** Nothing to choose: the user only confirms the online payment. */
  skipChannelSelect?: boolean
  /** Asks for the payment password and nothing else. */
  passwordOnly?: boolean
  confirmButtonText?: string
}

export interface PaymentSelection {
  payChannel: number
  channelCode: string
  name: string
  /** The server has accepted the payment password. */
  passwordVerified: boolean
}

export interface PaymentPopup {
  /** Answers nothing when the user gives up. */
  open: (options?: PaymentPopupOptions) => Promise<PaymentSelection | null>
}
