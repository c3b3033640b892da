/*
 * Follows one wash by polling its order every five seconds, and moves on to the end page once it
 * has ended. Until then each loaded order goes to the caller, who can leave through the same
 * `leaveFor`, so only one redirect happens.
 */
import { shallowRef } from 'vue'
import { isInView, redirect, usePage } from '@/platform/pages'
import { getWashCarOrder, type WashCarOrder } from './api/washCar'
import { usePoll } from './usePoll'
import { endPage, isEnded } from './washes'

export function useWashRun(
  { type = '', orderNo = '' }: { type?: string, orderNo?: string }, onLoaded?: (order: WashCarOrder) => unknown,
) {
  const order = shallowRef<WashCarOrder>()
  const page = usePage()
  let hasLeft = false

  async function leaveFor(address: string) {
    // The flag is checked after the wait, as another call may have left meanwhile.
    if (!await isInView(page) || hasLeft) return
    hasLeft = true
    await redirect(address).catch(() => (hasLeft = false))
  }

  const { isLost } = usePoll(async () => {
    if (!orderNo || hasLeft) return
    const answer = await getWashCarOrder(orderNo)
    if (!answer) return
    order.value = answer
    if (isEnded(answer)) await leaveFor(endPage({ type, orderNo }))
    else await onLoaded?.(answer)
  }, 5000)
  return { order, isLost, leaveFor }
}
