import { onScopeDispose, ref, type Ref } from 'vue'
import { now as currentTime } from '@/platform/now'
import { usePage, type Page } from '@/platform/pages'
import { isTimeSure } from './clock'

/** A page has one clock, however many parts look at it: a list says of each entry how long ago it was. */
const clocks = new WeakMap<Page, { now: Ref<number>, readers: number, stop: () => void }>()

function startClock(page: Page) {
  const now = ref(currentTime())
  const look = () => void (page.shown && isTimeSure() && (now.value = currentTime()))
  const timer = setInterval(look, 1000)
  const leave = page.events.on('show', look)
  const stop = () => {
    clearInterval(timer)
    leave()
    clocks.delete(page)
  }
  const clock = { now, readers: 0, stop }
  clocks.set(page, clock)
  return clock
}

/** The service's time in ms. It goes on by the second while the page shows. */
export function useNow() {
  const page = usePage()
  const clock = clocks.get(page) ?? startClock(page)
  clock.readers++
  onScopeDispose(() => {
    if (!--clock.readers) clock.stop()
  })
  return clock.now
}
