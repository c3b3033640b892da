import { onScopeDispose } from 'vue'
import { createEvents } from './events'

/** Each feature adds its own events: `declare module '@/platform/appEvents' { interface AppEvents { … } }`. */
export interface AppEvents {
  /** Community activities may have changed, so the pages that show them reload. */
  refresh: () => void
  refreshHomeMessages: () => void
  /** The user has pulled down the home page to load it again. */
  onRefreshHomeData: () => void
  onShowEmit: () => void
  openPersonalQrCode: () => void
  onPaymentReceived: (payment: { text?: string, content?: string }) => void
  selectHouse: (doorText: string, houseId: string) => void
  selectSpace: (name: string, id: string) => void
  /** `couponId` is empty if the user has chosen no coupon. */
  selectFeeCoupon: (couponId: string, deduction: number) => void
  selectProcess: (process: { id: string, name: string }) => void
  aiAddressSelected: (
    answer: { content: string, selectedFieldData: Record<string, string> }, asked: { conversationId: string, isGuide?: string },
  ) => void
  orderUpdated: (change: { orderId: string }) => void
  /** A listener returns true if it asks the user to sign in. */
  sessionExpired: () => boolean
  /** Another user has signed in, or the user has signed out. The store already holds the new state. */
  userChanged: () => unknown
  /** The user's session had ended, and they have signed in again. */
  userReturned: () => void
  /** Somebody wants to sign in with a phone number that isn't registered. */
  userUnknown: () => void
  communityMissing: () => void
  /** The current house isn't the user's any more. The store already holds the house that takes its place, if there is one. */
  houseLost: (house: { id?: string, communityName?: string, doorNumber?: string, approvalStatus?: string }) => void
  pointsUpdated: () => void
}

export const appEvents = createEvents<AppEvents>()

export function onAppEvent<Name extends keyof AppEvents>(name: Name, listener: AppEvents[Name]) {
  onScopeDispose(appEvents.on(name, listener))
}
