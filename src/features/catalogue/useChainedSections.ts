import { ref, watch, type Ref } from 'vue'

type ElementRef = Readonly<Ref<HTMLElement | null>>

/**
 * Connects tabs with the sections of a scrolling list. `tabs` and `list` need a CSS `position`, and their children must be in the same
 * order.
 */
export function useChainedSections(tabs: ElementRef, list: ElementRef) {
  const current = ref(0)
  /** The position to which a tap on a tab scrolls the list. The selected tab doesn't change until the list has arrived. */
  let targetTop: number | undefined
  let stopTimer: ReturnType<typeof setTimeout>

  /** Waits for the next scroll event. If none comes within 1 second, the list has stopped. */
  function awaitStop() {
    clearTimeout(stopTimer)
    stopTimer = setTimeout(selectVisibleTab, 1000)
  }

  const offsets = () => [...list.value?.children ?? []].map(section => (section as HTMLElement).offsetTop)

  /** Selects the tab of the section that is now at the top of the list. */
  function selectVisibleTab() {
    clearTimeout(stopTimer)
    targetTop = undefined
    const top = list.value?.scrollTop ?? 0
    // 2 pixels are added, since browsers may stop a fraction of a pixel before the section.
    current.value = Math.max(0, offsets().findLastIndex(offset => offset <= top + 2))
  }

  const isScrollingToTarget = () => targetTop !== undefined && Math.abs(list.value!.scrollTop - targetTop) > 2
  const onScroll = () => isScrollingToTarget() ? awaitStop() : selectVisibleTab()

  /** Runs when the user touches the list. If it is still scrolling after a tap on a tab, it stops. */
  function stopScrolling() {
    if (targetTop === undefined) return
    list.value?.scrollTo({ top: list.value.scrollTop, behavior: 'instant' })
    selectVisibleTab()
  }

  function select(index: number, behavior: ScrollBehavior = 'smooth') {
    current.value = index
    targetTop = offsets()[index] ?? 0
    awaitStop()
    list.value?.scrollTo({ top: targetTop, behavior })
  }

  watch(current, (index) => {
    const tab = tabs.value?.children[index] as HTMLElement | undefined
    if (tab) tabs.value!.scrollTo({ top: tab.offsetTop - (tabs.value!.clientHeight - tab.offsetHeight) / 2, behavior: 'smooth' })
  }, { flush: 'post' })

  return { current, select, onScroll, stopScrolling }
}
