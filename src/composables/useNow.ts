import { onScopeDispose, ref, type Ref } from 'vue'
import { now as currentTime } from '@/platform/now'
import { usePage, type Page } from '@/platform/pages'
import { clock, isTimeSure } from './clock'

/** The clocks by page. All parts of a page share one clock. */
const clocks = new WeakMap<Page, { now: Ref<number>, readers: number, stop: () => void }>()

function begin(page: Page) {
  const now = ref(currentTime())
  const look = () => void (page.shown && isTimeSure() && (now.value = currentTime()))
  const leave = [clock.on('tick', look), page.events.on('show', look)]
  const stop = () => {
    for (const end of leave) end()
    clocks.delete(page)
  }
  const started = { now, readers: 0, stop }
  clocks.set(page, started)
  return started
}

/** Returns the server's time in ms. It is updated each second while the page shows. */
export function useNow() {
  const page = usePage()
  const own = clocks.get(page) ?? begin(page)
  own.readers++
  onScopeDispose(() => {
    if (!--own.readers) own.stop()
  })
  return own.now
}
