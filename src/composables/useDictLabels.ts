import { shallowRef } from 'vue'
import type { DictItem } from '@/api/dictionary'
import { dictUtil } from '@/api/dictUtil'

/** Labels by the values of a dictionary; none for a value that it lacks, or until it is there. */
export function useDictLabels(type: string) {
  const items = shallowRef<DictItem[]>([])
  void dictUtil.getDictByType(type).then(list => (items.value = list))
  return (value: unknown) => items.value.find(({ dictValue }) => String(dictValue) === String(value))?.dictLabel
}
