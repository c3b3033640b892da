import { ApiError } from '@/api/request'
import { runOnce } from '@/composables/runOnce'
import { modal, showLoading, toast } from '@/platform/dialogs'
import { exportNewVenueReservation } from './api/venueRent'
import { isRentPaid, type RentOrder } from './rented'
import { cancelRented, findRented } from './venueRentPayment'

/** What a user does with a booking of a rented venue; `changed` runs once the service has done it. */
export function useRentActions(order: () => Partial<RentOrder>, changed: () => unknown) {
  const id = () => order().id ?? ''
  /** Paid on another phone meanwhile, it is given up for a refund, of which the user hasn't read yet. */
  async function cancelAsSeen(id: string) {
    const latest = order().status === '0' && await findRented(row => row.id === id).catch(() => undefined)
    if (!latest || !isRentPaid(latest)) return cancelRented({ ...order(), id })
    const msg = '预约状态有变化，请核对后再操作'
    toast(msg)
    throw new ApiError({ code: 'CHANGED', msg })
  }

  const act = (
    missing: string, question: Parameters<typeof modal>[0], busy: string, send: (id: string) => Promise<unknown>, done: string,
  ) =>
    runOnce(async () => {
      if (!id()) return toast(missing)
      const { confirm } = await modal(question)
      if (!confirm) return
      const hideLoading = showLoading(busy)
      await send(id()).finally(hideLoading)
      toast({ text: done, icon: 'success' })
      await changed()
    })
  return {
    cancel: act('订单ID缺失', { title: '提示', text: '确定取消预约吗？' }, '取消中', cancelAsSeen, '取消预约成功'),
    openDoor: act('预约ID缺失', { title: '开门提示', text: '是否确认开门？' }, '开门中', exportNewVenueReservation, '开门成功'),
  }
}
