import dayjs from '@/platform/dayjs'
import { firstGiven } from '@/utils/shapes'
import { statusTable } from '@/utils/statusTable'
import { kindOf, venueStates, type VenueReservation } from './api/venue'
import { passOf } from './passes'
import { clockOf, lastDayOf, readVenueOrderStatus } from './reservations'
import { payableUntil } from './timeToPay'

const text = (...values: unknown[]) => String(firstGiven(...values) ?? '')

/** The server names the fields differently for each kind of venue. */
export function toVenueOrder(reservation: VenueReservation) {
  const { id, newVenueName, address, reservationType, isAccessControl, ...all } = reservation
  return {
    id,
    /** Two kinds of venues can use the same id. */
    key: `${id}:${kindOf(reservationType)}`,
    orderId: text(all.orderId),
    orderNo: text(all.orderNo),
    communityName: text(all.communityName),
    venueName: text(newVenueName),
    newVenueName: text(newVenueName),
    detailName: text(all.detailName),
    venueAddress: text(address),
    address: text(address),
    coverImageUrl: text(all.coverImageUrl, all.coverImage, all.thumbnail, all.imgUrl),
    /** What the price is charged for: one use, an hour, a month, a quarter or a year. */
    consumeType: text(all.consumeType, all.pricingPolicyTypeName, all.pricingPolicyType, all.typeName),
    reservationDate: text(all.reservationDate),
    startTime: text(all.startTime),
    endTime: text(all.endTime),
    realEndTime: text(all.realEndTime),
    reservationEndDate: text(all.reservationEndDate),
    status: readVenueOrderStatus(reservation),
    /** One of `venueKinds`. */
    reservationType: text(reservationType),
    reservationTypeRaw: text(reservationType),
    /** In yuan, or empty if the amount is unknown. */
    amount: text(all.amount, all.payAmount, all.orderAmount, all.totalAmount, all.totalFee),
    /** The paid amount in yuan. A refund returns this amount. */
    realMoney: text(all.realMoney),
    payableUntil: payableUntil(reservation),
    /** "1" if the app can open the door. */
    isAccessControl,
    payUrl: text(all.payUrl),
    purpose: text(all.purpose),
    venueTypeName: text(all.venueTypeName),
  }
}
export type VenueOrder = ReturnType<typeof toVenueOrder>

type Times = Pick<VenueOrder, 'consumeType' | 'reservationDate' | 'startTime' | 'endTime' | 'realEndTime' | 'reservationEndDate'>

/** `time` may contain the date. */
function momentOf(date: string, time: string) {
  const isClock = time.includes(':') && !time.includes('-')
  return dayjs(isClock ? `${dayjs(date).format('YYYY-MM-DD')} ${time}` : time || date)
}

export function venueTimeText(order: Times) {
  const date = dayjs(order.reservationDate)
  if (!date.isValid()) return '-'
  const lastDay = lastDayOf(order)
  if (lastDay) return `有效期至${lastDay}`
  return [date.format('YYYY-MM-DD'), [order.startTime, order.endTime].map(clockOf).filter(Boolean).join('-')].join(' ').trim()
}

function periodOf({ reservationDate }: Times, months: number) {
  const start = dayjs(reservationDate).startOf('day')
  return [start, start.add(months, 'month').endOf('day')]
}

const visitOf = ({ reservationDate, startTime, endTime, realEndTime }: Times) =>
  [momentOf(reservationDate, startTime), momentOf(reservationDate, realEndTime || endTime || startTime)]

/** For bookings by the hour, only the server knows whether they are in use. */
function isInUse(order: Times) {
  const pass = passOf(order.consumeType)
  if (!pass) return false
  const [start, end] = pass.months ? periodOf(order, pass.months) : visitOf(order)
  return !dayjs().isBefore(start) && !dayjs().isAfter(end) && start.isValid() && end.isValid()
}

const statusOf = statusTable({
  [venueStates.unpaid]: ['待支付', 'primary'],
  [venueStates.paid]: ['待使用', 'success'],
  [venueStates.inUse]: ['使用中', 'warning'],
  [venueStates.cancelled]: ['已取消', 'text-grey'],
  [venueStates.completed]: ['已完成', 'success'],
  [venueStates.refunded]: ['已退款', 'primary'],
}, ['', 'text-grey'])

export const venueStateOf = (order: VenueOrder) =>
  order.status === venueStates.paid && isInUse(order) ? venueStates.inUse : order.status
export const venueStatus = (order: VenueOrder) => statusOf(venueStateOf(order))
