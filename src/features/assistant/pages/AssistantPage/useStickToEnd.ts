import { onScopeDispose, watch, type Ref } from 'vue'

/** In px. Within this distance the user counts as being at the end. */
const endDistance = 60

/** Keeps the end of a growing list in sight, but only while the user is there. */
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
      // The list may just have grown. So the user has only left the end if they have scrolled up.
      if (scrollHeight - scrollTop - clientHeight < endDistance) isAtEnd = true
      else if (scrollTop < top) isAtEnd = false
      top = scrollTop
    },
  }
}
