/** For bookings of rented venues, see `rented.ts`. */
import dayjs from '@/platform/dayjs'
import { getOriginal } from '@/utils/answer'
import { toClockText, toEndMinutes, toMinutes } from '@/utils/clock'
import { isSameValue } from '@/utils/sameValue'
import { firstGiven } from '@/utils/shapes'
import { kindOf, venuePayStates, venueStates, type VenueReservation } from './api/venue'
import { areHoursOver } from './offers'

const states = Object.values(venueStates)
const stateWords = {
  [venueStates.unpaid]: '待支付',
  [venueStates.paid]: '待使用',
  [venueStates.inUse]: '使用中',
  [venueStates.cancelled]: '已取消',
  [venueStates.completed]: '已完成',
  [venueStates.refunded]: '已退款',
}

/** The server sends the status in different fields, as a number or as a word such as "待使用". */
function findStatus(record: Partial<VenueReservation>) {
  for (const value of [record.status, record.orderStatus, record.reservationStatus, record.statusCode, record.statusLabel]) {
    const text = String(value ?? '').trim()
    const found = states.find(state => text === state)
      ?? states.find(state => text.includes(stateWords[state]))
      ?? /\b[1-6]\b/.exec(text)?.[0]
    if (found) return found
  }
  return ''
}

/** The server may change the status later than `payStatus`. */
export const isPaid = (record: Partial<VenueReservation>) =>
  [venuePayStates.paid, venuePayStates.alsoPaid].includes(record.payStatus ?? '')
  || [venueStates.paid, venueStates.inUse, venueStates.completed].includes(findStatus(record))

/** Returns one of `venueStates`, or an empty text if the record has none. */
export function readVenueOrderStatus(record: Partial<VenueReservation>) {
  const status = findStatus(record)
  return status === venueStates.unpaid && isPaid(record) ? venueStates.paid : status
}

export const reservedPlace = ({ newVenueName, venueName, detailName }: Partial<VenueReservation>) =>
  [newVenueName || venueName, detailName].filter(Boolean).join(' · ')

/** The QR code needs the id exactly as the server sent it. */
export function buildVenueVerifyCode(record: Partial<VenueReservation>) {
  const { id } = getOriginal(record)
  return firstGiven(id) === undefined
    ? ''
    : JSON.stringify({ biz: 'venue_reservation_verify', v: 1, id, reservationType: kindOf(record.reservationType) })
}

const dayOf = (value: unknown) => value && dayjs(value as string).isValid() ? dayjs(value as string).format('YYYY-MM-DD') : ''

export function clockOf(value: unknown) {
  const clock = toClockText(/\d{1,2}:\d{1,2}/.exec(String(value ?? ''))?.[0])
  return clock || (value && dayjs(value as string).isValid() ? dayjs(value as string).format('HH:mm') : '')
}

/** Returns the last valid day of a gym card, or nothing for a booking by the hour. */
export function lastDayOf({ reservationDate, realStartTime, startTime, realEndTime, reservationEndDate }: Partial<VenueReservation>) {
  const lastDay = dayOf(realEndTime) || dayOf(reservationEndDate) || (reservationEndDate ?? '')
  return !(realStartTime || startTime) || dayjs(lastDay).diff(dayOf(reservationDate), 'day') > 1 ? lastDay : ''
}

export function reservationTime(record: Partial<VenueReservation>) {
  const { reservationDate, realStartTime, startTime, realEndTime, endTime } = record
  const day = dayOf(reservationDate) || '-'
  const lastDay = lastDayOf(record)
  if (lastDay && lastDay !== day) return `${day} 至 ${lastDay}`
  const [from, to] = [clockOf(realStartTime || startTime), clockOf(realEndTime || endTime)]
  return from || to ? `${day} ${from || '--:--'}-${to || '--:--'}` : day
}

export interface BookedTime {
  reservationDate?: string
  startTime?: string
  endTime?: string
  /** The room. The server may leave it out. */
  detailId?: unknown
}

/** The minutes since midnight. A booking without hours, such as a gym card, lasts all day. */
function spanOf({ startTime, endTime }: BookedTime) {
  const [from, to] = [clockOf(startTime), clockOf(endTime)]
  return [toMinutes(from), toEndMinutes(from, to)]
}

/** The whole hours, rounded up because a venue may close before the last one is over. */
export function hoursOf(booking: BookedTime) {
  const [start, end] = spanOf(booking)
  return Math.ceil((end - start) / 60)
}

export function overlaps(one: BookedTime, other: BookedTime) {
  const isOtherRoom = one.detailId && other.detailId && one.detailId !== other.detailId
  if (isOtherRoom || !isSameValue(one.reservationDate, other.reservationDate)) return false
  const [[start, end], [otherStart, otherEnd]] = [one, other].map(spanOf)
  return start < otherEnd && otherStart < end
}

type Days = [first: string | undefined, last?: string]
/** Without a last day, a booking lasts one day. */
export function overlapInDays(...bookings: [one: Days, other: Days]) {
  const [[start, end], [otherStart, otherEnd]] = bookings.map(([first, last]) => [dayOf(first), dayOf(last) || dayOf(first)])
  return start <= otherEnd && otherStart <= end
}

export function isPast(record: Partial<VenueReservation>) {
  const { reservationDate, realStartTime, startTime, realEndTime, endTime } = record
  const lastDay = lastDayOf(record)
  const hours = { startTime: clockOf(realStartTime || startTime), endTime: clockOf(realEndTime || endTime) }
  return lastDay ? areHoursOver(lastDay) : areHoursOver(dayOf(reservationDate), hours)
}

/** Two kinds of venues may use the same `orderId`. Only old links have no `reservationType`. */
export interface ReservationKey {
  orderId: string
  reservationType?: string
}

/** After a new booking, the server may return any of these three numbers. */
export interface Numbered { id?: string, orderId?: string, orderNo?: string }
export const numbersOf = ({ orderId, id, orderNo }: Numbered) => [orderId, id, orderNo].flatMap(number => firstGiven(number) ?? [])

export const keyOf = ({ orderId, id, orderNo, reservationType }: Partial<VenueReservation>) =>
  ({ orderId: firstGiven(orderId, id, orderNo) ?? '', reservationType: kindOf(reservationType) })

export const isReservation = (record: Partial<VenueReservation>, { orderId, reservationType }: ReservationKey) =>
  orderId !== '' && [record.orderId, record.orderNo, record.id].includes(orderId)
  && (!reservationType || kindOf(record.reservationType) === kindOf(reservationType))
