/** Where the code of the screens lies. */
import { comesFirst } from './platform/firstPictures'
import type * as Table from './screenTable'

/**
 * The table names the files of all features, and so is another one after each change. In the built app only the start page says
 * where it lies: whatever named it in the code would be new each time, too.
 */
export const loadTable = (): Promise<typeof Table> => __BUILT__
  ? import(/* @vite-ignore */ document.querySelector<HTMLMetaElement>('meta[name=screens]')!.content)
  : import('./screenTable')

/** The table of all screens is long: it comes after the home, with which most starts begin. */
const home = import.meta.glob('/src/features/home/pages/HomePage.vue') as Table.Screens

async function loadFile(file: string) {
  const load = home[file] ?? (await loadTable()).screens[file]
  if (!load) throw new Error(`there is no ${file}: see "screen" in the feature's routes.ts`)
  return (await load()).default
}

export function importScreen(file: string) {
  const screen = loadFile(file)
  comesFirst(screen)
  return screen
}

/**
 * Loads and runs ahead what most screens share, so that the next one opens without waiting for it. The start page says where it
 * lies, as it does for the table; not in a link, as Vite would take that for a file that is on its way.
 */
export async function loadCommonParts() {
  const files = document.querySelector<HTMLMetaElement>('meta[name=later]')?.content.split(' ') ?? []
  for (const href of files.filter(file => file.endsWith('.css'))) {
    document.head.append(Object.assign(document.createElement('link'), { rel: 'preload', as: 'style', crossOrigin: '', href }))
  }
  await Promise.all(files.filter(file => file.endsWith('.js')).map(href => import(/* @vite-ignore */ href)))
}
