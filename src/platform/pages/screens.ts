import type { Component } from 'vue'
import { findRoute } from '@/routes'
import { picturesInView } from '../firstPictures'
import type { Screens } from './screenTable'

/** The table of all screens is long: it comes after the home, with which most starts begin. */
const home = import.meta.glob('/src/features/home/pages/HomePage.vue') as Screens
const loadTable = async () => (await import('./screenTable')).screens
void picturesInView().then(loadTable).catch(() => {})

const loaded = new Map<string, Component>()

/** Puts a screen in place of a route's own, for tests. */
export const setScreen = (path: string, screen: Component) => void loaded.set(path, screen)

/** The screen of a route. */
export async function loadScreen(path: string) {
  const known = loaded.get(path)
  if (known) return known
  const { file } = findRoute(path)!
  const load = home[file] ?? (await loadTable())[file]
  if (!load) throw new Error(`there is no ${file}`)
  const screen = (await load()).default
  loaded.set(path, screen)
  return screen
}
