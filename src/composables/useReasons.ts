import type { DictItem } from '@/api/dictionary'
import { ensureLoaded, useLoader } from './useLoader'

/** `areReady` waits until the reasons have loaded, and returns false if loading fails. */
export function useReasons(loadReasons: () => Promise<DictItem[]>) {
  const loader = useLoader(async () => {
    const reasons = await loadReasons()
    // If the dictionary couldn't be loaded, it is empty.
    if (!reasons.length) throw new Error('no reasons')
    return reasons
  }, { loadOnce: true })
  return { reasons: loader.data, areReady: () => ensureLoaded(loader) }
}
