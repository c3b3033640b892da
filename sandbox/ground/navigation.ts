/*
 * Answers the app's question about its navigation with the app's own default settings.
 */
import { defaultNavigationConfig } from '../../src/services/session/pageAccessRules.ts'
import type { Sandbox } from '../http.ts'

export function navigation({ get }: Sandbox) {
  get('/app/navigation/config', () => ({ ...defaultNavigationConfig, version: 1, enabledCount: 37 }))
}
