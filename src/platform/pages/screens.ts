import type { Component } from 'vue'
import { findRoute, importScreen } from './routes'

const loaded = new Map<string, Component>()

/** Lets a test replace the screen of a route. */
export const setScreen = (path: string, screen: Component) => void loaded.set(path, screen)

export async function loadScreen(path: string) {
  const known = loaded.get(path)
  if (known) return known
  const screen = await importScreen(findRoute(path)!.file)
  loaded.set(path, screen)
  return screen
}
