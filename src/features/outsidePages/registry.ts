import type { ModalAnswer, ModalOptions, ToastOptions } from '@/platform/dialogs'
import type { BridgeInvoke } from './protocol'

/** What a capability knows about the page that calls it, and can do there. */
export interface BridgeContext {
  /** The origin that sent the call, as the browser tells it. */
  origin: string
  isInView: () => Promise<boolean>
  /** The same, but waits until no dialog is open and the user has had time to leave the page. */
  isFree: () => Promise<boolean>
  /** `toast` and `modal` cover only the calling page. */
  toast: (options: ToastOptions) => void
  modal: (options: ModalOptions) => Promise<ModalAnswer>
  nav: WebviewNav
  setNavbarTitle: (title: string) => void
  emitEvent: (event: string, data?: object) => void
  /** The cleanup runs when the document is left, or only when the whole site is left. */
  addCleanup: (cleanup: () => void, of: 'document' | 'site') => void
}

interface WebviewNav {
  getState: (context: BridgeContext) => object
  back: () => object
  forward: () => object
  reload: () => object
  close: () => Promise<object>
}

export type BridgeParams = NonNullable<BridgeInvoke['params']>

export interface BridgeCapability {
  method: string
  /** Who may call it: anybody, a signed-in user, or a signed-in user on a trusted page. */
  level: 'public' | 'login' | 'trusted'
  /** Only one call of this method runs at a time in the whole app. */
  single?: boolean
  /** The capability shows something over the whole app, or leads to another page. */
  covers?: boolean
  /** Simultaneous calls of one site run once, and share the answer. */
  shared?: boolean
  /** The capability also works while the calling page is covered, since the user sees nothing of it. */
  unseen?: boolean
  handler: (params: BridgeParams, context: BridgeContext) => unknown
}

const capabilities = new Map<string, BridgeCapability>()

export const defineCapability = (capability: BridgeCapability) => void capabilities.set(capability.method, capability)
export const getCapability = (method: string) => capabilities.get(method)
export const listCapabilityMethods = () => [...capabilities.keys()]
