import type { ModalAnswer, ModalOptions, ToastOptions } from '@/platform/dialogs'
import type { BridgeInvoke } from './protocol'

/** What a capability learns of the page that calls it. */
export interface BridgeContext {
  /** The origin that sent the call, as the browser tells it. */
  origin: string
  isInView: () => Promise<boolean>
  /** The same, once nothing has lain over the page for a moment in which the user could leave it. */
  isFree: () => Promise<boolean>
  /** These two lie over the page that speaks, and nothing else. */
  toast: (options: ToastOptions) => void
  modal: (options: ModalOptions) => Promise<ModalAnswer>
  nav: WebviewNav
  setNavbarTitle: (title: string) => void
  emitEvent: (event: string, data?: object) => void
  /** Runs when that document has gone, or only when the page has left the whole site. */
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
  /** At most one call of it runs in the whole app. */
  single?: boolean
  /** Shows something over the whole app, or leads elsewhere. */
  covers?: boolean
  /** Its calls of one site at the same time are one. */
  shared?: boolean
  /** Also runs while another page covers the one that calls: it shows nothing, moves nothing and asks nobody. */
  unseen?: boolean
  handler: (params: BridgeParams, context: BridgeContext) => unknown
}

const capabilities = new Map<string, BridgeCapability>()

export const defineCapability = (capability: BridgeCapability) => void capabilities.set(capability.method, capability)
export const getCapability = (method: string) => capabilities.get(method)
export const listCapabilityMethods = () => [...capabilities.keys()]
