/** The interface of cv-bridge-sdk.js for typed pages. */
interface CvBridgeCore {
  version: string
  /** Rejects with {code, msg}. */
  invoke: <Data = Record<string, unknown>>(method: string, params?: object, options?: { timeout?: number }) => Promise<Data>
  ready: (callback: () => void) => void
  isSupported: () => boolean
  /** Answers how to stop listening. */
  on: (event: string, handler: (data: Record<string, unknown>) => void) => () => void
}

declare const CvBridge: Pick<CvBridgeCore, 'version' | 'invoke'> & {
  ready: () => Promise<CvBridgeCore>
  getBridge: () => CvBridgeCore
  isInAppHost: () => boolean
}
