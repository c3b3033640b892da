import { onScopeDispose, shallowRef } from 'vue'
import { isUnanswered } from '@/api/request'
import {
  cancelUserOrder, cancelUserOrderByZero, createUserOrder, getUserOrder, listUserOrders, type NewServiceOrder, type ServiceOrder,
} from '@/api/serviceOrder'
import { toast } from '@/platform/dialogs'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { serviceOrderPayment } from '@/services/payment/orderPayment'
import { toServiceOrderPayState } from '@/services/payment/paymentFlow'
import { isPayable, isUnpaid } from '@/services/orders/serviceOrders'
import { store } from '@/store'

const isPaid = (order: ServiceOrder) => toServiceOrderPayState(order).paid

const showPaid = ({ id, realMoney, channelCode, payTime }: ServiceOrder) =>
  serviceOrderPayment.showPaid({ orderId: id, amount: realMoney, payChannel: channelCode, paidAt: payTime })

/** An order that nobody will pay any more would keep its coupon and its visit, and could still be paid by mistake. */
const giveUp = (order: ServiceOrder) => isPayable(order)
  ? cancelUserOrder({ id: order.id, cancelReason: '4', otherReason: '修改预约信息，重新下单' })
  : cancelUserOrderByZero(order.id)

const choices = [
  'specificationId', 'appointmentTime', 'address', 'contactPerson', 'contactPhone', 'remark', 'userCouponId',
] as const
const isFor = (order: ServiceOrder, wanted: NewServiceOrder) =>
  choices.every(choice => String(order[choice] ?? '').trim() === String(wanted[choice] ?? '').trim())

/** What the phone keeps of the order until the page is left, for an app that starts anew on it. */
interface Asked extends Pick<ServiceOrder, 'userId' | 'specificationId' | 'appointmentTime'> {
  /** Missing as long as the service hasn't answered: it may have made the order. */
  id?: string | number
}

const key = 'service-order:held'

async function find({ id, specificationId, appointmentTime }: Asked) {
  if (id) return getUserOrder(id)
  const { rows } = await listUserOrders({ pageNum: 1, pageSize: 50, appointmentStatus: '1' })
  return rows.find(order => order.specificationId === specificationId && order.appointmentTime === appointmentTime)
}

/** Keeps the order that the page has made until it is paid, so that another try doesn't make a second one. */
export function useHeldOrder() {
  let asked = getStorage<Asked>(key) || undefined
  /** It takes a coupon and a visit away from others, not from its own page. */
  const held = shallowRef<ServiceOrder>()

  function keep(next?: Asked, order?: ServiceOrder) {
    asked = next
    held.value = order
    if (next && !left) setStorage(key, next)
    else removeStorage(key)
  }
  const release = () => keep()
  let left = false
  onScopeDispose(() => {
    left = true
    release()
  })

  /** The unpaid order that this page had made before the app started anew. */
  async function restore(specificationId?: string) {
    if (!asked) return
    const isOwn = asked.userId === store.userInfo.userId && asked.specificationId === specificationId
    const order = isOwn ? await find(asked) : undefined
    if (!order || !isPayable(order)) return release()
    keep({ ...asked, id: order.id }, order)
    return order
  }

  /** The order for what the page shows: the one kept, or a new one in its place. None when it turns out to be paid. */
  async function orderFor(wanted: NewServiceOrder) {
    const kept = asked && await find(asked)
    if (kept && isPaid(kept)) return void showPaid(kept)
    if (kept && isPayable(kept) && isFor(kept, wanted)) return kept
    if (kept && isUnpaid(kept)) await giveUp(kept)
    const { userId, specificationId, appointmentTime } = wanted
    keep({ userId, specificationId, appointmentTime })
    const id = await createUserOrder(wanted).catch((error) => {
      if (!isUnanswered(error)) release()
      throw error
    })
    if (!id) return release()
    keep({ id, userId, specificationId, appointmentTime })
    const order = await getUserOrder(id)
    held.value = order
    if (!order || isPayable(order)) return order
    release()
    toast('订单已超时，请重新下单')
  }

  /** Time may have run out, or the money come in, while the page was covered. */
  async function check() {
    const { id } = held.value ?? {}
    const order = id && await getUserOrder(id)
    if (held.value?.id !== id || !id || (order && isPayable(order))) return
    release()
    if (order && isPaid(order)) return showPaid(order)
    if (!order || !isUnpaid(order)) return
    toast('订单已超时，请重新下单')
    await giveUp(order)
  }

  return { held, restore, orderFor, check, release }
}
