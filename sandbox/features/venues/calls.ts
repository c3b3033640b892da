/*
 * Describes the venue booking calls as data; no request is made or answered here. Each key is a
 * method and a path, and its value names the fields sent as query, form or body, with their kinds,
 * and the fields of the answer. Groups of fields that several calls share are constants, spread
 * into the requests or joined into the answer strings. `kindCalls` produces the entries that
 * activity, catering and fitness venues have in common, and `calls` adds what differs, along with
 * the rented venues and the community halls.
 */
import { orderPaymentFields } from '../../ground/calls/paymentFields.ts'
import { pageFields, type Calls } from '../../callSpec.ts'

/**
 * `as const` keeps each kind as a literal such as 'text'. Without it the kinds would widen to
 * `string` when the groups are spread.
 */
const search = { type: 'text', communityId: 'id', date: 'text' } as const
/**
 * Fitness bookings don't use this pair: they are sent with an end date and a number of days.
 */
const hours = { startTime: 'text', endTime: 'text' } as const
/**
 * `code` is missing on purpose of sharing: the calls from `kindCalls` send it in the query, while
 * the pay call of rented venues sends it in the form.
 */
const payment = { orderId: 'id', channelCode: 'text', payChannel: 'number' } as const

/**
 * The part that `add` and `addTwo` have in common, so a field added here goes into both bodies.
 */
const booked = {
  communityId: 'id', communityName: 'text', newVenueId: 'id', newVenueName: 'text', address: 'text', remarks: 'text',
  reservationDate: 'text',
  userName: 'text', phone: 'text', amount: 'number', realMoney: 'number', payStatus: 'text', purpose: 'text',
} as const
/**
 * Only the `add` bodies include this group. The `addTwo` bodies carry no user, status or coupon.
 */
const asResident = { userId: 'id', status: 'text', userCouponId: 'id', packageId: 'id', packageUnitPrice: 'number' } as const
const room = { detailId: 'id', detailName: 'text' } as const
/**
 * Some keys also occur in `asResident` and `priced`. Spreading them together is harmless as long
 * as the kinds agree, because the last one wins.
 */
const meal = { packageId: 'id', packageHour: 'number', packageUnitPrice: 'number' } as const
/**
 * The base of the three price queries built on packages; each of them adds its own hours, days or
 * package fields.
 */
const priced = { newVenueId: 'id', reservationDate: 'text', packageUnitPrice: 'number', userCouponId: 'id' } as const

/**
 * Answer fields are names separated by white space, and `|` joins alternative names for one field,
 * as in `carouselImageUrl|carouselImage`.
 */
const venue = 'name address communityId communityName coverImageUrl carouselImageUrl|carouselImage depict facilities startTime endTime'
/**
 * Names are listed flat, whatever their depth: `hour` and `used` belong to the marks inside
 * `usedTimeList`.
 */
const slots = 'usedTimeList hour used'
/**
 * The line break and the indent are part of this string, so names can be separated by more than a
 * single space.
 */
const booking = `id orderId orderNo status payStatus payTime communityName newVenueName address purpose reservationDate startTime
  endTime`
const bookable = `id ${venue} workdayFee holidayFee fee packages priceRule unitPrice hour days
  detailList|details|roomList|subRoomList detailId detailName`
const rentable = `id|venueId|newVenueId ${venue} type typeName bookingType pricingPolicyList pricingPolicyType pricingPolicyTypeName
  unitPrice unit`

/**
 * `kind` goes into the path with its capital letter: 'Fitness' gives `GET
 * /app/communityNewVenueFitness/list`. A key written after the spread in `calls` would replace the
 * one from here if both were the same.
 */
const kindCalls = (kind: string): Calls => ({
  [`GET /app/communityNewVenue${kind}/list`]: { query: search, answer: `${bookable} ${slots} bookedNum capacity` },
  [`GET /app/communityNewVenue${kind}/:id`]: { answer: `${bookable} spaceIntro` },
  [`POST /app/communityNewVenue${kind}Reservation/pay`]: { query: { code: 'text' }, form: payment, answer: orderPaymentFields },
  [`POST /app/communityNewVenue${kind}Reservation/export`]: { form: { id: 'id' } },
  [`POST /app/communityNewVenue${kind}Reservation/cancelOrder`]: { form: { orderId: 'id', refundReason: 'text' } },
  [`POST /app/communityNewVenue${kind}Reservation/verify`]: {
    form: { encryptedId: 'text' },
    answer: 'newVenueName userName reservationDate reservationEndDate startTime endTime realStartTime realEndTime',
  },
})

/**
 * Sent both to ask for the price and to book. The booking adds the purpose and the coupon.
 */
