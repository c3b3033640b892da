/**
 * Places that are rented by the hour or by voucher: courts, rooms, halls. Activity, catering and fitness venues are booked
 * elsewhere (`venue`): their ids, status codes and endpoints have nothing to do with these.
 */
import type { PayWay } from '@/api/payWay'
import { path, request, requestData, requestId, requestList, requestPage, type PageRequest, type Quietly } from '@/api/request'

/** An hour of a day, from 0 to 23; a 0 at the end stands for 24. */
export interface HourMark {
  hour?: number | string
  /** 1: taken. */
  used?: string
}

export interface PricingPolicy {
  /** "1" is a price for the whole booking, "2" by the hour. The name explains any other. */
  pricingPolicyType?: string
  pricingPolicyTypeName?: string
  /** Yuan. */
  unitPrice?: number | string
  unit?: string
}

export interface RentVenue {
  /** Some answers name it one way, some another: `venueIdOf` reads it. */
  id?: string
  venueId?: string
  newVenueId?: string
  name?: string
  address?: string
  /** A value of the dictionary "venue_type_vouchers" or "venue_type_hour". */
  type?: string
  typeName?: string
  /** 1 by voucher for a whole day, 2 by the hour. */
  bookingType?: string
  communityId?: string
  communityName?: string
  coverImageUrl?: string
  /** Addresses joined by commas. */
  carouselImageUrl?: string
  carouselImage?: string
  depict?: string
  remarks?: string
  facilities?: string
  /** "HH:mm" */
  startTime?: string
  endTime?: string
  pricingPolicyList?: PricingPolicy[]
  /** In lists: the hours of the day that was asked for. */
  usedTimeList?: HourMark[]
}

/** A new booking. Its amounts are yuan, and the service checks them. */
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
  /** The pricing policy's type. */
  payType: number | string
  purpose: string
  userCouponId: string
}

/** One of the user's bookings. */
export interface RentedVenue extends Partial<VenueRentReservation> {
  id: string
  orderId?: string
  orderNo?: string
  /** "0" to be paid, "1" booked, "2" used, "3" refunded, "4" cancelled, "5" completed, "6" in use. */
  status?: string
  payStatus?: string
  payTime?: string
  /** The seconds until the service cancels an unpaid booking. */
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

/** The hours of a day, taken or free. */
export async function getRentVenueHours(data: { venueId: string, bookingType: 2, date: string, startTime: string, endTime: string }) {
  // JavaScript would round a long id, so it stays a text.
  const venueId = Number.isSafeInteger(Number(data.venueId)) ? Number(data.venueId) : data.venueId
  const answer = await requestData<HourAnswer | HourMark[]>({
    url: `${reservations}/getTimeSlot`, method: 'post', data: { ...data, venueId }, quiet: true,
  })
  const { usedTimeList, timeSlotList, list } = Object(answer) as HourAnswer
  return [usedTimeList, timeSlotList, list, answer].find(marks => Array.isArray(marks)) as HourMark[] | undefined ?? []
}

export type RentPriceRequest = Omit<VenueRentReservation, 'purpose' | 'userCouponId'>

/** The price without a coupon. */
export const getRentOrderAmount = (params: RentPriceRequest) =>
  requestData<string | number>({ url: `${reservations}/getOrderAmount`, params })

/** Returns the order's id. */
export const addRentReservation = (data: VenueRentReservation) =>
  requestId({ url: `${reservations}/add`, method: 'post', data })

export const payNewVenueReservation = (data: PayWay & { orderId: string, code?: string }) =>
  request({ url: `${reservations}/pay`, method: 'post', data, headers: asForm, showErrorToast: false })

/** An empty status asks for all bookings. The latest comes first. */
export const getMyNewVenueReservationPageList = (params: PageRequest & { status: string }, options?: Quietly) =>
  requestPage<RentedVenue>({ url: `${reservations}/getMyReservationQueryPageList`, params, ...options })

/** Opens the door. */
export const exportNewVenueReservation = (id: string) =>
  request({ url: `${reservations}/export`, method: 'post', data: { id }, headers: asForm })

export const cancelNewVenueReservationOrder = (orderId: string) =>
  request({ url: `${reservations}/cancelOrder`, method: 'post', data: { orderId, route: 1 }, headers: asForm })
