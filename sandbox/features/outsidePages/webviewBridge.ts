/*
 * Answers the bridge config with the request's own origin in `trustedOrigins`.
 */
import type { Sandbox } from '../../http.ts'

export function webviewBridge({ get }: Sandbox) {
  get('/app/webview-bridge/config', ({ origin }) => ({ trustedOrigins: [origin], version: 1 }))
}
