import type { Component } from 'vue'
import { findRoute, importScreen } from './routes'

const loaded = new Map<string, Component>()

/** Puts a screen in place of a route's own, for tests. */
export const setScreen = (path: string, screen: Component) => void loaded.set(path, screen)

/** The screen of a route. */
export async function loadScreen(path: string) {
  const known = loaded.get(path)
  if (known) return known
  const screen = await importScreen(findRoute(path)!.file)
  loaded.set(path, screen)
  return screen
}
