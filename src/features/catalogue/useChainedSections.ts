import { ref, watch, type Ref } from 'vue'

type ElementRef = Readonly<Ref<HTMLElement | null>>

/** `tabs` and `list` need a CSS `position`, and their children must be in the same order. */
export function useChainedSections(tabs: ElementRef, list: ElementRef) {
  const current = ref(0)
  /** While the list scrolls to this position, the selected tab doesn't change. */
  let targetTop: number | undefined
  let stopTimer: ReturnType<typeof setTimeout>

  function awaitStop() {
    clearTimeout(stopTimer)
    stopTimer = setTimeout(selectVisibleTab, 1000)
  }

  const offsets = () => [...list.value?.children ?? []].map(section => (section as HTMLElement).offsetTop)

  function selectVisibleTab() {
    clearTimeout(stopTimer)
    targetTop = undefined
    const top = list.value?.scrollTop ?? 0
    // 2 pixels are added, since browsers may stop a fraction of a pixel before the section.
    current.value = Math.max(0, offsets().findLastIndex(offset => offset <= top + 2))
  }

  const isScrollingToTarget = () => targetTop !== undefined && Math.abs(list.value!.scrollTop - targetTop) > 2
  const onScroll = () => isScrollingToTarget() ? awaitStop() : selectVisibleTab()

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
