import { ref, watch, type Ref } from 'vue'

type Element = Readonly<Ref<HTMLElement | null>>

/**
 * Connects tabs with a scrolling list of sections. A tap on a tab scrolls the list to its section. When the user scrolls the list, the
 * tab of the visible section is selected. `tabs` and `list` need the same order of children, and `list` a CSS `position`.
 */
export function useChainedSections(tabs: Element, list: Element) {
  const current = ref(0)
  /** The position to which the list is scrolling after a tap on a tab. Until it gets there, scrolling doesn't change the tab. */
  let goal: number | undefined
  let stopped: ReturnType<typeof setTimeout>

  function keepMoving() {
    clearTimeout(stopped)
    stopped = setTimeout(follow, 1000)
  }

  const offsets = () => [...list.value?.children ?? []].map(section => (section as HTMLElement).offsetTop)

  /** Selects the section that is at the top of the list. */
  function follow() {
    clearTimeout(stopped)
    goal = undefined
    const top = list.value?.scrollTop ?? 0
    // 2 pixels are added, since browsers may stop a fraction of a pixel before the section.
    current.value = Math.max(0, offsets().findLastIndex(offset => offset <= top + 2))
  }

  const isOnItsWay = () => goal !== undefined && Math.abs(list.value!.scrollTop - goal) > 2
  const scrolled = () => isOnItsWay() ? keepMoving() : follow()

  /** Stops the scrolling when the user touches the list. */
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
