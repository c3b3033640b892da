/*
 * Loads a dictionary when the page shows and retries while it is refused. The entries come from
 * the cache of `dictUtil`, so the result updates without `load` returning anything.
 */
import { computed, getCurrentScope, onScopeDispose } from 'vue'
import { dictUtil } from '@/api/dictUtil'
import { quietly } from '@/api/failures'
import { onPageShow } from '@/platform/pages'

/** In ms. */
const longestPause = 60 * 1000

/** The entries are undefined until they have loaded. */
export function useDict(type: string) {
  const scope = getCurrentScope()!
  let retryTimer: ReturnType<typeof setTimeout>
  async function load(pause = 5000) {
    clearTimeout(retryTimer)
    await dictUtil.getDictByType(type)
    // The scope may end during the call, after its cleanup has run, so no new timer may start
    // then.
    if (!dictUtil.isRefused(type) || !scope.active) return
    // The pauses are 5, 10, 20 and 40 s, then 60 s each time.
    retryTimer = setTimeout(() => quietly(() => load(Math.min(2 * pause, longestPause))), pause)
  }
  onPageShow(() => void load())
  onScopeDispose(() => clearTimeout(retryTimer))
  return computed(() => dictUtil.getCachedDict(type))
}
