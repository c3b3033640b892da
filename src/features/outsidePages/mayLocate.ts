/*
 * Decides whether a site may learn the user's position: a trusted site may at once, another one
 * only if the user agrees in a dialog. Agreement is stored, while a refusal is held only by the
 * promise in `answers`, so it ends when the site is left.
 */
import { getStorage, setStorage } from '@/platform/storage'
import { isTrustedPageUrl, waitForSecurityConfig } from '@/services/links/trustedSites'
import { userKey } from '@/store/userKey'
import type { BridgeContext } from './registry'

const answers = new Map<string, Promise<boolean>>()

async function confirmWithUser({ origin, modal }: BridgeContext) {
  const key = userKey('sitesThatLocate')
  const allowedSites = getStorage<string[]>(key) ?? []
  if (allowedSites.includes(origin)) return true
  const text = `${new URL(origin).host} 想获取您的当前位置`
  const { confirm } = await modal({ title: '允许获取您的位置吗？', text, confirmText: '允许', cancelText: '不允许', needsCalm: true })
  // Only the newest 50 sites are kept; a 51st pushes out the oldest, which then has to ask again.
  if (confirm) setStorage(key, [...allowedSites, origin].slice(-50))
  return confirm
}

export async function mayLocate(context: BridgeContext) {
  await waitForSecurityConfig()
  const { origin, addCleanup } = context
  if (isTrustedPageUrl(origin)) return true
  const answer = answers.get(origin) ?? confirmWithUser(context)
  // The promise is stored before it settles, so calls made while the dialog is open share its
  // answer.
  answers.set(origin, answer)
  addCleanup(() => answers.delete(origin), 'site')
  return answer
}
