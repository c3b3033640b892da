/** Finds the code of the screens. */
import { comesFirst } from './platform/firstPictures'
import type * as Table from './screenTable'

/**
 * The table names the files of all features, so it changes with each of them. In the built app only the start page knows its address:
 * any code that held the address would change too.
 */
export const loadTable = (): Promise<typeof Table> => __BUILT__
  ? import(/* @vite-ignore */ document.querySelector<HTMLMetaElement>('meta[name=screens]')!.content)
  : import('./screenTable')

/** The home doesn't wait for the long table of all screens. */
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
 * Loads the code that most screens share before it is needed. Its address stands in the start page, like that of the table, but not
 * in a link: Vite would think that the file is loading already.
 */
export async function loadCommonParts() {
  const files = document.querySelector<HTMLMetaElement>('meta[name=later]')?.content.split(' ') ?? []
  for (const href of files.filter(file => file.endsWith('.css'))) {
    document.head.append(Object.assign(document.createElement('link'), { rel: 'preload', as: 'style', crossOrigin: '', href }))
  }
  await Promise.all(files.filter(file => file.endsWith('.js')).map(href => import(/* @vite-ignore */ href)))
}
