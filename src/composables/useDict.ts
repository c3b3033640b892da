import { computed, onScopeDispose } from 'vue'
import { dictUtil } from '@/api/dictUtil'
import { quietly } from '@/api/request'
import { onPageShow } from '@/platform/pages'

/**
 * The entries of a dictionary to choose from, nothing until they are here. Each return to the page asks for those that are lost,
 * and the page itself every five seconds; the fields that offer them say so meanwhile.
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
