import type { DictItem } from '@/api/dictionary'
import { untilReady, useLoader } from './useLoader'

/** What a button offers to choose from. It comes with the page; who is faster waits for it, and is told if it doesn't come. */
export function useReasons(ask: () => Promise<DictItem[]>) {
  const loader = useLoader(async () => {
    const reasons = await ask()
    // A dictionary that the service didn't tell is an empty one.
    if (!reasons.length) throw new Error('no reasons')
    return reasons
  }, undefined, { once: true })
  void loader.load()
  return { reasons: loader.data, areReady: () => untilReady(loader) }
}
