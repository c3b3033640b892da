/*
 * Offers cancelling and opening the door for one rented booking. Both read `order()` when they are
 * used, and run `afterwards` once they succeed.
 */
import { refuseChange } from '@/api/failures'
import { useSend } from '@/composables/useSend'
import { toast } from '@/platform/dialogs'
import { exportNewVenueReservation, rentStates } from './api/venueRent'
import { isRentPaid, type RentOrder } from './rented'
import { useOpenDoor } from './useOpenDoor'
import { cancelRented, findRented } from './venueRentPayment'

export function useRentActions(order: () => Partial<RentOrder>, afterwards: () => unknown) {
  const findBooking = (id: string) => findRented(row => row.id === id)

  async function checkPayment() {
    // Only an unpaid booking is looked up again, as it may have been paid since the page loaded.
    // If the lookup fails, cancelling goes on.
    const latest = order().status === rentStates.unpaid && await findBooking(order().id!).catch(() => undefined)
    if (latest && isRentPaid(latest)) refuseChange('预约状态有变化，请核对后再操作')
  }

  const cancel = useSend({
    getEntries() {
      const { id } = order()
      if (id) return { ...order(), id }
      toast('订单ID缺失')
    },
    question: () => '确定取消预约吗？',
    check: checkPayment,
    send: cancelRented,
    // A booking that isn't found gives an empty status, which doesn't count as cancelled.
    ifAnswerLost: async ({ id }) => [rentStates.refunded, rentStates.cancelled].includes((await findBooking(id))?.status ?? ''),
    loading: '取消中',
    onSaved() {
      toast({ text: '取消预约成功', icon: 'success' })
      return afterwards()
    },
  })
  return { cancel, openDoor: useOpenDoor(order, exportNewVenueReservation, afterwards) }
}
