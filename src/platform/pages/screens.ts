import type { Component } from 'vue'
import { http } from '../http'

type Load = () => Promise<{ default: Component }>

/** Screens have lower-case names; a capital names a part of a screen, but for these few routes. */
const screens = {
  ...import.meta.glob('/src/packages/**/[a-z]*.vue'),
  ...import.meta.glob([
    '/src/packages/pagespropertyServices/{PropertyRecords,RentalBorrow}/**/*.vue',
    '/src/packages/wflow/{my/UserAgent,submit/InitiateProcess,components/form/sub/ProcessSelect}.vue',
  ]),
} as Record<string, Load | undefined>

const loaded = new Map<string, Component>()

/** Puts a screen in place of a route's own, for tests. */
export const setScreen = (path: string, screen: Component) => void loaded.set(path, screen)

/** The screen of a route; a page that isn't built yet says so. */
export async function loadScreen(path: string) {
  const known = loaded.get(path)
  if (known) return known
  const load = screens[`/src/packages/${path}.vue`] ?? (() => import('./PendingScreen.vue'))
  const screen = (await load()).default
  loaded.set(path, screen)
  return screen
}

/** Whether the server has another release by now: its start page names another script. */
export async function isOutdated() {
  const script = document.querySelector<HTMLScriptElement>('script[type=module][src]')?.getAttribute('src')
  const page = await http({ url: location.pathname }).reply.catch(() => undefined)
  return Boolean(script && page?.status === 200 && !page.text.includes(script))
}
