/** Reads reservations of activity, catering and fitness venues. Rented venues have other status codes: see `api/venueRent`. */
import dayjs from '@/platform/dayjs'
import { asItCame } from '@/utils/answer'
import { toClockText } from '@/utils/clock'
import { firstGiven } from '@/utils/shapes'
import { kindOf, type VenueReservation } from './api/venue'
import { isOver } from './offers'

const states = ['待支付', '待使用', '使用中', '已取消', '已完成', '已退款']

function toldStatus(record: Partial<VenueReservation>) {
  for (const value of [record.status, record.orderStatus, record.reservationStatus, record.statusCode, record.statusLabel]) {
    const text = String(value ?? '').trim()
    const state = states.findIndex(word => text.includes(word)) + 1
    const [found] = /^[1-6]$/.exec(text) ?? (state ? [String(state)] : /\b[1-6]\b/.exec(text)) ?? []
    if (found) return found
  }
  return ''
}

/** The service may note the payment before it changes the status. */
export const isPaid = (record: Partial<VenueReservation>) =>
  ['3', '5'].includes(record.payStatus ?? '') || ['2', '3', '5'].includes(toldStatus(record))

/** "1" to be paid, "2" to be used, "3" in use, "4" cancelled, "5" completed, "6" refunded, or nothing if the record has no status. */
export function readVenueOrderStatus(record: Partial<VenueReservation>) {
  const status = toldStatus(record)
  return status === '1' && isPaid(record) ? '2' : status
}

/** The name of the venue, with the room if it has several. */
export const reservedPlace = ({ newVenueName, venueName, detailName }: Partial<VenueReservation>) =>
  [newVenueName || venueName, detailName].filter(Boolean).join(' · ')

/** The text of the code that staff scan at the door. It holds the id just as the service writes it. */
export function buildVenueVerifyCode(record: Partial<VenueReservation>) {
  const { id } = asItCame(record)
  return firstGiven(id) === undefined
    ? ''
    : JSON.stringify({ biz: 'venue_reservation_verify', v: 1, id, reservationType: kindOf(record.reservationType) })
}

const dayOf = (value: unknown) => value && dayjs(value as string).isValid() ? dayjs(value as string).format('YYYY-MM-DD') : ''

/** Reads "HH:mm" from a time or from a whole date. */
export function clockOf(value: unknown) {
  const clock = toClockText(/\d{1,2}:\d{1,2}/.exec(String(value ?? ''))?.[0])
  return clock || (value && dayjs(value as string).isValid() ? dayjs(value as string).format('HH:mm') : '')
}

/** The last day of a card. A booking by the hour has none, even if it ends after midnight. */
export function lastDayOf({ reservationDate, realStartTime, startTime, realEndTime, reservationEndDate }: Partial<VenueReservation>) {
  const lastDay = dayOf(realEndTime) || dayOf(reservationEndDate) || (reservationEndDate ?? '')
  return !(realStartTime || startTime) || dayjs(lastDay).diff(dayOf(reservationDate), 'day') > 1 ? lastDay : ''
}

/** Writes when a reservation is: some hours of a day, a whole day, or the days of a card. */
export function reservationTime(record: Partial<VenueReservation>) {
  const { reservationDate, realStartTime, startTime, realEndTime, endTime } = record
  const day = dayOf(reservationDate) || '-'
  const lastDay = lastDayOf(record)
  if (lastDay && lastDay !== day) return `${day} 至 ${lastDay}`
  const [from, to] = [clockOf(realStartTime || startTime), clockOf(realEndTime || endTime)]
  return from || to ? `${day} ${from || '--:--'}-${to || '--:--'}` : day
}

/** Returns whether the time of the booking is over. */
export function isPast(record: Partial<VenueReservation>) {
  const { reservationDate, realStartTime, startTime, realEndTime, endTime } = record
  const lastDay = lastDayOf(record)
  const hours = { startTime: clockOf(realStartTime || startTime), endTime: clockOf(realEndTime || endTime) }
  return lastDay ? isOver(lastDay) : isOver(dayOf(reservationDate), hours)
}

/** Each kind of venue counts its own numbers, so number and kind together identify a reservation. Old links lack the kind. */
export interface ReservationKey {
  orderId: string
  reservationType?: string
}

export const keyOf = ({ orderId, id, orderNo, reservationType }: Partial<VenueReservation>) =>
  ({ orderId: firstGiven(orderId, id, orderNo) ?? '', reservationType: kindOf(reservationType) })

export const isReservation = (record: Partial<VenueReservation>, { orderId, reservationType }: ReservationKey) =>
  orderId !== '' && [record.orderId, record.orderNo, record.id].includes(orderId)
  && (!reservationType || kindOf(record.reservationType) === kindOf(reservationType))
