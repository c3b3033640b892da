/**
 * Venues for activities (A), private dining (B) and fitness (C). Each kind has its own ids and endpoints. `venueRent` has the venues
 * that are rented by the hour or by voucher.
 */
import { withLoginCode, type PayWay } from '@/api/payWay'
import { path, request, requestData, requestId, requestList, requestPage, type PageRequest, type Quietly } from '@/api/request'
import { readPrice } from '@/utils/money'
import type { HourMark } from './venueRent'

export const venueKinds = {
  A: { endpoint: 'Activity', label: '活动类', payment: '场地预约支付' },
  B: { endpoint: 'Catering', label: '私享类', payment: '私享场地预约支付' },
  C: { endpoint: 'Fitness', label: '健身房类', payment: '健身场地预约支付' },
}
export type ReservationKind = keyof typeof venueKinds

/** A record without a kind belongs to an activity venue. */
export const kindOf = (type?: string | null) => (['B', 'C'] as const).find(kind => kind === type?.toUpperCase()) ?? 'A'

/** "HH:mm", with or without seconds, or its parts. */
type ClockTime = string | { hour: number, minute: number }

export interface VenuePackage {
  id?: string
  name?: string | null
  /** On which days it is offered: 1 all, 2 holidays, 3 the others. */
  priceRule?: string
  /** The length in hours. Some answers name it one way, some another. */
  hour?: number | string
  packageHour?: number | string
  durationHour?: number | string
  startTime?: ClockTime
  endTime?: ClockTime
  /** How many days a card is valid, if its name doesn't say it. */
  days?: number | string
  /** Yuan. */
  unitPrice?: number | string
}

/** A room of a venue. Answers name its fields, and the list itself, in several ways: `roomsOf` reads them. */
export type VenueRoom = Partial<Record<
  'detailId' | 'id' | 'roomId' | 'subRoomId' | 'newVenueDetailId' | 'detailName' | 'name' | 'roomName' | 'subRoomName', string
>>

export interface Venue {
  /** Some answers have another of these three fields: `venueIdOf` reads them. */
  id?: string
  newVenueId?: string
  venueId?: string
  name?: string
  address?: string
  communityId?: string
  communityName?: string
  coverImageUrl?: string
  /** Addresses joined by commas. */
  carouselImageUrl?: string
  carouselImage?: string
  depict?: string
  facilities?: string
  /** Rich text. */
  spaceIntro?: string
  /** Opening hours. */
  startTime?: ClockTime
  endTime?: ClockTime
  /** Yuan an hour. */
  workdayFee?: number | string
  holidayFee?: number | string
  fee?: number | string
  unitPrice?: number | string
  packages?: VenuePackage[]
  packageList?: VenuePackage[]
  packageVOList?: VenuePackage[]
  detailList?: VenueRoom[]
  details?: VenueRoom[]
  roomList?: VenueRoom[]
  subRoomList?: VenueRoom[]
  children?: VenueRoom[]
  /** Only in lists: which hours of the day are taken. */
  usedTimeList?: HourMark[]
  /** How many people come, and how many may. */
  bookedNum?: number
  capacity?: number
}

