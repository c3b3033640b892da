/** For bookings of rented venues, see `rented.ts`. */
import dayjs from '@/platform/dayjs'
import { getOriginal } from '@/utils/answer'
import { toClockText, toEndMinutes, toMinutes } from '@/utils/clock'
import { isSameValue } from '@/utils/sameValue'
import { firstGiven } from '@/utils/shapes'
import { kindOf, type VenueReservation } from './api/venue'
import { areHoursOver } from './offers'

const states = ['待支付', '待使用', '使用中', '已取消', '已完成', '已退款']

/** The server sends the status in different fields, as a number or as a word such as "待使用". */
function findStatus(record: Partial<VenueReservation>) {
  for (const value of [record.status, record.orderStatus, record.reservationStatus, record.statusCode, record.statusLabel]) {
    const text = String(value ?? '').trim()
    const state = states.findIndex(word => text.includes(word)) + 1
    const [found] = /^[1-6]$/.exec(text) ?? (state ? [String(state)] : /\b[1-6]\b/.exec(text)) ?? []
    if (found) return found
  }
  return ''
}

/** The server may change the status later than `payStatus`. */
export const isPaid = (record: Partial<VenueReservation>) =>
  ['3', '5'].includes(record.payStatus ?? '') || ['2', '3', '5'].includes(findStatus(record))

/** Returns the status: "1" unpaid, "2" paid, "3" in use, "4" cancelled, "5" completed, "6" refunded. */
export function readVenueOrderStatus(record: Partial<VenueReservation>) {
  const status = findStatus(record)
  return status === '1' && isPaid(record) ? '2' : status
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

/** A booking without hours, such as a gym card, lasts all day. */
export function overlaps(one: BookedTime, other: BookedTime) {
  const isOtherRoom = one.detailId && other.detailId && one.detailId !== other.detailId
  if (isOtherRoom || !isSameValue(one.reservationDate, other.reservationDate)) return false
  const [[start, end], [otherStart, otherEnd]] = [one, other].map(({ startTime, endTime }) => {
    const [from, to] = [clockOf(startTime), clockOf(endTime)]
    return [toMinutes(from), toEndMinutes(from, to)]
  })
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

export const keyOf = ({ orderId, id, orderNo, reservationType }: Partial<VenueReservation>) =>
  ({ orderId: firstGiven(orderId, id, orderNo) ?? '', reservationType: kindOf(reservationType) })

export const isReservation = (record: Partial<VenueReservation>, { orderId, reservationType }: ReservationKey) =>
  orderId !== '' && [record.orderId, record.orderNo, record.id].includes(orderId)
  && (!reservationType || kindOf(record.reservationType) === kindOf(reservationType))
