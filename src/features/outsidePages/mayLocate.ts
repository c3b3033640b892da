import { getStorage, setStorage } from '@/platform/storage'
import { isTrustedPageUrl, waitForSecurityConfig } from '@/services/links/trustedSites'
import { ownKey } from '@/store/ownKey'
import type { BridgeContext } from './registry'

/** A refusal holds until the site is left, so that who meant it otherwise can open it again. */
const asked = new Map<string, Promise<boolean>>()

async function ask({ origin, modal }: BridgeContext) {
  const key = ownKey('sitesThatLocate')
  const known = getStorage<string[]>(key) ?? []
  if (known.includes(origin)) return true
  const text = `${new URL(origin).host} 想获取您的当前位置`
  const { confirm } = await modal({ title: '允许获取您的位置吗？', text, confirmText: '允许', cancelText: '不允许' })
  if (confirm) setStorage(key, [...known, origin].slice(-50))
  return confirm
}

/** The user has told Welmo where they are, not each site that shows in it. */
export async function mayLocate(context: BridgeContext) {
  await waitForSecurityConfig()
  const { origin, addCleanup } = context
  if (isTrustedPageUrl(origin)) return true
  const answer = asked.get(origin) ?? ask(context)
  asked.set(origin, answer)
  addCleanup(() => asked.delete(origin), 'site')
  return answer
}
