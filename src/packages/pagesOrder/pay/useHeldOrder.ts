import {
  cancelUserOrder, cancelUserOrderByZero, createUserOrder, getUserOrder, type NewServiceOrder, type ServiceOrder,
} from '@/api/serviceOrder'
import { toast } from '@/platform/dialogs'
import { buildServiceOrderResultUrl } from '@/services/payment/orderPayment'
import { redirectPaymentSuccess, toServiceOrderPayState } from '@/services/payment/paymentFlow'
import { isPayable, isUnpaid } from '@/services/serviceOrders'

const isPaid = (order: ServiceOrder) => toServiceOrderPayState(order).paid

const showPaid = ({ id, realMoney, channelCode, payTime }: ServiceOrder) =>
  redirectPaymentSuccess(buildServiceOrderResultUrl, {
    outTradeNo: String(id), amount: realMoney, payChannel: channelCode, paidAt: payTime,
  })

/** An order that nobody will pay any more would keep its coupon and its visit, and could still be paid by mistake. */
const giveUp = (order: ServiceOrder) => isPayable(order)
  ? cancelUserOrder({ id: order.id, cancelReason: '4', otherReason: '修改预约信息，重新下单' })
  : cancelUserOrderByZero(order.id)

/** Keeps the order that the page has made until it is paid, so that another try doesn't make a second one. */
export function useHeldOrder() {
  let held: { id: string | number, wanted: string } | undefined

  /** The order for what the page shows: the one kept, or a new one in its place. None when it turns out to be paid. */
  async function orderFor(wanted: NewServiceOrder) {
    const text = JSON.stringify(wanted)
    const kept = held && await getUserOrder(held.id)
    if (kept && isPaid(kept)) return void showPaid(kept)
    if (kept && isPayable(kept) && held?.wanted === text) return kept
    if (kept && isUnpaid(kept)) await giveUp(kept)
    held = undefined
    const id = await createUserOrder(wanted)
    if (!id) return
    held = { id, wanted: text }
    const order = await getUserOrder(id)
    if (!order || isPayable(order)) return order
    release()
    toast('订单已超时，请重新下单')
  }

  const release = () => void (held = undefined)

  /** Time may have run out, or the money come in, while the page was covered. */
  async function check() {
    const asked = held
    const order = asked && await getUserOrder(asked.id)
    if (held !== asked || (order && isPayable(order))) return
    release()
    if (order && isPaid(order)) return showPaid(order)
    if (!order || !isUnpaid(order)) return
    toast('订单已超时，请重新下单')
    await giveUp(order)
  }

  return { orderFor, check, release }
}
