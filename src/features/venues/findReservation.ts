import { maxPageSize as pageSize, type PageRequest } from '@/api/request'
import { kindOf, listReservations, venueStates, type VenueReservation } from './api/venue'
import { isReservation, numbersOf, type Numbered, type ReservationKey } from './reservations'

interface Booking extends Numbered { reservationType?: string }
type ListBookings<Row> = (page: PageRequest & { status: string }) => Promise<{ rows: Row[], total: number }>

const maxPages = 20

const isWhole = (rows: unknown[], total: number) => !rows.length || (rows.length < pageSize && total <= rows.length)

async function listAll<Row>(list: ListBookings<Row>, status: string) {
  const { rows, total } = await list({ pageNum: 1, pageSize, status })
  if (isWhole(rows, total)) return rows
  // The server may return fewer rows than asked for. If it leaves out the total, that is 0 here.
  const pageCount = Math.min(maxPages, Math.ceil(total / rows.length) || maxPages)
  const laterPages = Array.from({ length: pageCount }, (_, index) => index + 1).slice(1)
  const others = await Promise.all(laterPages.map(pageNum => list({ pageNum, pageSize, status })))
  return [...rows, ...others.flatMap(({ rows }) => rows)]
}

/** Two kinds of venues may use the same numbers. */
const identify = (row: Booking) => [...numbersOf(row), row.reservationType].join()

/**
 * Loads the latest bookings. If there are more, also loads the older ones in each of the `groups` of states, until `isMeant` accepts a
 * booking. An empty state means every state.
 */
export async function loadBookings<Row extends Booking>(
  list: ListBookings<Row>, groups: string[][], isMeant: (row: Row) => boolean = () => false,
) {
  const { rows, total } = await list({ pageNum: 1, pageSize, status: '' })
  if (isWhole(rows, total)) return rows
  let loaded = rows
  for (const states of groups) {
    if (loaded.some(isMeant)) break
    const older = await Promise.all(states.map(status => listAll(list, status)))
    loaded = [...new Map([...loaded, ...older.flat()].map(row => [identify(row), row])).values()]
  }
  return loaded
}

/** The user can still pay or use these bookings. */
export const currentStates = [venueStates.unpaid, venueStates.paid, venueStates.inUse]

const numberFields = ['orderId', 'orderNo', 'id'] as const

/** If `isCurrent` is set, bookings that ended long ago aren't searched. Use this for calls that repeat, such as those after a payment. */
export async function findReservation(
  { orderId, reservationType }: ReservationKey, { isCurrent = false } = {},
): Promise<VenueReservation | undefined> {
  const kind = reservationType && kindOf(reservationType)
  const reservations = await loadBookings(
    page => listReservations(page, { quiet: true }), isCurrent ? [currentStates] : [currentStates, ['']],
    row => row.orderId === orderId && kindOf(row.reservationType) === kind,
  )
  for (const number of [orderId, orderId.replace(/\D/g, '')]) {
    const found = reservations.filter(row => isReservation(row, { orderId: number, reservationType }))
    // Two kinds of venues may use the same order number, and then the right reservation is unknown.
    if (new Set(found.map(row => kindOf(row.reservationType))).size > 1) return
    if (found.length) return numberFields.map(field => found.find(row => row[field] === number)).find(Boolean)
  }
}
