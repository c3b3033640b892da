import { onScopeDispose } from 'vue'
import { createEvents } from './events'

/**
 * Events between parts of the app that don't import each other. If an event needs the types of a feature, the feature declares it:
 * `declare module '@/platform/appEvents' { interface AppEvents { … } }`.
 */
export interface AppEvents {
  /** Lists load again. */
  refresh: () => void
  /** The home's messages, shown again. */
  refreshHomeMessages: () => void
  /** The home was pulled down. */
  onRefreshHomeData: () => void
  /** The network is back. */
  onShowEmit: () => void
  openPersonalQrCode: () => void
  /** A push message says that a payment has come in. The text is read aloud. */
  onPaymentReceived: (payment: { text?: string, content?: string }) => void
  /** The room that the user picked in the tree of a community's buildings. */
  selectHouse: (doorText: string, houseId: string) => void
  /** The space that the user picked in a community's car parks. */
  selectSpace: (name: string, id: string) => void
  /** The coupon that the user picked for property fees, or none, and what it takes off. */
  selectFeeCoupon: (couponId: string, deduction: number) => void
  /** The process that the user picked for a form to refer to. */
  selectProcess: (process: { id: string, name: string }) => void
  /** The address that the user has entered for the assistant: what they say, its fields, and in which conversation. */
  aiAddressSelected: (
    answer: { content: string, selectedFieldData: Record<string, string> }, asked: { conversationId: string, isGuide?: string },
  ) => void
  /** A sample order was cancelled. */
  orderUpdated: (change: { orderId: string }) => void
  /** The service no longer knows the token. True answers that the user is being asked to sign in again. */
  sessionExpired: () => boolean
  /** Another user has signed in, or the user has signed out. The store already holds the new state. */
  userChanged: () => unknown
  /** The user, whose session had ended, has signed in again: what it has stopped can go on. */
  userReturned: () => void
  /** The number with which somebody wants to sign in isn't registered. */
  userUnknown: () => void
  /** The user has signed in, but has neither a house nor a community. */
  communityMissing: () => void
  /** The practice quiz has given points. */
  pointsUpdated: () => void
}

export const appEvents = createEvents<AppEvents>()

/** Listens for as long as the component lives. */
export function onAppEvent<Name extends keyof AppEvents>(name: Name, listener: AppEvents[Name]) {
  onScopeDispose(appEvents.on(name, listener))
}
