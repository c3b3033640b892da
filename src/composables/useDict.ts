import { onScopeDispose, shallowRef } from 'vue'
import type { DictItem } from '@/api/dictionary'
import { dictUtil } from '@/api/dictUtil'
import { onPageShow } from '@/platform/pages'

/** The entries of a dictionary to choose from. While they are lost, each return to the page asks again, and the page itself. */
export function useDict(type: string) {
  const items = shallowRef<DictItem[]>([])
  let again: ReturnType<typeof setTimeout>
  async function load() {
    clearTimeout(again)
    items.value = await dictUtil.getDictByType(type)
    if (!dictUtil.hasDictCache(type)) again = setTimeout(load, 5000)
  }
  onPageShow(() => void load())
  onScopeDispose(() => clearTimeout(again))
  return items
}
