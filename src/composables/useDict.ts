import { shallowRef } from 'vue'
import type { DictItem } from '@/api/dictionary'
import { dictUtil } from '@/api/dictUtil'
import { onPageShow } from '@/platform/pages'

/** The entries of a dictionary to choose from. While there are none, each return to the page asks again. */
export function useDict(type: string) {
  const items = shallowRef<DictItem[]>([])
  onPageShow(async () => void (items.value = await dictUtil.getDictByType(type)))
  return items
}
