/*
 * Shapes what passes between the app and an outside page: calls, callbacks, events, failures, and
 * the query that tells a page about its host. A callback carries the id of its call, while an
 * event has none, since no call asked for it.
 */
import { envConfig } from '@/envConfig'

export const CV_BRIDGE_VERSION = '1.0.0'

type BridgeErrorCode =
  'NOT_SUPPORTED' | 'INVALID_PARAMS' | 'NO_AUTH' | 'NO_PERMISSION' | 'CANCELLED' | 'BUSY' | 'TIMEOUT' | 'INTERNAL'

export interface BridgeError {
  /**
   * Wider than the bridge's own codes, because `toBridgeError` passes on whatever code a failure
   * brings.
   */
  code: BridgeErrorCode | string | number
  msg: string
}

export interface BridgeInvoke {
  v?: unknown
  type?: unknown
  id?: string
  method: string
  params?: Record<string, unknown>
}

export type Outcome = { ok: true, data: object } | { ok: false, error: BridgeError }

export const createBridgeError = (code: BridgeErrorCode, msg: string): BridgeError => ({ code, msg })
/**
 * The outcome is spread, so `ok` and `data` or `error` stand beside the id: `{ v: 1, type:
 * 'callback', id, ok: true, data }`.
 */
export const createCallbackMessage = (id: string, outcome: Outcome) => ({ v: 1, type: 'callback', id, ...outcome })
export const createEventMessage = (event: string, data: object = {}) => ({ v: 1, type: 'event', event, data })

/** An outside page gets only the code and the text of a failure. */
export function toBridgeError(failure: unknown): BridgeError {
  // `Object` lets even a thrown `null` be read; like a thrown string, it ends as INTERNAL with the
  // fallback text.
  const { code, msg, errMsg, message } = Object(failure) as Record<string, unknown>
  const text = String(msg || errMsg || message || '') || '内部错误'
  return { code: (code as string) || 'INTERNAL', msg: text }
}

const { WEBVIEW_BRIDGE_APP_CODE, WEBVIEW_BRIDGE_APP_NAME } = envConfig
export const appIdentity = { appCode: WEBVIEW_BRIDGE_APP_CODE.trim(), appName: WEBVIEW_BRIDGE_APP_NAME.trim() }

export const hostQuery = {
  cv_host_platform: 'app',
  cv_pay_bridge: '1',
  cv_bridge_version: CV_BRIDGE_VERSION,
  cv_app_code: appIdentity.appCode,
  cv_app_name: appIdentity.appName,
}
