/** Where the code of the screens lies. */
import type * as Table from './screenTable'

/**
 * The table names the files of all features, and so is another one after each change. In the built app only the start page says
 * where it lies: whatever named it in the code would be new each time, too.
 */
export const loadTable = (): Promise<typeof Table> => __BUILT__
  ? import(/* @vite-ignore */ document.querySelector<HTMLMetaElement>('meta[name=screens]')!.content).catch(tellLoss)
  : import('./screenTable')

/** As Vite does it for the parts that the code names. */
function tellLoss(error: unknown): never {
  dispatchEvent(new Event('vite:preloadError'))
  throw error
}

/** The table of all screens is long: it comes after the home, with which most starts begin. */
const home = import.meta.glob('/src/features/home/pages/HomePage.vue') as Table.Screens

export async function importScreen(file: string) {
  const load = home[file] ?? (await loadTable()).screens[file]
  if (!load) throw new Error(`there is no ${file}: see "screen" in the feature's routes.ts`)
  return (await load()).default
}

/**
 * Loads and runs ahead what most screens share, so that the next one opens without waiting for it. The start page says where it
 * lies, as it does for the table.
 */
export async function loadCommonParts() {
  for (const { href } of document.querySelectorAll<HTMLLinkElement>('link[rel=later]')) {
    if (!href.endsWith('.css')) await import(/* @vite-ignore */ href)
    else document.head.append(Object.assign(document.createElement('link'), { rel: 'preload', as: 'style', crossOrigin: '', href }))
  }
}
