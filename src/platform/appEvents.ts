import { onScopeDispose } from 'vue'
import { createEvents } from './events'

/**
 * Events between parts of the app that don't import each other. A feature declares the events that need its types:
 * `declare module '@/platform/appEvents' { interface AppEvents { … } }`.
 */
export interface AppEvents {
  /** An activity may have changed, so the pages that show it load again. */
  refresh: () => void
  /** Tells the home to load the user's messages again. */
  refreshHomeMessages: () => void
  /** The user has pulled the home down to load it again. */
  onRefreshHomeData: () => void
  /** The network is back, and the home has loaded its modules again. */
  onShowEmit: () => void
  /** Tells the home to show the user's personal QR code. */
  openPersonalQrCode: () => void
  /** A push message reports that somebody has paid. Its text is read aloud. */
  onPaymentReceived: (payment: { text?: string, content?: string }) => void
  /** The room that the user picked in the tree of a community's buildings. */
  selectHouse: (doorText: string, houseId: string) => void
  /** The space that the user picked in a community's car parks. */
  selectSpace: (name: string, id: string) => void
  /** The user has picked a coupon for property fees, or none. `deduction` is the amount of the discount. */
  selectFeeCoupon: (couponId: string, deduction: number) => void
  /** The user has picked another process, to link it in a form. */
  selectProcess: (process: { id: string, name: string }) => void
  /** The user has entered an address for the assistant. `answer` contains the address, and `asked` names the conversation. */
  aiAddressSelected: (
    answer: { content: string, selectedFieldData: Record<string, string> }, asked: { conversationId: string, isGuide?: string },
  ) => void
  /** A sample order was cancelled. */
  orderUpdated: (change: { orderId: string }) => void
  /** The user has to sign in, because there is no valid token. A listener returns true if it asks the user to do so. */
  sessionExpired: () => boolean
  /** Another user has signed in, or the user has signed out. The store already holds the new state. */
  userChanged: () => unknown
  /** The user's session had ended, and they have signed in again. Work that had stopped can go on. */
  userReturned: () => void
  /** Somebody wants to sign in with a phone number that isn't registered. */
  userUnknown: () => void
  /** The user has signed in, but has neither a house nor a community. */
  communityMissing: () => void
  /** The user has sent answers in the practice quiz, which may have given points. */
  pointsUpdated: () => void
}

export const appEvents = createEvents<AppEvents>()

/** Listens to an event until the component is removed. */
export function onAppEvent<Name extends keyof AppEvents>(name: Name, listener: AppEvents[Name]) {
  onScopeDispose(appEvents.on(name, listener))
}
