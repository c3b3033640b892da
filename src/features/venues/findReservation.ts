import { kindOf, listReservations, type VenueReservation } from './api/venue'
import { isReservation, type ReservationKey } from './reservations'

const pageSize = 20
const pagesRead = 5
const numbers = ['orderId', 'orderNo', 'id'] as const

/**
 * The user's reservation that is meant; one that has only the digits of its number comes last. Without a kind there is none as
 * soon as two kinds have that number: nobody pays or cancels another one than they mean.
 */
export async function findReservation({ orderId, reservationType }: ReservationKey): Promise<VenueReservation | undefined> {
  const known: VenueReservation[] = []
  for (let pageNum = 1; pageNum <= pagesRead; pageNum++) {
    const { rows } = await listReservations({ pageNum, pageSize, status: '' }, { quiet: true })
    known.push(...rows)
    const isFound = reservationType && rows.some(row => row.orderId === orderId && kindOf(row.reservationType) === kindOf(reservationType))
    if (isFound || rows.length < pageSize) break
  }
  for (const number of [orderId, orderId.replace(/\D/g, '')]) {
    const found = known.filter(row => isReservation(row, { orderId: number, reservationType }))
    if (new Set(found.map(row => kindOf(row.reservationType))).size > 1) return
    if (found.length) return numbers.map(field => found.find(row => row[field] === number)).find(Boolean)
  }
}
