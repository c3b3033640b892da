import { onScopeDispose, ref } from 'vue'
import { onPageShow, usePage } from '@/platform/pages'

const now = () => Math.floor(Date.now() / 60000)

/** Counts the minutes while the page shows: what is offered from now on moves with them. */
export function useMinute() {
  const page = usePage()
  const minute = ref(now())
  const look = () => void (page.shown && (minute.value = now()))
  const timer = setInterval(look, 1000)
  onScopeDispose(() => clearInterval(timer))
  onPageShow(look)
  return minute
}
