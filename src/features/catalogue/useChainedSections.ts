import { ref, watch, type Ref } from 'vue'

type Element = Readonly<Ref<HTMLElement | null>>

/**
 * Tabs beside a scrolled list of sections: a tapped tab scrolls the list to its section, and a scrolled list moves the
 * selected tab along. The children of `tabs` and of `list` belong together by their order; `list` is positioned.
 */
export function useChainedSections(tabs: Element, list: Element) {
  const current = ref(0)
  /** The list is moving to this position. Until it is there, scrolling selects no section. */
  let goal: number | undefined
  let stopped: ReturnType<typeof setTimeout>

  function keepMoving() {
    clearTimeout(stopped)
    stopped = setTimeout(follow, 1000)
  }

  const offsets = () => [...list.value?.children ?? []].map(section => (section as HTMLElement).offsetTop)

  /** Selects the section at the list's top. */
  function follow() {
    clearTimeout(stopped)
    goal = undefined
    const top = list.value?.scrollTop ?? 0
    // Browsers scroll to fractions of a pixel.
    current.value = Math.max(0, offsets().findLastIndex(offset => offset <= top + 2))
  }

  const isOnItsWay = () => goal !== undefined && Math.abs(list.value!.scrollTop - goal) > 2
  const scrolled = () => isOnItsWay() ? keepMoving() : follow()

  /** A finger on the list stops its movement at once. */
  function takeOver() {
    if (goal === undefined) return
    list.value?.scrollTo({ top: list.value.scrollTop, behavior: 'instant' })
    follow()
  }

  function select(index: number, behavior: ScrollBehavior = 'smooth') {
    current.value = index
    goal = offsets()[index] ?? 0
    keepMoving()
    list.value?.scrollTo({ top: goal, behavior })
  }

  watch(current, (index) => {
    const tab = tabs.value?.children[index] as HTMLElement | undefined
    if (tab) tabs.value!.scrollTo({ top: tab.offsetTop - (tabs.value!.clientHeight - tab.offsetHeight) / 2, behavior: 'smooth' })
  }, { flush: 'post' })

  return { current, select, scrolled, takeOver }
}
