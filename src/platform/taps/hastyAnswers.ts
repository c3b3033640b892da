/** Without this, an outside page could make the user tap quickly, and then open a question whose confirm button is under the finger. */
import { doubleTapTime } from './newViews'

let calmSince = -doubleTapTime
/** Call this when a question that needs calm appears. It counts as a tap, because the app misses those in outside pages and other apps. */
export const awaitCalm = () => void (calmSince = performance.now())
/** In ms. Ignored taps count too. */
export const timeSinceTap = () => performance.now() - calmSince

export function isHastyAnswer({ type, target, timeStamp }: PointerEvent) {
  if (type !== 'pointerdown') return false
  const isHasty = timeStamp - calmSince < doubleTapTime
  calmSince = timeStamp
  return isHasty && target instanceof Element && Boolean(target.closest('.needs-calm .van-dialog__confirm'))
}
