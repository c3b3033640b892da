/**
 * Venues for activities, private dining and fitness, each kind with its own ids and endpoints. Venues that are rented by the hour or by
 * voucher are in `venueRent`.
 */
import { withLoginCode, type PayWay } from '@/api/payWay'
import { path, request, requestData, requestId, requestList, requestPage, type PageRequest, type QuietOption } from '@/api/request'
import { readPrice } from '@/utils/money'
import type { HourMark } from './venueRent'

export const venueKinds = { activity: 'A', catering: 'B', fitness: 'C' } as const
export type ReservationKind = typeof venueKinds[keyof typeof venueKinds]
/** Several users can use a gym at the same time, so only the other kinds have hours that are taken. */
export type ExclusiveKind = Exclude<ReservationKind, typeof venueKinds.fitness>

export const kindDetails = {
  [venueKinds.activity]: { endpoint: 'Activity', label: '活动类', payment: '场地预约支付' },
  [venueKinds.catering]: { endpoint: 'Catering', label: '私享类', payment: '私享场地预约支付' },
  [venueKinds.fitness]: { endpoint: 'Fitness', label: '健身房类', payment: '健身场地预约支付' },
}

export const findKind = (type?: string | null) => Object.values(venueKinds).find(kind => kind === type?.toUpperCase())
/** A record without a kind belongs to an activity venue. */
export const kindOf = (type?: string | null) => findKind(type) ?? venueKinds.activity

/** The text is "HH:mm" or "HH:mm:ss". */
type ClockTime = string | { hour: number, minute: number }

/** The days on which a package is sold. */
export const priceRules = { allDays: 1, holidays: 2, workdays: 3 }

export interface VenuePackage {
  id?: string
  name?: string | null
  /** One of `priceRules`, as a text. */
  priceRule?: string
  /** The server uses one of these three names for the length in hours. */
  hour?: number | string
  packageHour?: number | string
  durationHour?: number | string
  startTime?: ClockTime
  endTime?: ClockTime
  days?: number | string
  /** In yuan. */
  unitPrice?: number | string
}

/** Read rooms with `roomsOf`, because the server uses several names for each field. */
export type VenueRoom = Partial<Record<
  'detailId' | 'id' | 'roomId' | 'subRoomId' | 'newVenueDetailId' | 'detailName' | 'name' | 'roomName' | 'subRoomName', string
>>

export interface Venue {
  /** Read the id with `venueIdOf`, because the server uses one of these three fields. */
  id?: string
  newVenueId?: string
  venueId?: string
  name?: string
  address?: string
  communityId?: string
  communityName?: string
  coverImageUrl?: string
  /** The addresses of the pictures, joined by commas. */
  carouselImageUrl?: string
  carouselImage?: string
  depict?: string
  facilities?: string
  /** A description in HTML. */
  spaceIntro?: string
  startTime?: ClockTime
  endTime?: ClockTime
  /** The fees in yuan per hour. */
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
  /** Only the venues in a list have this field. */
  usedTimeList?: HourMark[]
  bookedNum?: number
  capacity?: number
}

/** The values of `status`. Rented venues have other codes. */
export const venueStates = { unpaid: '1', paid: '2', inUse: '3', cancelled: '4', completed: '5', refunded: '6' }

/** The values of `payStatus`, also for rented venues. Two of them mean that the booking is paid. */
export const venuePayStates = { unpaid: '1', paid: '3', alsoPaid: '5' }

export interface VenueReservation {
  id: string
  orderId?: string
  orderNo?: string
  /** One of `venueStates`. */
  status?: string
  /** One of `venuePayStates`. */
  payStatus?: string
  payTime?: string
  /** The seconds until the server cancels an unpaid booking. */
  payTimeOutCountDown?: string | number
  /** One of `venueKinds`. */
  reservationType?: string
  newVenueName?: string
  venueName?: string
  /** The room of an activity venue. */
  detailName?: string | null
  userName?: string
  /** The price and the paid amount, in yuan. */
  amount?: string | number
  realMoney?: string | number
  reservationDate?: string
  /** The last day of a gym card. */
  reservationEndDate?: string
  startTime?: string
  endTime?: string
  realStartTime?: string
  realEndTime?: string
  [field: string]: unknown
}

