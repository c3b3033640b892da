import { shallowRef } from 'vue'
import { getWashCarOrder, type WashCarOrder } from '@/api/washCar'
import { useIsOnTop } from '@/composables/useIsOnTop'
import { usePoll } from '@/composables/usePoll'
import { redirect } from '@/platform/pages'
import { endPage, isEnded } from '@/services/washCar/washes'

/** Follows a wash. Only the order tells that it has ended: then this leads on to how, from a page that is still on top. */
export function useWashRun({ type = '', orderNo = '' }: { type?: string, orderNo?: string }, heard?: (order: WashCarOrder) => unknown) {
  const order = shallowRef<WashCarOrder>()
  const isOnTop = useIsOnTop()
  let hasLeft = false

  async function leaveFor(address: string) {
    if (hasLeft || !isOnTop()) return
    hasLeft = true
    await redirect(address).catch(() => (hasLeft = false))
  }

  const { isLost } = usePoll(async () => {
    if (!orderNo || hasLeft) return
    const answer = await getWashCarOrder(orderNo)
    if (!answer) return
    order.value = answer
    if (isEnded(answer)) await leaveFor(endPage({ type, orderNo }))
    else await heard?.(answer)
  }, 5000)
  return { order, isLost, leaveFor }
}
