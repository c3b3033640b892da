import type { DictItem } from '@/api/dictionary'
import { ensureLoaded, useLoader } from './useLoader'

/**
 * Loads the reasons that the user can choose from after tapping a button. They load with the page. If the user taps earlier, `areReady`
 * waits for them. If they can't be loaded, the user is told.
 */
export function useReasons(ask: () => Promise<DictItem[]>) {
  const loader = useLoader(async () => {
    const reasons = await ask()
    // If the dictionary couldn't be loaded, it is empty.
    if (!reasons.length) throw new Error('no reasons')
    return reasons
  }, undefined, { loadOnce: true })
  void loader.load()
  return { reasons: loader.data, areReady: () => ensureLoaded(loader) }
}
