/*
 * Describes three GET calls, of which only the bridge config names its answer fields.
 */
import type { Calls } from '../../callSpec.ts'

export const calls: Calls = {
  'GET /app/webview-bridge/config': { answer: 'trustedOrigins version' },
  'GET /app/sso/getRedirectUrl': { query: { appId: 'text', redirect: 'text' } },
  'GET /app/sso/getTicket': { query: { appId: 'text' } },
}
