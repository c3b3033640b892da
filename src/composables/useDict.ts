import { computed, onScopeDispose } from 'vue'
import { dictUtil } from '@/api/dictUtil'
import { quietly } from '@/api/request'
import { onPageShow } from '@/platform/pages'

/**
 * Loads the entries of a dictionary. Until then there are none. If loading fails, it is repeated every five seconds, and when the user
 * returns to the page. Meanwhile the fields say that their options are missing.
 */
export function useDict(type: string) {
  let again: ReturnType<typeof setTimeout>
  async function load() {
    clearTimeout(again)
    await dictUtil.getDictByType(type)
    if (!dictUtil.hasDictCache(type)) again = setTimeout(() => quietly(load), 5000)
  }
  onPageShow(() => void load())
  onScopeDispose(() => clearTimeout(again))
  return computed(() => dictUtil.getCachedDict(type))
}
