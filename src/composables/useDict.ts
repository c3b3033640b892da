import { computed, onScopeDispose } from 'vue'
import { dictUtil } from '@/api/dictUtil'
import { quietly } from '@/api/request'
import { onPageShow } from '@/platform/pages'

/**
 * Loads a dictionary and returns its entries. They are undefined until it has loaded. If loading fails, the app tries again every five
 * seconds, and when the user returns to the page.
 */
export function useDict(type: string) {
  let retryTimer: ReturnType<typeof setTimeout>
  async function load() {
    clearTimeout(retryTimer)
    await dictUtil.getDictByType(type)
    if (!dictUtil.hasDictCache(type)) retryTimer = setTimeout(() => quietly(load), 5000)
  }
  onPageShow(() => void load())
  onScopeDispose(() => clearTimeout(retryTimer))
  return computed(() => dictUtil.getCachedDict(type))
}
