import type { Component } from 'vue'
import { findRoute } from '@/routes'
import { picturesInView } from '../firstPictures'
import type { Screens } from './screenTable'
import { loadTable } from './table'

/** The table of all screens is long: it comes after the home, with which most starts begin. */
const home = import.meta.glob('/src/features/home/pages/HomePage.vue') as Screens
void picturesInView().then(loadTable).then(loadCommonParts).catch(() => {})

/** What most screens share: the start page says where it lies, as it does for the table. Run by now, it holds up none of them. */
async function loadCommonParts() {
  for (const { href } of document.querySelectorAll<HTMLLinkElement>('link[rel=later]')) {
    if (!href.endsWith('.css')) await import(/* @vite-ignore */ href)
    else document.head.append(Object.assign(document.createElement('link'), { rel: 'preload', as: 'style', crossOrigin: '', href }))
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
