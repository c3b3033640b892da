import type { Component } from 'vue'
import { findRoute } from '@/routes'
import { picturesInView } from '../firstPictures'
import type { Screens } from './screenTable'
import { loadTable } from './table'

/** The table of all screens is long: it comes after the home, with which most starts begin. */
const home = import.meta.glob('/src/features/home/pages/HomePage.vue') as Screens
void picturesInView().then(() => {
  loadCommonParts()
  return loadTable()
}).catch(() => {})

/** What most screens share: the start page says where it lies, as it does for the table. */
function loadCommonParts() {
  for (const { href } of document.querySelectorAll<HTMLLinkElement>('link[rel=later]')) {
    const kind = href.endsWith('.css') ? { rel: 'preload', as: 'style' } : { rel: 'modulepreload' }
    const link = Object.assign(document.createElement('link'), { ...kind, crossOrigin: '', href })
    document.head.append(link)
  }
}

const loaded = new Map<string, Component>()

/** Puts a screen in place of a route's own, for tests. */
export const setScreen = (path: string, screen: Component) => void loaded.set(path, screen)

/** The screen of a route. */
export async function loadScreen(path: string) {
  const known = loaded.get(path)
  if (known) return known
  const { file } = findRoute(path)!
  const load = home[file] ?? (await loadTable()).screens[file]
  if (!load) throw new Error(`there is no ${file}: see "screen" in the feature's routes.ts`)
  const screen = (await load()).default
  loaded.set(path, screen)
  return screen
}
