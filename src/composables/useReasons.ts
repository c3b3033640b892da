import type { DictItem } from '@/api/dictionary'
import { untilReady, useLoader } from './useLoader'

/** The reasons that a button offers. They load with the page. A user who taps earlier waits for them, and is told if they don't come. */
export function useReasons(ask: () => Promise<DictItem[]>) {
  const loader = useLoader(async () => {
    const reasons = await ask()
    // Without an answer the dictionary is empty.
    if (!reasons.length) throw new Error('no reasons')
    return reasons
  }, undefined, { once: true })
  void loader.load()
  return { reasons: loader.data, areReady: () => untilReady(loader) }
}
