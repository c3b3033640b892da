import { onScopeDispose, ref } from 'vue'
import { onPageShow, usePage } from '@/platform/pages'

/** The phone's time in ms. It goes on by the second while the page shows. */
export function useNow() {
  const page = usePage()
  const now = ref(Date.now())
  const look = () => void (page.shown && (now.value = Date.now()))
  const timer = setInterval(look, 1000)
  onScopeDispose(() => clearInterval(timer))
  onPageShow(look)
  return now
}
