/*
 * Turns a server row for a rented venue into a `RentOrder` and derives from it what the user sees
 * and may do. `toRentOrder` comes first: it settles the field names and the status, and the later
 * functions rely on its texts. What was rented is known only from the words in `consumeType`,
 * which `passOf` reads; the last day, the actions and the time text all follow from that.
 */
import dayjs from '@/platform/dayjs'
import { firstGiven } from '@/utils/shapes'
import { statusTable } from '@/utils/statusTable'
import { venuePayStates } from './api/venue'
import { rentStates, type RentedVenue } from './api/venueRent'
import { areHoursOver } from './offers'
import { passOf } from './passes'
import { clockOf } from './reservations'
import { payableUntil } from './timeToPay'

export const rentStatus = statusTable({
  [rentStates.unpaid]: ['待支付', 'primary'],
  [rentStates.paid]: ['预约中', 'primary'],
  [rentStates.used]: ['已使用', 'success'],
  [rentStates.refunded]: ['已退款', 'primary'],
  [rentStates.cancelled]: ['已取消', 'text-grey'],
  [rentStates.completed]: ['已完成', 'success'],
  [rentStates.inUse]: ['使用中', 'primary'],
}, ['', 'text-grey'])

/** The user can still pay or use these bookings. */
export const currentRentStates = [rentStates.unpaid, rentStates.paid, rentStates.inUse]

/**
 * Includes the states that come after payment, since a booking in use or completed has been paid
 * for as well.
 */
const paidStates = [rentStates.paid, rentStates.used, rentStates.completed, rentStates.inUse]
/**
 * Either field is enough: a paid `payStatus` counts even while `status` still says unpaid.
 */
export const isRentPaid = ({ payStatus, status }: Pick<RentedVenue, 'payStatus' | 'status'>) =>
  [venuePayStates.paid, venuePayStates.alsoPaid].includes(payStatus ?? '') || paidStates.includes(status ?? '')

/** The server uses several names for the same field. */
export function toRentOrder(row: Partial<RentedVenue>) {
  // A copy with a looser type, so that `text` can look up field names that `RentedVenue` may not
  // declare.
  const all: Record<string, unknown> = { ...row }
  // The order of the names is their priority. Numbers become texts, and a field given under none
  // of its names becomes an empty text.
  const text = (...fields: string[]) => String(firstGiven(...fields.map(field => all[field])) ?? '')
  return {
    id: text('id'),
    orderId: text('orderId'),
    orderNo: text('orderNo'),
    /** The server may show a paid booking as unpaid for a moment. */
    status: row.status === rentStates.unpaid && isRentPaid(row) ? rentStates.paid : text('status'),
    communityName: text('communityName'),
    venueName: text('newVenueName'),
    venueAddress: text('address'),
    coverImageUrl: text('coverImageUrl', 'coverImage', 'thumbnail', 'imgUrl'),
    /** What the price is charged for, such as "按小时", "单次票" or "月卡". */
    consumeType: text('pricingPolicyTypeName', 'pricingPolicyType', 'typeName'),
    purpose: text('purpose'),
    reservationDate: text('reservationDate'),
    startTime: text('startTime'),
    endTime: text('endTime'),
    /** In yuan, or empty if the amount is unknown. */
    amount: text('amount', 'payAmount', 'orderAmount', 'totalAmount', 'totalFee'),
    payableUntil: payableUntil(row),
  }
}
export type RentOrder = ReturnType<typeof toRentOrder>

export function rentActions({ status, consumeType }: Pick<RentOrder, 'status' | 'consumeType'>) {
  // Only a booking in use gets a pass here. A "月卡" in use can be refunded and opens the door, a
  // "季卡" or "单次票" only opens the door, and "按小时" gives no pass and so neither.
  const pass = status === rentStates.inUse ? passOf(consumeType) : undefined
  return {
    cancel: [rentStates.unpaid, rentStates.paid].includes(status) ? '取消订单' : pass?.months === 1 ? '退款' : '',
    pay: status === rentStates.unpaid,
    door: status === rentStates.paid || Boolean(pass),
  }
}

/** Returns nothing if the booking is for one day. */
export function lastRentDayOf({ consumeType, reservationDate }: Pick<RentOrder, 'consumeType' | 'reservationDate'>) {
  const pass = passOf(consumeType)
  // Counts days, not calendar months: a "月卡" from 1 March ends 30 days later, on 31 March. A
  // single visit has 0 months and so no last day, just like a booking by the hour.
  return pass?.months ? dayjs(reservationDate).add(pass.days, 'day') : undefined
}

/**
 * The hours are applied to the last day, so a pass isn't past until its final day, while other
 * bookings are judged on the reserved day itself.
 */
export const isRentPast = (order: RentOrder) => areHoursOver(
  (lastRentDayOf(order) ?? dayjs(order.reservationDate)).format('YYYY-MM-DD'),
  { startTime: clockOf(order.startTime), endTime: clockOf(order.endTime) },
)

export function rentTimeText(order: Pick<RentOrder, 'consumeType' | 'reservationDate' | 'startTime' | 'endTime'>) {
  const { reservationDate, startTime, endTime } = order
  const day = dayjs(reservationDate)
  if (!reservationDate || !day.isValid()) return '-'
  // The dash belongs to the format of the last day, so it disappears together with that day. A
  // "月卡" reads like "2025/03/01-2025/03/31 08:00-22:00", a booking by the hour like "2025/03/01
  // 08:00-10:00".
  return `${day.format('YYYY/MM/DD')}${lastRentDayOf(order)?.format('-YYYY/MM/DD') ?? ''} ${clockOf(startTime)}-${clockOf(endTime)}`
}
