import type { Ref } from 'vue'
import { onPageShow } from '@/platform/pages'

/** Shows what has changed meanwhile when the user comes back to a list, without taking them from their place in it. */
export function useReloadOnReturn(list: Readonly<Ref<{ refresh: () => unknown } | null>>) {
  let opened = false
  onPageShow(() => {
    if (opened) void list.value?.refresh()
    opened = true
  })
}
