import type { BridgeInvoke } from './protocol'

/** What a capability learns of the page that calls it. */
export interface BridgeContext {
  /** The origin that sent the call, as the browser tells it. */
  origin: string
  nav: WebviewNav
  setNavbarTitle: (title: string) => void
  emitEvent: (event: string, data?: object) => void
  /** Runs when that page has gone, or has moved on to another document. */
  addCleanup: (cleanup: () => void) => void
}

export interface WebviewNav {
  /** Only who asks from the site at the address that was opened learns it: others' tokens may be in it. */
  getState: (origin: string) => object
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
  handler: (params: BridgeParams, context: BridgeContext) => unknown
}

const capabilities = new Map<string, BridgeCapability>()

export const defineCapability = (capability: BridgeCapability) => void capabilities.set(capability.method, capability)
export const getCapability = (method: string) => capabilities.get(method)
export const listCapabilityMethods = () => [...capabilities.keys()]
