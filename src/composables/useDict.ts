import { computed, onScopeDispose } from 'vue'
import { dictUtil } from '@/api/dictUtil'
import { quietly } from '@/api/request'
import { onPageShow } from '@/platform/pages'

/** The entries are undefined until they have loaded. */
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
