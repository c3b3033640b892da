/** The page for which somebody was asked to sign in: it opens behind the home once they have. */
import { findRoute } from '@/routes'
import { formatAddress, push, switchTab, topPage } from '@/platform/pages'

let wanted = ''

export function rememberWanted(address = topPage() && formatAddress(topPage()!)) {
  wanted = address ?? ''
}

/** Where every sign-in ends. */
export async function enterApp() {
  const address = wanted
  wanted = ''
  const route = findRoute(address.replace(/^\/|\?.*$/g, ''))
  await switchTab(route?.tab ? address : '/pages/home/home')
  if (route && !route.tab) await push(address).catch(() => {})
}
