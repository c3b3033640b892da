/*
 * Gives the readers on a page one shared ref with the current time, which follows the clock's
 * ticks only while the page is shown and catches up when it is shown again.
 */
import { onScopeDispose, ref, type Ref } from 'vue'
import { now as currentTime } from '@/platform/now'
import { usePage, type Page } from '@/platform/pages'
import { clock, isTimeSure } from './clock'

const clocks = new WeakMap<Page, { now: Ref<number>, readers: number, stop: () => void }>()

function startClock(page: Page) {
  const now = ref(currentTime())
  const update = () => void (page.shown && isTimeSure() && (now.value = currentTime()))
  const stopListening = [clock.on('tick', update), page.events.on('show', update)]
  const stop = () => {
    stopListening.forEach(end => end())
    clocks.delete(page)
  }
  const pageClock = { now, readers: 0, stop }
  clocks.set(page, pageClock)
  return pageClock
}

/** Returns the server's time in ms since 1970. */
export function useNow() {
  const page = usePage()
  const pageClock = clocks.get(page) ?? startClock(page)
  pageClock.readers++
  onScopeDispose(() => {
    // The last reader's end also deletes the map entry, so a later reader starts a fresh clock.
    if (!--pageClock.readers) pageClock.stop()
  })
  return pageClock.now
}
