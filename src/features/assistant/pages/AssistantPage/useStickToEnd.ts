import { onScopeDispose, watch, type Ref } from 'vue'

/** In px: who is this near the end reads along. */
const near = 60

/** Keeps the end of a growing list in sight, for as long as its reader is there; who reads further up isn't moved. */
export function useStickToEnd(list: Readonly<Ref<HTMLElement | null>>, content: Readonly<Ref<HTMLElement | null>>) {
  let isAtEnd = true
  let top = 0
  function showEnd() {
    isAtEnd = true
    if (list.value) list.value.scrollTop = list.value.scrollHeight
  }
  const observer = new ResizeObserver(() => isAtEnd && showEnd())
  watch([list, content], ([list, content]) => {
    observer.disconnect()
    if (list && content) [list, content].forEach(element => observer.observe(element))
  }, { flush: 'post', immediate: true })
  onScopeDispose(() => observer.disconnect())

  return {
    showEnd,
    scrolled() {
      const { scrollHeight, scrollTop, clientHeight } = list.value!
      // What has grown meanwhile moves nobody: only who scrolls up leaves the end.
      if (scrollHeight - scrollTop - clientHeight < near) isAtEnd = true
      else if (scrollTop < top) isAtEnd = false
      top = scrollTop
    },
  }
}
