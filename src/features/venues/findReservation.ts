import type { PageRequest } from '@/api/request'
import { kindOf, listReservations, type VenueReservation } from './api/venue'
import { isReservation, type ReservationKey } from './reservations'

const pageSize = 20
const maxPages = 5

type ListBookings<Row> = (page: PageRequest & { status: string }) => Promise<{ rows: Row[], total?: number }>

export async function loadBookingsUntil<Row>(list: ListBookings<Row>, isMeant: (row: Row) => boolean = () => false) {
  const loaded: Row[] = []
  for (let pageNum = 1; pageNum <= maxPages; pageNum++) {
    const { rows, total = 0 } = await list({ pageNum, pageSize, status: '' })
    loaded.push(...rows)
    const isEnd = !rows.length || (rows.length < pageSize && total <= loaded.length)
    if (isEnd || rows.some(isMeant)) break
  }
  return loaded
}

const numberFields = ['orderId', 'orderNo', 'id'] as const

export async function findReservation({ orderId, reservationType }: ReservationKey): Promise<VenueReservation | undefined> {
  const kind = reservationType && kindOf(reservationType)
  const reservations = await loadBookingsUntil(
    page => listReservations(page, { quiet: true }),
    row => row.orderId === orderId && kindOf(row.reservationType) === kind,
  )
  for (const number of [orderId, orderId.replace(/\D/g, '')]) {
    const found = reservations.filter(row => isReservation(row, { orderId: number, reservationType }))
    // Two kinds of venues may use the same order number, and then the right reservation is unknown.
    if (new Set(found.map(row => kindOf(row.reservationType))).size > 1) return
    if (found.length) return numberFields.map(field => found.find(row => row[field] === number)).find(Boolean)
  }
}
