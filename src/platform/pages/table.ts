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
