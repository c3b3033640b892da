/**
 * Courts, rooms and halls that are rented by the hour or by voucher. Other venues are in `venue`, with different ids, status codes and
 * endpoints.
 */
import type { PayWay } from '@/api/payWay'
import { path, request, requestData, requestId, requestList, requestPage, type PageRequest, type QuietOption } from '@/api/request'

export interface HourMark {
  /** An hour from 0 to 23, or a text such as "工作日 14:00-16:00". At the end of a list, 0 means midnight (24). */
  hour?: number | string
  /** "1" if the time is taken. */
  used?: string
}

/** What the price is for. `pricingPolicyTypeName` explains all other values of `pricingPolicyType`. */
export const pricingPolicyTypes = { perBooking: '1', perHour: '2' }

export interface PricingPolicy {
  /** One of `pricingPolicyTypes`, or another value. */
  pricingPolicyType?: string
  pricingPolicyTypeName?: string
  /** In yuan. */
  unitPrice?: number | string
  unit?: string
}

/** With a voucher, a venue is booked for whole days. */
export const bookingTypes = { byVoucher: '1', byHour: '2' }

export interface RentVenue {
  /** The server fills only one of these three id fields, and `venueIdOf` finds it. */
  id?: string
  venueId?: string
  newVenueId?: string
  name?: string
  address?: string
  /** A value of the dictionary "venue_type_vouchers" or "venue_type_hour". */
  type?: string
  typeName?: string
  /** One of `bookingTypes`. */
  bookingType?: string
  communityId?: string
  communityName?: string
  coverImageUrl?: string
  /** Addresses of pictures, joined by commas. */
  carouselImageUrl?: string
  carouselImage?: string
  depict?: string
  remarks?: string
  facilities?: string
  /** "HH:mm" */
  startTime?: string
  endTime?: string
  pricingPolicyList?: PricingPolicy[]
  /** Only the venues in a list have this field. */
  usedTimeList?: HourMark[]
}

/** The `payType` of a booking by the hour, and of a voucher without a type. */
export const defaultPayType = 1

/** The amount is in yuan, and the server checks it. */
export interface VenueRentReservation {
  communityId?: string
  communityName?: string
  newVenueId: string
  newVenueName?: string
  venueType?: string
  venueTypeName: string
  address: string
  remarks: string
  /** "YYYY-MM-DD" */
  reservationDate: string
  /** "HH:mm" */
  startTime: string
  endTime: string
  amount: number
  /** The `pricingPolicyType` of the chosen voucher, or `defaultPayType`. */
  payType: number | string
  purpose: string
  userCouponId: string
}

/** The values of `status`. Other venues have other codes. */
export const rentStates = { unpaid: '0', paid: '1', used: '2', refunded: '3', cancelled: '4', completed: '5', inUse: '6' }

export interface RentedVenue extends Partial<VenueRentReservation> {
  id: string
  orderId?: string
  orderNo?: string
  /** One of `rentStates`. */
  status?: string
  /** One of `venuePayStates`. */
  payStatus?: string
  payTime?: string
  /** The seconds until the server cancels an unpaid booking. */
  payTimeOutCountDown?: number | string
  coverImageUrl?: string
  pricingPolicyTypeName?: string
}

const reservations = '/app/communityNewVenueReservation'
const asForm = { 'content-type': 'application/x-www-form-urlencoded' }

export const listRentVenues = (params: { type: string, communityId: string, date: string }) =>
  requestList<RentVenue>({ url: '/app/communityNewVenue/list', params })

export const getRentVenue = (id: string) => requestData<RentVenue>({ url: path`/app/communityNewVenue/${id}` })

interface HourAnswer { usedTimeList?: HourMark[], timeSlotList?: HourMark[], list?: HourMark[] }

export async function getRentVenueHours(data: { venueId: string, date: string, startTime: string, endTime: string }) {
  // The server expects numbers, but a very long id is sent as text because JavaScript would round it.
  const venueId = Number.isSafeInteger(Number(data.venueId)) ? Number(data.venueId) : data.venueId
  const bookingType = Number(bookingTypes.byHour)
  const answer = await requestData<HourAnswer | HourMark[]>({
    url: `${reservations}/getTimeSlot`, method: 'post', data: { ...data, venueId, bookingType }, quiet: true,
  })
  const { usedTimeList, timeSlotList, list } = Object(answer) as HourAnswer
  return [usedTimeList, timeSlotList, list, answer].find(marks => Array.isArray(marks)) as HourMark[] | undefined ?? []
}

export type RentPriceRequest = Omit<VenueRentReservation, 'purpose' | 'userCouponId'>

/** Returns the price without a coupon's discount. */
export const getRentOrderAmount = (params: RentPriceRequest) =>
  requestData<string | number>({ url: `${reservations}/getOrderAmount`, params })

export const addRentReservation = (data: VenueRentReservation) =>
  requestId({ url: `${reservations}/add`, method: 'post', data })

export const payNewVenueReservation = (data: PayWay & { orderId: string, code?: string }) =>
  request({ url: `${reservations}/pay`, method: 'post', data, headers: asForm })

/** An empty status means every status. */
export const getMyNewVenueReservationPageList = (params: PageRequest & { status: string }, options?: QuietOption) =>
  requestPage<RentedVenue>({ url: `${reservations}/getMyReservationQueryPageList`, params, ...options })

/** This call opens the door of the booked venue. */
export const exportNewVenueReservation = (id: string) =>
  request({ url: `${reservations}/export`, method: 'post', data: { id }, headers: asForm })

export const cancelNewVenueReservationOrder = (orderId: string) =>
  request({ url: `${reservations}/cancelOrder`, method: 'post', data: { orderId, route: 1 }, headers: asForm })