const rented = {
  communityId: 'id', communityName: 'text', newVenueId: 'id', newVenueName: 'text', venueType: 'text', venueTypeName: 'text',
  address: 'text',
  remarks: 'text', reservationDate: 'text', ...hours, amount: 'number', payType: 'number',
} as const

/**
 * Some entries have no `answer`, for example where no named fields come back: the price of a
 * rented venue is a bare number, and adding such a booking returns just the order id.
 */
export const calls: Calls = {
  'GET /app/calendar/getInfoBydate': { query: { date: 'text' }, answer: 'status' },

  ...kindCalls('Activity'),
  'GET /app/communityNewVenueActivityReservation/getTimeSlotsStatus': {
    query: { venueId: 'id', date: 'text', detailId: 'id' },
    answer: 'hour used',
    ordered: true,
  },
  'GET /app/communityNewVenueActivityReservation/getOrderAmount': { query: { ...priced, ...hours, isPackage: 'number' } },
  'GET /app/communityNewVenueActivityReservation/getMyReservationQueryPageAllList': {
    query: { ...pageFields, status: 'text' },
    answer: `${booking} coverImageUrl|coverImage|thumbnail|imgUrl pricingPolicyTypeName|pricingPolicyType|typeName venueTypeName
      reservationType reservationEndDate realStartTime realEndTime amount realMoney isAccessControl userName`,
  },
  'POST /app/communityNewVenueActivityReservation/add': {
    body: { ...booked, ...asResident, ...room, ...hours, isPackage: 'number', packageHour: 'number' },
  },
  'POST /app/communityNewVenueActivityReservation/addTwo': { body: { ...booked, ...room, ...hours } },

  ...kindCalls('Catering'),
  'GET /app/communityNewVenueCateringReservation/getTimeSlotsStatus': {
    query: { venueId: 'id', date: 'text' },
    answer: 'hour used',
    ordered: true,
  },
  'GET /app/communityNewVenueCateringReservation/getOrderAmount': { query: { ...priced, ...hours, ...meal } },
  'POST /app/communityNewVenueCateringReservation/add': { body: { ...booked, ...asResident, ...hours, ...meal } },
  'POST /app/communityNewVenueCateringReservation/addTwo': { body: { ...booked, ...hours, ...meal } },

  ...kindCalls('Fitness'),
  'GET /app/communityNewVenueFitnessReservation/getOrderAmount': {
    query: { ...priced, reservationEndDate: 'text', packageId: 'id', days: 'number' },
  },
  'POST /app/communityNewVenueFitnessReservation/add': { body: { ...booked, ...asResident, reservationEndDate: 'text', days: 'number' } },

  'GET /app/communityNewVenue/list': {
    query: search,
    answer: `${rentable} ${slots}`,
  },
  'GET /app/communityNewVenue/:id': { answer: rentable },
  'POST /app/communityNewVenueReservation/getTimeSlot': {
    body: { venueId: 'id', bookingType: 'number', date: 'text', ...hours },
    answer: 'usedTimeList|timeSlotList|list hour used',
    ordered: true,
  },
  'GET /app/communityNewVenueReservation/getOrderAmount': { query: rented },
  'GET /app/communityNewVenueReservation/getUserBalance': { answer: 'balance' },
  'GET /app/communityNewVenueReservation/getMyReservationQueryPageList': {
    query: { ...pageFields, status: 'text' },
    answer: `${booking} coverImageUrl|coverImage|thumbnail|imgUrl pricingPolicyTypeName|pricingPolicyType|typeName venueType
      amount|payAmount|orderAmount|totalAmount|totalFee`,
  },
  'POST /app/communityNewVenueReservation/add': { body: { ...rented, purpose: 'text', userCouponId: 'id' } },
  'POST /app/communityNewVenueReservation/pay': { form: { ...payment, code: 'text' }, answer: orderPaymentFields },
  'POST /app/communityNewVenueReservation/export': { form: { id: 'id' } },
  'POST /app/communityNewVenueReservation/cancelOrder': { form: { orderId: 'id', route: 'number' } },

  'GET /app/communityVenue/:id': { answer: 'name capacity address carouselImageUrl' },
  'GET /app/communityVenueReservation/getNextEightDaysStatus': {
    query: { communityId: 'id' },
    answer: 'date displayDate today weekDay fullyBooked',
    ordered: true,
  },
  'GET /app/communityVenueReservation/getTimeSlotsStatus': {
    query: { venueId: 'id', date: 'text' },
    answer: 'startTime endTime timeSlot available',
    ordered: true,
  },
  'POST /app/communityVenueReservation': {
    body: { communityId: 'id', venueId: 'id', reservationDate: 'text', ...hours, purpose: 'text', participantsCount: 'number' },
  },
}
