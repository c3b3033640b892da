/*
 * Tracks an element's height in whole pixels, rounded up, so 40.2 becomes 41.
 */
import { onScopeDispose, ref, watchPostEffect, type Ref } from 'vue'

export function useHeight(element: Readonly<Ref<HTMLElement | null>>) {
  const height = ref(0)
  const observer = new ResizeObserver(() => (height.value = Math.ceil(element.value?.getBoundingClientRect().height ?? 0)))
  // Runs after the DOM update, when the ref holds the current element, and drops the previous
  // element before observing the new one.
  watchPostEffect(() => {
    observer.disconnect()
    if (element.value) observer.observe(element.value)
  })
  onScopeDispose(() => observer.disconnect())
  return height
}
