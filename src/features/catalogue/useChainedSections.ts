import { ref, watch, type Ref } from 'vue'

type Element = Readonly<Ref<HTMLElement | null>>

/**
 * Tabs beside a scrolled list of sections: a tapped tab scrolls the list to its section, and a scrolled list moves the
 * selected tab along. The children of `tabs` and of `list` belong together by their order; `list` is positioned.
 */
export function useChainedSections(tabs: Element, list: Element) {
  const current = ref(0)
  /** Runs while the list moves to a chosen section; until then scrolling selects nothing. */
  let moving: ReturnType<typeof setTimeout> | undefined

  function keepMoving() {
    clearTimeout(moving)
    moving = setTimeout(follow, 150)
  }

  const offsets = () => [...list.value?.children ?? []].map(section => (section as HTMLElement).offsetTop)

  /** Selects the section at the list's top. */
  function follow() {
    moving = undefined
    const top = list.value?.scrollTop ?? 0
    // Browsers scroll to fractions of a pixel.
    current.value = Math.max(0, offsets().findLastIndex(offset => offset <= top + 2))
  }

  const scrolled = () => moving ? keepMoving() : follow()

  /** A finger on the list stops it at once and has it for itself. */
  function takeOver() {
    if (!moving) return
    clearTimeout(moving)
    list.value?.scrollTo({ top: list.value.scrollTop, behavior: 'instant' })
    follow()
  }

  function select(index: number, behavior: ScrollBehavior = 'smooth') {
    current.value = index
    keepMoving()
    list.value?.scrollTo({ top: offsets()[index] ?? 0, behavior })
  }

  watch(current, (index) => {
    const tab = tabs.value?.children[index] as HTMLElement | undefined
    if (tab) tabs.value!.scrollTo({ top: tab.offsetTop - (tabs.value!.clientHeight - tab.offsetHeight) / 2, behavior: 'smooth' })
  }, { flush: 'post' })

  return { current, select, scrolled, takeOver }
}
