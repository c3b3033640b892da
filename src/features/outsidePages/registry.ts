import type { ModalAnswer, ModalOptions, ToastOptions } from '@/platform/dialogs'
import type { BridgeInvoke } from './protocol'

export interface BridgeContext {
  /** The origin comes from the browser, so the page can't fake it. */
  origin: string
  isInView: () => Promise<boolean>
  isFree: () => Promise<boolean>
  /** `toast` and `modal` cover only the calling page. */
  toast: (options: ToastOptions) => void
  modal: (options: ModalOptions) => Promise<ModalAnswer>
  nav: WebviewNav
  setNavbarTitle: (title: string) => void
  emitEvent: (event: string, data?: object) => void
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
  /** "public" allows every page, "login" needs a signed-in user, and "trusted" needs a signed-in user and a trusted page. */
  level: 'public' | 'login' | 'trusted'
  /** Only one call of this method runs at a time in the whole app. */
  single?: boolean
  /** The capability shows something over the whole app, or leads to another page. */
  covers?: boolean
  /** If a site repeats the call while the first one is running, both get the same answer. */
  shared?: boolean
  /** The capability also works while another page of the app covers the calling page. */
  evenCovered?: boolean
  handler: (params: BridgeParams, context: BridgeContext) => unknown
}

const capabilities = new Map<string, BridgeCapability>()

export const defineCapability = (capability: BridgeCapability) => void capabilities.set(capability.method, capability)
export const getCapability = (method: string) => capabilities.get(method)
export const listCapabilityMethods = () => [...capabilities.keys()]