/** Each kind of venue needs only some of these fields. */
export interface ReservationWishes {
  newVenueId: string
  /** "YYYY-MM-DD" */
  reservationDate: string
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

/** The amounts are in yuan, and the server calculates them anew. */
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

const venues = (kind: ReservationKind) => `/app/communityNewVenue${kindDetails[kind].endpoint}`
const reservations = (kind: ReservationKind) => `${venues(kind)}Reservation`
const asForm = { 'content-type': 'application/x-www-form-urlencoded' }

interface VenueSearch { type: string, communityId: string, date: string }
export const listVenues = (kind: ReservationKind) => (params: VenueSearch) => requestList<Venue>({ url: `${venues(kind)}/list`, params })

export const getVenue = (kind: ReservationKind, id: string) => requestData<Venue>({ url: `${venues(kind)}${path`/${id}`}` })

export interface MarksQuery { venueId: string, date: string, detailId?: string }
/** The answer lists hours for an activity venue, and periods such as "工作日 14:00-16:00" for private dining. */
export const getReservationTimeSlotsStatus = (kind: ExclusiveKind, params: MarksQuery) =>
  requestList<HourMark>({ url: `${reservations(kind)}/getTimeSlotsStatus`, params, quiet: true })

const priceFields: Record<ReservationKind, (keyof ReservationWishes)[]> = {
  [venueKinds.activity]: ['newVenueId', 'reservationDate', 'startTime', 'endTime', 'isPackage', 'packageUnitPrice', 'userCouponId'],
  [venueKinds.catering]: [
    'newVenueId', 'reservationDate', 'startTime', 'endTime', 'packageId', 'packageHour', 'packageUnitPrice', 'userCouponId',
  ],
  [venueKinds.fitness]: ['newVenueId', 'reservationDate', 'reservationEndDate', 'packageId', 'days', 'packageUnitPrice', 'userCouponId'],
}

/** The price is in yuan. */
export async function getReservationOrderAmount(kind: ReservationKind, wishes: ReservationWishes) {
  const asked = { isPackage: 0, packageUnitPrice: 0, ...wishes }
  const params = Object.fromEntries(priceFields[kind].map(field => [field, asked[field] ?? '']))
  // If the server refuses the coupon, the caller shows the message.
  const showErrorToast = !wishes.userCouponId
  return readPrice(await requestData({ url: `${reservations(kind)}/getOrderAmount`, params, showErrorToast }))
}

export const addReservation = (kind: ReservationKind, data: ReservationOrder) =>
  requestId({ url: `${reservations(kind)}/add`, method: 'post', data })

/** Books a venue for a person without the app, who pays nothing. Only staff can do this. */
export const addReservationOnBehalf = (kind: ExclusiveKind, data: ReservationOrder) =>
  request({ url: `${reservations(kind)}/addTwo`, method: 'post', data })

/** An empty status means every status. */
export const listReservations = (params: PageRequest & { status: string }, options?: QuietOption) =>
  requestPage<VenueReservation>({
    url: '/app/communityNewVenueActivityReservation/getMyReservationQueryPageAllList', params, ...options,
  })

export const payReservation = (kind: ReservationKind, data: PayWay & { orderId: string }, code?: string) =>
  request({ url: withLoginCode(`${reservations(kind)}/pay`, code), method: 'post', data, headers: asForm })

/** The server refunds what was paid. */
export const cancelReservation = (kind: ReservationKind, data: { orderId: string, refundReason: string }) =>
  request({ url: `${reservations(kind)}/cancelOrder`, method: 'post', data, headers: asForm })

/** The promise resolves when the door is open. */
export const openVenueDoor = (kind: ReservationKind, id: string) =>
  request({ url: `${reservations(kind)}/export`, method: 'post', data: { id }, headers: asForm })

export const getVenueBalance = () =>
  requestData<{ balance?: number | string }>({ url: '/app/communityNewVenueReservation/getUserBalance' })

/** `encryptedId` is the code that staff have scanned at the door. */
export const verifyTypedReservation = (kind: ReservationKind, encryptedId: string) => request<VenueReservation | null>({
  url: `${reservations(kind)}/verify`,
  method: 'post',
  data: { encryptedId },
  headers: asForm,
})

/** On some days of a weekend people must work, to make up for a holiday. */
export const dayKinds = { workday: 1, holiday: 2, workingWeekend: 3 } as const
export type DayKind = typeof dayKinds[keyof typeof dayKinds]

const knownDays = new Map<string, DayKind>()

/**
 * A day that the server doesn't know counts as a workday. If the answer is missing, a known day keeps its kind, because the user may have
 * chosen a package that is sold only on such days.
 */
export async function getDayKind(date: string): Promise<DayKind> {
  const asked = requestData<{ status?: string }>({ url: '/app/calendar/getInfoBydate', params: { date }, quiet: true })
  const answer = await asked.catch(() => null)
  const kind = Object.values(dayKinds).find(kind => kind === Number(answer?.status))
  if (kind) knownDays.set(date, kind)
  return knownDays.get(date) ?? dayKinds.workday
}
