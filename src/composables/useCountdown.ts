/*
 * Counts down to a fixed moment of the corrected time, so late or missed ticks don't make it
 * longer.
 */
import { onScopeDispose, ref } from 'vue'
import { now } from '@/platform/now'
import { isTimeSure } from './clock'

/**
 * For example, 3725 seconds give 01:02:05.
 */
export const toCountdown = (seconds: number) =>
  [seconds / 3600, seconds / 60 % 60, seconds % 60].map(part => String(Math.floor(part)).padStart(2, '0')).join(':')

export function useCountdown(onEnd?: () => void) {
  const left = ref(0)
  let timer: ReturnType<typeof setInterval> | undefined

  function stop() {
    clearInterval(timer)
    left.value = 0
  }

  function start(seconds: number) {
    stop()
    const end = now() + seconds * 1000
    left.value = Math.ceil(seconds)
    timer = setInterval(() => {
      // The display stands still while the time is unsure and catches up afterwards, because `end`
      // doesn't move.
      if (!isTimeSure()) return
      left.value = Math.max(0, Math.ceil((end - now()) / 1000))
      if (left.value) return
      // Stops first, so that `onEnd` can start a new countdown.
      stop()
      onEnd?.()
    }, 1000)
  }

  onScopeDispose(stop)
  return { left, start, stop }
}
