import { request, requestData, requestPage, type PageRequest, type Quietly } from './request'
import { withCode, type PayWay } from './serviceOrder'

/** A booked place, as the user's list of all kinds has it. */
export interface VenueReservation {
  id: string
  orderId?: string
  orderNo?: string
  /** "1" to be paid, "2" to be used, "3" in use, "4" cancelled, "5" completed, "6" refunded. */
  status?: string
  payStatus?: string
  payTime?: string
  /** Seconds until an unpaid one is given up. */
  payTimeOutCountDown?: string | number
  /** "A" activity, "B" catering, "C" fitness. */
  reservationType?: string
  newVenueName?: string
  venueName?: string
  /** The room of an activity venue. */
  detailName?: string | null
  userName?: string
  /** Yuan: the price, and what was paid. */
  amount?: string | number
  realMoney?: string | number
  reservationDate?: string
  /** The last day of a card. */
  reservationEndDate?: string
  startTime?: string
  endTime?: string
  realStartTime?: string
  realEndTime?: string
  [field: string]: unknown
}

/** An empty status asks for all. */
export const getMyActivityReservationPageAllList = (params: PageRequest & { status: string }, options?: Quietly) =>
  requestPage<VenueReservation>({
    url: '/app/communityNewVenueActivityReservation/getMyReservationQueryPageAllList', params, ...options,
  })

const asForm = { 'content-type': 'application/x-www-form-urlencoded' }

const pay = (kind: string) => (data: PayWay & { orderId: string }, code?: string) => request({
  url: withCode(`/app/communityNewVenue${kind}Reservation/pay`, code), method: 'post', data, headers: asForm, showErrorToast: false,
})

export const payActivityReservation = pay('Activity')
export const payCateringReservation = pay('Catering')
export const payFitnessReservation = pay('Fitness')

/** Opens the door of a booked place; answers once it is open. */
const openDoor = (kind: string) => (id: string) =>
  request({ url: `/app/communityNewVenue${kind}Reservation/export`, method: 'post', data: { id }, headers: asForm })

const exportActivityReservation = openDoor('Activity')
const exportCateringReservation = openDoor('Catering')
const exportFitnessReservation = openDoor('Fitness')

/** What isn't called otherwise is an activity's. */
const ofKind = <Call>(kind: string, activity: Call, catering: Call, fitness: Call) =>
  ({ B: catering, C: fitness })[kind.toUpperCase()] ?? activity

export const openVenueDoor = (kind: string, id: string) =>
  ofKind(kind, exportActivityReservation, exportCateringReservation, exportFitnessReservation)(id)

/** The service gives back what was paid. */
export const cancelTypedReservation = (kind: string, data: { orderId: string, refundReason: string }) => request({
  url: `/app/communityNewVenue${ofKind(kind, 'Activity', 'Catering', 'Fitness')}Reservation/cancelOrder`,
  method: 'post',
  data,
  headers: asForm,
})

export const getNewVenueReservationUserBalance = () =>
  requestData<{ balance?: number | string }>({ url: '/app/communityNewVenueReservation/getUserBalance' })
