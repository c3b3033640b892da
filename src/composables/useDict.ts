import { computed, onScopeDispose } from 'vue'
import { dictUtil } from '@/api/dictUtil'
import { quietly } from '@/api/request'
import { onPageShow } from '@/platform/pages'

/**
 * The entries of a dictionary, or nothing until they are loaded. If they don't come, they are loaded again when the user returns to
 * the page, and every five seconds; the fields say so meanwhile.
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
