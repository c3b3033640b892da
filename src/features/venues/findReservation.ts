import type { PageRequest } from '@/api/request'
import { kindOf, listReservations, type VenueReservation } from './api/venue'
import { isReservation, type ReservationKey } from './reservations'

const pageSize = 20
const pagesRead = 5

type ListBookings<Row> = (page: PageRequest & { status: string }) => Promise<{ rows: Row[], total?: number }>

/** Loads a list of bookings page by page, until `isMeant` accepts a booking or the page limit is reached. */
export async function readUntil<Row>(list: ListBookings<Row>, isMeant: (row: Row) => boolean = () => false) {
  const known: Row[] = []
  for (let pageNum = 1; pageNum <= pagesRead; pageNum++) {
    const { rows, total = 0 } = await list({ pageNum, pageSize, status: '' })
    known.push(...rows)
    const isEnd = !rows.length || (rows.length < pageSize && total <= known.length)
    if (isEnd || rows.some(isMeant)) break
  }
  return known
}

const numbers = ['orderId', 'orderNo', 'id'] as const

/**
 * Finds one of the user's reservations by its number. If no number is equal, only the digits are compared. Two kinds of venues may use
 * the same number. If the key doesn't name the kind then, nothing is returned, so that nobody pays or cancels the wrong reservation.
 */
export async function findReservation({ orderId, reservationType }: ReservationKey): Promise<VenueReservation | undefined> {
  const kind = reservationType && kindOf(reservationType)
  const known = await readUntil(
    page => listReservations(page, { quiet: true }),
    row => row.orderId === orderId && kindOf(row.reservationType) === kind,
  )
  for (const number of [orderId, orderId.replace(/\D/g, '')]) {
    const found = known.filter(row => isReservation(row, { orderId: number, reservationType }))
    if (new Set(found.map(row => kindOf(row.reservationType))).size > 1) return
    if (found.length) return numbers.map(field => found.find(row => row[field] === number)).find(Boolean)
  }
}
