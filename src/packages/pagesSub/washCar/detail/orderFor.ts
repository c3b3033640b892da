import { isUnanswered, type Quietly } from '@/api/request'
import { createWashCarOrder, listWashCarOrders, type NewWash, type WashCarOrder } from '@/api/washCar'
import { isRecent, isUnderway } from '@/services/washCar/washes'

/** The user's wash on this machine: one that is paid, or the same one that an earlier try has left unpaid. */
async function findOrder({ machineno, washCarType, amount }: NewWash, options?: Quietly) {
  const { rows } = await listWashCarOrders({ pageNum: 1, pageSize: 20 }, options)
  const isSame = (order: WashCarOrder) =>
    order.payStatus === '0' && (order.washCarType ?? '') === washCarType && Number(order.amount) === amount
  const here = rows.filter(order => order.machineno === machineno && isRecent(order))
  return here.find(isUnderway) ?? here.find(isSame)
}

/** The wash to be paid, which is ordered once however often that is tried. */
export async function orderFor(wash: NewWash) {
  return await findOrder(wash) ?? createWashCarOrder(wash).catch(async (error) => {
    const made = isUnanswered(error) && await findOrder(wash, { quiet: true }).catch(() => undefined)
    if (!made) throw error
    return made
  })
}
