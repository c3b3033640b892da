import { onScopeDispose, watch, type Ref } from 'vue'

/** In px. A user who is this close to the end of the list counts as being at the end. */
const endDistance = 60

/** Scrolls a list to its end when it grows, unless the user has scrolled up to read something. */
export function useStickToEnd(list: Readonly<Ref<HTMLElement | null>>, content: Readonly<Ref<HTMLElement | null>>) {
  let isAtEnd = true
  let lastTop = 0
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
    /** The page calls this each time the list has scrolled. */
    onScroll() {
      const { scrollHeight, scrollTop, clientHeight } = list.value!
      // Only scrolling up means that the user has left the end, because a list that has just grown is also far from its end.
      if (scrollHeight - scrollTop - clientHeight < endDistance) isAtEnd = true
      else if (scrollTop < lastTop) isAtEnd = false
      lastTop = scrollTop
    },
  }
}
