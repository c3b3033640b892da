/** Decides which outside pages the app trusts: by the server's list, or else by the stored one or the app's own. */
import { shallowRef } from 'vue'
import { getBridgeConfig } from '@/api/trustedSites'
import { envConfig } from '@/envConfig'
import { originOf } from '@/platform/outsidePage/originOf'
import { getStorage, setStorage } from '@/platform/storage'
import { wait } from '@/platform/timers'
import { defaultPorts, normalizeTrustedOrigin } from '@/utils/trustedOrigin'
import { parseUrl } from '@/utils/urlQuery'

interface BridgeSecurityConfig {
  /** Full origins, hosts with a port, addresses and domains. */
  trustedOrigins: string[]
  version: number
  enabledCount: number
  source: 'fallback' | 'cache' | 'remote'
}

/** A list with one bad entry isn't used at all. */
function parseSecurityConfig(value: unknown, source: BridgeSecurityConfig['source']): BridgeSecurityConfig | undefined {
  const { trustedOrigins, version } = Object(value) as Record<string, unknown>
  if (!Array.isArray(trustedOrigins)) return undefined
  const origins = [...new Set(trustedOrigins.map(normalizeTrustedOrigin))]
  if (origins.includes(undefined)) return undefined
  return { trustedOrigins: origins as string[], version: Number(version) || 0, enabledCount: origins.length, source }
}

/** Each server's list is kept apart. */
const storageKey = `webview_bridge_security_${[...envConfig.BASE_URL]
  .reduce((hash, letter) => (Math.imul(hash, 31) + letter.charCodeAt(0)) >>> 0, 0).toString(36)}`

const fallback: BridgeSecurityConfig = { trustedOrigins: [], version: 0, enabledCount: 0, source: 'fallback' }

const current = shallowRef(parseSecurityConfig(getStorage(storageKey), 'cache')
  ?? parseSecurityConfig({ trustedOrigins: envConfig.WEBVIEW_BRIDGE_TRUSTED_ORIGINS }, 'fallback')
  ?? fallback)
let refreshing: Promise<BridgeSecurityConfig> | undefined
/** Whether the server has been asked since the start, with or without success. */
let isAsked = false

const contentOf = ({ trustedOrigins, version }: BridgeSecurityConfig) => [version, ...trustedOrigins].join('\n')

function apply(config: BridgeSecurityConfig) {
  current.value = config
  const { trustedOrigins, version, enabledCount } = config
  setStorage(storageKey, { trustedOrigins, version, enabledCount })
}

async function refresh(onlyIfChanged: boolean) {
  try {
    const candidate = parseSecurityConfig((await getBridgeConfig()).data, 'remote')
    if (!candidate) throw new Error('远程安全配置格式无效')
    if (!onlyIfChanged || current.value.source === 'fallback' || contentOf(candidate) !== contentOf(current.value)) apply(candidate)
  } catch (error) {
    console.warn('获取安全配置失败，继续使用缓存或内置兜底:', error)
  }
  refreshing = undefined
  isAsked = true
  return current.value
}

/** Loads the list and returns the present one, also if the server fails. Calls at the same time share one answer. */
export const refreshBridgeSecurityConfig = (onlyIfChanged: boolean) => (refreshing ??= refresh(onlyIfChanged))
export const loadBridgeSecurityConfig = () => refreshBridgeSecurityConfig(false)

/** Whether an address belongs to a trusted site. A domain includes its subdomains. */
export function isTrustedPageUrl(address: string) {
  const page = parseUrl(originOf(address))
  if (!page) return false
  const { origin, protocol, hostname, port } = page
  const host = `${hostname}:${port || defaultPorts[`${protocol}//`]}`
  return current.value.trustedOrigins.some(entry => [origin, host, hostname].includes(entry) || hostname.endsWith(`.${entry}`))
}

const patience = 2500

/** Waits for the server's list right after the start, but only briefly. */
export async function waitForSecurityConfig() {
  if (!refreshing && (isAsked || current.value.source !== 'fallback')) return
  await Promise.race([refreshing ?? loadBridgeSecurityConfig(), wait(patience)])
}
