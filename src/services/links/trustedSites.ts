/*
 * Keeps the list of sites whose pages count as trusted and answers whether an address belongs to
 * one. The list starts from storage or the built-in configuration, so checks work before the
 * server has answered. A refresh replaces it only with a list that is valid throughout, and stores
 * that for the next start. Callers that need the server's word first can wait for it, but only for
 * a limited time.
 */
import { shallowRef } from 'vue'
import { getBridgeConfig } from '@/api/trustedSites'
import { envConfig } from '@/envConfig'
import { originOf } from '@/platform/outsidePage/originOf'
import { getStorage, setStorage } from '@/platform/storage'
import { wait } from '@/platform/timers'
import { defaultPorts, normalizeTrustedOrigin } from '@/utils/trustedOrigin'
import { parseUrl } from '@/utils/urlQuery'

interface BridgeSecurityConfig {
  /** Each entry is an origin, a host with a port, an IP address or a domain. */
  trustedOrigins: string[]
  version: number
  enabledCount: number
  source: 'fallback' | 'cache' | 'remote'
}

/** If one entry is invalid, the whole list is ignored. */
function parseSecurityConfig(value: unknown, source: BridgeSecurityConfig['source']): BridgeSecurityConfig | undefined {
  // `Object()` lets null or a missing value be destructured, so an empty storage simply gives
  // undefined.
  const { trustedOrigins, version } = Object(value) as Record<string, unknown>
  if (!Array.isArray(trustedOrigins)) return undefined
  // Duplicates are removed after normalising, so "example.com" and "EXAMPLE.com" become one entry.
  // An invalid entry becomes undefined, which the next line looks for.
  const origins = [...new Set(trustedOrigins.map(normalizeTrustedOrigin))]
  if (origins.includes(undefined)) return undefined
  return { trustedOrigins: origins as string[], version: Number(version) || 0, enabledCount: origins.length, source }
}

/** Each server has its own key, so that the lists of different servers don't mix. */
const storageKey = `webview_bridge_security_${[...envConfig.BASE_URL]
  .reduce((hash, letter) => (Math.imul(hash, 31) + letter.charCodeAt(0)) >>> 0, 0).toString(36)}`

/**
 * The last resort if even the built-in list is invalid: no site is trusted.
 */
const fallback: BridgeSecurityConfig = { trustedOrigins: [], version: 0, enabledCount: 0, source: 'fallback' }

/**
 * The stored list is parsed again like any other, so a damaged one gives way to the built-in list.
 */
const current = shallowRef(parseSecurityConfig(getStorage(storageKey), 'cache')
  ?? parseSecurityConfig({ trustedOrigins: envConfig.WEBVIEW_BRIDGE_TRUSTED_ORIGINS }, 'fallback')
  ?? fallback)
let refreshing: Promise<BridgeSecurityConfig> | undefined
/**
 * True once a request has ended, even in failure, so that later pages don't wait again.
 */
let isAsked = false

const contentOf = ({ trustedOrigins, version }: BridgeSecurityConfig) => [version, ...trustedOrigins].join('\n')

/**
 * `source` isn't stored, because at the next start the same list counts as "cache".
 */
function apply(config: BridgeSecurityConfig) {
  current.value = config
  const { trustedOrigins, version, enabledCount } = config
  setStorage(storageKey, { trustedOrigins, version, enabledCount })
}

/**
 * Never rejects: after a failure, the current list stays in force and is returned.
 */
async function refresh(onlyIfChanged: boolean) {
  try {
    const candidate = parseSecurityConfig((await getBridgeConfig()).data, 'remote')
    if (!candidate) throw new Error('远程安全配置格式无效')
    // A fallback list is replaced even by equal content, so that it gets stored and its source
    // becomes "remote".
    if (!onlyIfChanged || current.value.source === 'fallback' || contentOf(candidate) !== contentOf(current.value)) apply(candidate)
  } catch (error) {
    console.warn('[webviewBridge] 获取安全配置失败，继续使用缓存或内置兜底:', error)
  }
  refreshing = undefined
  isAsked = true
  return current.value
}

/**
 * Calls made during a request share its promise, so the first caller's `onlyIfChanged` decides for
 * all of them.
 */
export const refreshBridgeSecurityConfig = (onlyIfChanged: boolean) => (refreshing ??= refresh(onlyIfChanged))
export const loadBridgeSecurityConfig = () => refreshBridgeSecurityConfig(false)

/** Subdomains of trusted sites are trusted too, but uploaded files and addresses with a user name never are. */
export function isTrustedPageUrl(address: string) {
  const page = parseUrl(originOf(address))
  // The user name has to be read from the full address, since an origin doesn't contain one.
  const { username, password } = parseUrl(address) ?? {}
  if (!page || username || password) return false
  const { origin, protocol, hostname, port } = page
  const host = `${hostname}:${port || defaultPorts[`${protocol}//`]}`
  // The dot before the entry matters: "example.com" covers "a.example.com" but not
  // "badexample.com". Entries with a scheme or a port match only exactly.
  return current.value.trustedOrigins.some(entry => [origin, host, hostname].includes(entry) || hostname.endsWith(`.${entry}`))
}

/** In ms. */
const longestWait = 2500

/**
 * Returns at once if a stored or remote list is in use and no refresh is running. The time limit
 * doesn't cancel the request, so a late answer still updates the list.
 */
export async function waitForSecurityConfig() {
  if (!refreshing && (isAsked || current.value.source !== 'fallback')) return
  await Promise.race([refreshing ?? loadBridgeSecurityConfig(), wait(longestWait)])
}