/** A booked place, as the user's list of all kinds has it. */
export interface VenueReservation {
  id: string
  orderId?: string
  orderNo?: string
  /** "1" to be paid, "2" to be used, "3" in use, "4" cancelled, "5" completed, "6" refunded. */
  status?: string
  payStatus?: string
  payTime?: string
  /** The seconds until the service cancels an unpaid booking. */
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

/** The user's choice at a venue. Each kind of venue needs only some of the fields. */
export interface ReservationWishes {
  newVenueId: string
  /** "YYYY-MM-DD" */
  reservationDate: string
  /** The last day of a card. */
  reservationEndDate?: string
  /** "HH:mm" */
  startTime?: string
  endTime?: string
  detailId?: string
  detailName?: string
  packageId?: string
  isPackage?: 0 | 1
  packageHour?: number
  days?: number
  packageUnitPrice?: number
  userCouponId?: string
}

/** Amounts are yuan, and the service decides them by itself. */
export interface ReservationOrder extends ReservationWishes {
  communityId: string
  communityName: string
  newVenueName: string
  address: string
  remarks: string
  userName: string
  userId?: string
  phone: string
  amount: number
  realMoney: number
  status?: string
  payStatus: string
  purpose: string
}

const venues = (kind: ReservationKind) => `/app/communityNewVenue${venueKinds[kind].endpoint}`
const reservations = (kind: ReservationKind) => `${venues(kind)}Reservation`
const asForm = { 'content-type': 'application/x-www-form-urlencoded' }

interface VenueSearch { type: string, communityId: string, date: string }
export const listVenues = (kind: ReservationKind) => (params: VenueSearch) => requestList<Venue>({ url: `${venues(kind)}/list`, params })

export const getVenue = (kind: ReservationKind, id: string) => requestData<Venue>({ url: `${venues(kind)}${path`/${id}`}` })

export interface MarksQuery { venueId: string, date: string, detailId?: string }
/** Which times of a day are taken: the hours of an activity venue or of one of its rooms, or the labelled times of a private one. */
export const getReservationTimeSlotsStatus = (kind: 'A' | 'B', params: MarksQuery) =>
  requestList<HourMark>({ url: `${reservations(kind)}/getTimeSlotsStatus`, params, quiet: true })

const pricedBy: Record<ReservationKind, (keyof ReservationWishes)[]> = {
  A: ['newVenueId', 'reservationDate', 'startTime', 'endTime', 'isPackage', 'packageUnitPrice', 'userCouponId'],
  B: ['newVenueId', 'reservationDate', 'startTime', 'endTime', 'packageId', 'packageHour', 'packageUnitPrice', 'userCouponId'],
  C: ['newVenueId', 'reservationDate', 'reservationEndDate', 'packageId', 'days', 'packageUnitPrice', 'userCouponId'],
}

/** Yuan. */
export async function getReservationOrderAmount(kind: ReservationKind, wishes: ReservationWishes) {
  const asked = { isPackage: 0, packageUnitPrice: 0, ...wishes }
  const params = Object.fromEntries(pricedBy[kind].map(field => [field, asked[field] ?? '']))
  // The caller decides whether the refusal of a coupon is shown.
  const showErrorToast = !wishes.userCouponId
  return readPrice(await requestData({ url: `${reservations(kind)}/getOrderAmount`, params, showErrorToast }))
}

/** Returns the order's id. */
export const addReservation = (kind: ReservationKind, data: ReservationOrder) =>
  requestId({ url: `${reservations(kind)}/add`, method: 'post', data })

/** Books for somebody without the app, free of charge. Only staff may. */
export const addReservationOnBehalf = (kind: 'A' | 'B', data: ReservationOrder) =>
  request({ url: `${reservations(kind)}/addTwo`, method: 'post', data })

/** The user's bookings of all kinds; an empty status asks for all. */
export const listReservations = (params: PageRequest & { status: string }, options?: Quietly) =>
  requestPage<VenueReservation>({
    url: '/app/communityNewVenueActivityReservation/getMyReservationQueryPageAllList', params, ...options,
  })

export const payReservation = (kind: ReservationKind, data: PayWay & { orderId: string }, code?: string) =>
  request({ url: withLoginCode(`${reservations(kind)}/pay`, code), method: 'post', data, headers: asForm, showErrorToast: false })

/** Cancels a booking. The service refunds what was paid. */
export const cancelReservation = (kind: ReservationKind, data: { orderId: string, refundReason: string }) =>
  request({ url: `${reservations(kind)}/cancelOrder`, method: 'post', data, headers: asForm })

/** Opens the door of a booked place; returns once it is open. */
export const openVenueDoor = (kind: ReservationKind, id: string) =>
  request({ url: `${reservations(kind)}/export`, method: 'post', data: { id }, headers: asForm })

export const getVenueBalance = () =>
  requestData<{ balance?: number | string }>({ url: '/app/communityNewVenueReservation/getUserBalance' })

/** Confirms a resident's code at the door, and returns the reservation. */
export const verifyTypedReservation = (kind: ReservationKind, encryptedId: string) => request<VenueReservation | null>({
  url: `${reservations(kind)}/verify`,
  method: 'post',
  data: { encryptedId },
  headers: asForm,
})

/** 1 workday, 2 holiday, 3 a day off that is worked. */
export type DayKind = 1 | 2 | 3

/** An unknown day counts as a workday. */
export async function getDayKind(date: string): Promise<DayKind> {
  const asked = requestData<{ status?: string }>({ url: '/app/calendar/getInfoBydate', params: { date }, quiet: true })
  const answer = await asked.catch(() => null)
  return ([2, 3] as const).find(kind => kind === Number(answer?.status)) ?? 1
}
