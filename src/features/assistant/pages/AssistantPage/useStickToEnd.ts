/*
 * Keeps a growing list scrolled to its end, until the user scrolls up. A resize of the list or its
 * content scrolls down again only while isAtEnd holds, and onScroll updates that flag.
 */
import { onScopeDispose, watch, type Ref } from 'vue'

const endDistance = 60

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
    onScroll() {
      const { scrollHeight, scrollTop, clientHeight } = list.value!
      // Less than 60 pixels from the end counts as the end. Further away, only a move upwards lets
      // go.
      if (scrollHeight - scrollTop - clientHeight < endDistance) isAtEnd = true
      else if (scrollTop < lastTop) isAtEnd = false
      lastTop = scrollTop
    },
  }
}
