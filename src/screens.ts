import { setOpeningScreen } from './platform/firstPictures'
import type * as Table from './screenTable'

/** Only `index.html` contains the address of the table, so that a change in the table changes no other file. */
export const loadTable = (): Promise<typeof Table> => __BUILT__
  ? import(/* @vite-ignore */ document.querySelector<HTMLMetaElement>('meta[name=screens]')!.content)
  : import('./screenTable')

/** The home page is listed here, so that it can load before the table of all screens. */
const home = import.meta.glob('/src/features/home/pages/HomePage.vue') as Table.Screens

async function loadFile(file: string) {
  const load = home[file] ?? (await loadTable()).screens[file]
  if (!load) throw new Error(`there is no ${file}: see "screen" in the feature's routes.ts`)
  return (await load()).default
}

export function importScreen(file: string) {
  const screen = loadFile(file)
  setOpeningScreen(screen)
  return screen
}

export async function loadCommonParts() {
  const files = document.querySelector<HTMLMetaElement>('meta[name=later]')?.content.split(' ') ?? []
  for (const href of files.filter(file => file.endsWith('.css'))) {
    document.head.append(Object.assign(document.createElement('link'), { rel: 'preload', as: 'style', crossOrigin: '', href }))
  }
  await Promise.all(files.filter(file => file.endsWith('.js')).map(href => import(/* @vite-ignore */ href)))
}
