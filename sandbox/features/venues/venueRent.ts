/** As on the real server, some bookings have the same id as a reservation in venueReservations.ts. */
import dayjs from 'dayjs'
import type {
  HourMark, PricingPolicy, RentedVenue, RentPriceRequest, RentVenue, VenueRentReservation,
} from '../../../src/features/venues/api/venueRent.ts'
import { photoOf } from '../../ground/pictures.ts'
import { pageOfUserRecords, Refusal, type Call, type Sandbox } from '../../http.ts'
import { perWorld, type World } from '../../world.ts'
import { checkEntry, minutesIn, overlaps, payableUntil, secondsLeft } from '../serviceOrders/bookedTimes.ts'
import { restoreCoupon, usableCoupons } from '../../ground/coupons.ts'
import { dictionariesOf } from '../../ground/dictionaries.ts'
import { addResidentMenus } from '../../ground/mine.ts'
import { cancelPayment, isPaymentPending, refundPayment, startPayment } from '../../ground/payments.ts'
import { timedUpdatesOf } from '../../ground/phones.ts'
import { countFrom } from '../../ground/records.ts'
import { clockOf } from '../../ground/times.ts'

/**
 * Opening hours and prices are made required here, so the code below can use them without checking
 * for gaps.
 */
type StoredVenue = RentVenue & Required<Pick<RentVenue, 'startTime' | 'endTime' | 'pricingPolicyList'>> & { id: string }
type StoredBooking = RentedVenue & VenueRentReservation & {
  id: string
  orderId: string
  userId: string
  status: string
  amount: number
  /**
   * The deadline in milliseconds. An unpaid booking past it is cancelled by `bookingsNow`, and
   * users get the seconds left instead of this value.
   */
  payBefore: number
  /**
   * Set when the user has opened the door. From then on a cancellation no longer returns the full
   * amount.
   */
  entered?: boolean
}

/** The values of a booking's `status`. */
const [unpaid, paid, refunded, cancelled, inUse] = ['0', '1', '3', '4', '6']

/**
 * Also copied into the world's dictionaries. A type whose key starts with `vouchers` makes its
 * venues sell tickets and passes instead of hours.
 */
const types = {
  venue_type_vouchers: { vouchers_pool: '恒温泳池', vouchers_gym: '社区健身房' },
  venue_type_hour: { court: '球类场地', room: '活动室', table: '邻里长桌' },
}
const typeNames: Record<string, string> = { ...types.venue_type_vouchers, ...types.venue_type_hour }

/**
 * Type '2' is the one `priceOf` multiplies by the hours. The other types cost the unit price once.
 */
const byHour = (unitPrice: number): PricingPolicy => ({ pricingPolicyType: '2', pricingPolicyTypeName: '按小时', unitPrice, unit: '元/小时' })
const byVisit = (unitPrice: number): PricingPolicy => ({ pricingPolicyType: '1', pricingPolicyTypeName: '按次', unitPrice, unit: '元/次' })
const voucher = (type: string, pricingPolicyTypeName: string, unitPrice: number, unit: string): PricingPolicy =>
  ({ pricingPolicyType: type, pricingPolicyTypeName, unitPrice, unit })

/**
 * The order matters: a venue's id is its position plus one, and `firstBookings` points to venues
 * by position. Add new venues at the end.
 */
const offers: [
  type: string, name: string, pictures: string, opens: string, closes: string, policies: PricingPolicy[], depict: string,
  facilities: string,
][] = [
  ['court', '羽毛球馆 1号场', 'racquet,sneaker,person-simple-run', '08:00', '22:00', [byHour(40)],
    '专业塑胶地面，净高九米，灯光不晃眼。请穿软底运动鞋入场，场边有饮水机和储物柜，开场前十分钟即可进馆热身。', '塑胶地面、淋浴间、储物柜、饮水机、球拍租借（前台登记，5 元一副）、急救箱'],
  ['court', '羽毛球馆 2号场', 'racquet,medal', '08:00', '22:00', [byHour(40)], '靠窗的一片场地，白天自然光充足。', '塑胶地面、淋浴间、储物柜'],
  ['court', '半场篮球', 'basketball,court-basketball', '09:00', '21:00', [byHour(60)], '露天半场，下雨自动退款。', '灯光、休息长椅'],
  ['court', '乒乓球室', 'ping-pong,trophy', '08:00', '24:00', [byHour(20)], '两张球桌，深夜也能打。', '空调、发球机'],
  ['room', '邻里会客厅', 'couch,coffee,potted-plant', '09:00', '21:00', [byVisit(60)],
    '二十平米的小客厅，适合生日、读书会和一家人坐下来聊聊天。', '投影、茶具、沙发、儿童围栏'],
  ['room', '音乐排练房', 'guitar,music-notes,microphone-stage', '10:00', '22:00', [byHour(50)], '隔音门一关，鼓也可以打。', '架子鼓、音箱两只、麦克风三支'],
  ['room', '议事小屋', 'calendar-plus,pen-nib', '09:00', '18:00', [byHour(0)], '居民议事专用，不收费。', '白板、投影'],
  ['table', '望江小院长桌', 'fork-knife,cooking-pot,wine', '11:00', '21:00', [byHour(48)],
    '江边小院里的十人长桌，自带食材，灶台和碗筷都在。', '灶台、冰箱、碗筷十套、烤架'],
  ['vouchers_pool', '云庭恒温泳池', 'swimming-pool,goggles', '06:30', '21:30',
    [voucher('3', '单次票', 35, '元/次'), voucher('4', '月卡', 280, '元/月'), voucher('5', '季卡', 720, '元/季')],
    '二十五米四泳道，全年水温 27 度。', '更衣室、吹风机、救生员'],
  ['vouchers_gym', '云庭健身房', 'barbell,cardholder', '06:00', '23:00',
    [voucher('3', '单次票', 25, '元/次'), voucher('4', '月卡', 168, '元/月')], '器械区、操课区和拉伸区。', '储物柜、淋浴间'],
]

export const rentVenuesOf = perWorld(({ communities }) => offers.map((offer, index): StoredVenue => {
  const [type, name, pictures, startTime, endTime, pricingPolicyList, depict, facilities] = offer
  const id = String(index + 1)
  // The first picture becomes the cover and the others go into the carousel.
  const [coverImageUrl, ...more] = pictures.split(',').map(icon => photoOf(icon, '900x600', id))
  const { communityId, communityName } = communities[0]
  return {
    id, name, type, typeName: typeNames[type], bookingType: type.startsWith('vouchers') ? '1' : '2', communityId, communityName,
    address: `${communityName}邻里中心${index % 3 + 1}楼`, coverImageUrl, carouselImageUrl: more.join(','), depict, facilities, startTime,
    endTime,
    pricingPolicyList,
  }
}))

const dayOf = (inDays: number) => dayjs().add(inDays, 'day').format('YYYY-MM-DD')

/**
 * Patterns of hours taken by neighbours, as pairs of start and end. They are chosen by (venue
 * position × 2 + day) % 5, so position 1 on day 3 gives 5 % 5 = 0, the first pattern: 10 to 12 and
 * 19 to 21.
 */
const takenHours = [[[10, 12], [19, 21]], [[9, 10], [15, 17], [20, 21]], [[14, 15]], [[11, 13], [16, 17], [18, 20]], [[12, 14], [19, 20]]]

/**
 * Fills in a complete booking from three layers: the defaults, then `sent`, then `more`, each
 * overriding the one before. A key that is present but undefined also replaces its default.
 * Without further details the booking counts as paid.
 */
function createBooking(
  venue: StoredVenue, sent: Partial<VenueRentReservation>, number: number, more: Partial<StoredBooking>,
): StoredBooking {
  const {
    id: newVenueId, name: newVenueName, type: venueType, typeName: venueTypeName = '', coverImageUrl, address = '', communityId,
    communityName,
  } = venue
  const policy = policyOf(venue, sent.payType)
  return {
    id: String(number), orderId: `ZL${number}`, orderNo: `ZL${dayjs().format('YYYYMMDD')}${number}`, userId: '',
    payBefore: payableUntil(), status: paid, payStatus: '3',
    newVenueId, newVenueName, venueType, venueTypeName, coverImageUrl, address, communityId, communityName, remarks: '', purpose: '',
    userCouponId: '',
    reservationDate: dayOf(0), startTime: '00:00', endTime: '23:59', amount: priceOf(venue, sent),
    payType: Number(policy.pricingPolicyType),
    pricingPolicyTypeName: policy.pricingPolicyTypeName, ...sent, ...more,
  }
}

/**
 * `hours` is left out for passes and tickets, which keep the default of 00:00 to 23:59, and
 * `payType` picks their price.
 */
const firstBookings: [inDays: number, venueIndex: number, status: string, hours?: [number, number], payType?: number][] = [
  [-16, 3, '4', [19, 20]], [-9, 1, '5', [18, 20]], [-5, 2, '3', [16, 17]], [-3, 8, '2', undefined, 3], [-2, 9, '6', undefined, 4],
  [3, 4, '1', [14, 16]],
]

export const rentBookingsOf = perWorld((world): StoredBooking[] => {
  const venues = rentVenuesOf(world)
  // Hides the function `hoursOf` below within this block. For missing hours it returns undefined,
  // and spreading that adds nothing.
  const hoursOf = (hours?: number[]) => hours && { startTime: clockOf(hours[0]), endTime: clockOf(hours[1]) }
  // Hours outside the opening times are dropped: a room that closes at 18:00 loses a pattern's 19
  // to 21.
  const neighbours = venues.filter(({ bookingType }) => bookingType === '2').flatMap((venue, venueIndex) =>
    [0, 1, 2, 3, 4, 5, 6, 7].flatMap(inDays => takenHours[(venueIndex * 2 + inDays) % takenHours.length]
      .filter(([from, to]) => clockOf(from) >= venue.startTime && clockOf(to) <= venue.endTime)
      .map(hours => ({ venue, inDays, hours }))))
  // The six bookings get the numbers 3095 to 3100, just below the 3101 at which new ones begin.
  const own = firstBookings.map(([inDays, venueIndex, status, hours, payType], index) => createBooking(
    venues[venueIndex], { reservationDate: dayOf(inDays), ...hoursOf(hours), payType }, 3095 + index, { userId: '1', status },
  ))
  // Reversed so that the highest number comes first, in line with new bookings, which are added at
  // the front.
  return [
    ...own.reverse(),
    ...neighbours.map(
      ({ venue, inDays, hours }, index) => createBooking(venue, { reservationDate: dayOf(inDays), ...hoursOf(hours) }, 2000 + index, {}),
    ),
  ]
})

/**
 * Read bookings through this function rather than `rentBookingsOf`: it first cancels unpaid
 * bookings that are past their deadline, so they no longer block hours. If a payment is still
 * pending, the booking is left alone until that is settled.
 */
function bookingsNow(world: World) {
  const rented = rentBookingsOf(world)
  for (const booking of rented) {
    const isLate = booking.status === unpaid && Date.now() > booking.payBefore
    if (isLate && !isPaymentPending(world, booking.orderId)) cancelBooking(world, booking, cancelled)
  }
  return rented
}

/**
 * The booking stays in the list with its new status. Its hours become free because `keepsItsHours`
 * no longer accepts it.
 */
function cancelBooking(world: World, booking: StoredBooking, status: string) {
  cancelPayment(world, booking.orderId)
  restoreCoupon(world, booking.userCouponId)
  booking.status = status
}

const keepsItsHours = ({ status }: StoredBooking) => [unpaid, paid, inUse].includes(status)

const bookingsOn = (world: World, venueId: string, date: string) => bookingsNow(world).filter(booking =>
  booking.newVenueId === venueId && booking.reservationDate === date && keepsItsHours(booking))

/**
 * Marks each clock hour the venue is open, even partly: 06:30 to 21:30 gives the hours 6 to 21,
 * because the start is rounded down and the end up.
 */
function hoursOf(world: World, venue: StoredVenue, date: string): HourMark[] {
  const booked = bookingsOn(world, venue.id, date)
  const [opens, closes] = minutesIn(venue)
  const [first, last] = [Math.floor(opens / 60), Math.ceil(closes / 60)]
  return Array.from({ length: last - first }, (_, index) => {
    const from = (first + index) * 60
    return { hour: first + index, used: booked.some(booking => overlaps(booking, from, from + 60)) ? '1' : '0' }
  })
}

/** Only vouchers (`bookingType` "1") have several prices. */
const policyOf = ({ bookingType, pricingPolicyList }: StoredVenue, payType: unknown) =>
  (bookingType === '1' && pricingPolicyList.find(({ pricingPolicyType }) => pricingPolicyType === String(payType))) || pricingPolicyList[0]

/**
 * Hours matter only for type '2'; for tickets and visits they may be missing.
 */
function priceOf(venue: StoredVenue, { payType, ...hours }: Partial<RentPriceRequest>) {
  const { pricingPolicyType, unitPrice } = policyOf(venue, payType)
  const [from, to] = minutesIn(hours)
  // Rounds up to a whole cent, after first rounding to a hundredth of a cent so that a tiny
  // calculation error can't add one. At 20 an hour, 65 minutes cost 21.6666…, which becomes
  // 2166.67 cents, then 2167, so 21.67.
  return Math.ceil(Math.round(Number(unitPrice) * (pricingPolicyType === '2' ? (to - from) / 60 : 1) * 10000) / 100) / 100
}

const lateMinutes = 5

/**
 * The checks run from the venue's rules to other bookings, and the first that fails decides the
 * message.
 */
function checkHours(world: World, venue: StoredVenue, order: VenueRentReservation) {
  const { reservationDate, startTime } = order
  const [[from, to], [opens, closes]] = [order, venue].map(minutesIn)
  // Written as a negated condition so that NaN is refused too.
  if (!(from >= opens && to <= closes)) throw new Refusal('不在场地开放时间内')
  // This also refuses an end before the start.
  if (!(to - from >= 60)) throw new Refusal('时长最少一小时')
  // A time that starts at 14:00 can still be booked until 14:05.
  if (dayjs(`${reservationDate} ${startTime}`).add(lateMinutes, 'minute').isBefore(dayjs())) throw new Refusal('该时段已开始，请选择其他时间')
  if (bookingsOn(world, venue.id, reservationDate).some(booking => overlaps(booking, from, to))) throw new Refusal('手慢了，该时段刚刚被预约，请选择其他时间')
}

/** A `discountRate` of 9 means that the user pays 90 %. */
export function applyCoupon(world: World, userId: string, price: number, couponId: unknown) {
  // Without a coupon the price stays as it is and no `coupon` is returned. This function never
  // marks a coupon as used; that is up to the caller.
  if (!couponId) return { amount: price }
  const coupon = usableCoupons(world, userId, '4').find(({ id }) => id === String(couponId))
  if (!coupon || price < coupon.minAmount) throw new Refusal('优惠券不可用，请重新选择')
  // A rate of 10 means full price, so a coupon with neither value changes nothing.
  const { faceValue = 0, discountRate = 10 } = coupon
  const cents = Math.round(price * 100)
  // A face value takes precedence over a rate and never brings the amount below 0. With rate 9, a
  // price of 60 gives 6000 × 900 / 1000 = 5400 cents, so 54. Rounding the rate to a whole number
  // first lets 9.5 work as 950, and part of a cent is rounded up.
  return {
    coupon, amount: Math.max(0, faceValue ? cents - faceValue * 100 : Math.ceil(cents * Math.round(discountRate * 100) / 1000)) / 100,
  }
}

/**
 * The length comes from the name of the price: 季 means 90 days, 月 means 30 and any other name one
 * day. Renaming a price can therefore change how long its booking lasts and what is refunded.
 */
function daysOf({ pricingPolicyTypeName = '' }: StoredBooking) {
  if (pricingPolicyTypeName.includes('季')) return 90
  return pricingPolicyTypeName.includes('月') ? 30 : 1
}

/**
 * The end is the closing time on the last day, so a 30-day pass ends 29 days after its first day.
 */
function spanOf(booking: StoredBooking) {
  const [start, end] = minutesIn(booking).map(minutes => dayjs(booking.reservationDate).add(minutes, 'minute'))
  return [start, end.add(daysOf(booking) - 1, 'day')]
}

/**
 * An unused booking is refunded in full. Otherwise the days left are refunded, and today counts as
 * used.
 */
function refundOf(booking: StoredBooking) {
  if (!booking.entered && booking.status !== inUse) return booking.amount
  // For the 168 yuan monthly pass that began two days ago, 30 - 2 - 1 = 27 days are left, and
  // 16800 × 27 / 30 = 15120 cents gives 151.2. Part of a cent is rounded down, and after the last
  // day the result is 0.
  const left = daysOf(booking) - dayjs().startOf('day').diff(booking.reservationDate, 'day') - 1
  return Math.floor(booking.amount * 100 * Math.max(0, left) / daysOf(booking)) / 100
}

const nextNumber = countFrom(3101)

export function venueRent({ world, get, post }: Sandbox) {
  // Late bookings are also cancelled while no one is calling this feature.
  timedUpdatesOf(world).add(() => bookingsNow(world))
  Object.assign(dictionariesOf(world), types)
  addResidentMenus(world, '我的社区', [['场地租借', 'court-basketball', '/pagesProperty/venueRent/apply-list']])
  const base = '/app/communityNewVenueReservation'

  function findVenue(id: unknown) {
    const venue = rentVenuesOf(world).find(venue => venue.id === String(id))
    if (!venue) throw new Refusal('场地不存在或已停用')
    return venue
  }
  // Accepts the booking's id or its order id, as a number or as text, and finds only the user's
  // own bookings. Late ones are cancelled before the search, so callers see the current status.
  function findOwnBooking({ user, body }: Call, id = body.orderId) {
    const booking = bookingsNow(world).find(booking => [booking.id, booking.orderId].includes(String(id)) && booking.userId === user.userId)
    if (!booking) throw new Refusal('预约不存在')
    return booking
  }

  // Venues that sell passes aren't booked by the hour, so their list of hours stays empty.
  get('/app/communityNewVenue/list', ({ query: { type, communityId, date } }) => rentVenuesOf(world)
    .filter(venue => venue.type === type && venue.communityId === communityId)
    .map(venue => ({ ...venue, usedTimeList: venue.bookingType === '2' ? hoursOf(world, venue, date) : [] })))
  get('/app/communityNewVenue/:id', ({ params }) => findVenue(params.id))
  post(`${base}/getTimeSlot`, ({ body: { venueId, date } }) =>
    ({ usedTimeList: hoursOf(world, findVenue(venueId), date) }))
  // This is the price before any coupon.
  get(`${base}/getOrderAmount`, ({ query }) => priceOf(findVenue(query.newVenueId), query as Partial<RentPriceRequest>))

  post(`${base}/add`, (call) => {
    const sent: VenueRentReservation = call.body
    const { user: { userId } } = call
    const venue = findVenue(sent.newVenueId)
    // Dates in this format can be compared as text. Today plus the next seven days makes eight.
    if (sent.reservationDate < dayOf(0) || sent.reservationDate > dayOf(7)) throw new Refusal('只能预约八天内的场地')
    if (venue.bookingType === '2') checkHours(world, venue, sent)
    // The price is worked out again here; an amount in the body is ignored.
    const { amount, coupon } = applyCoupon(world, userId, priceOf(venue, sent), sent.userCouponId)
    // Comes after the checks, so a refused booking doesn't use up the coupon. `cancelBooking`
    // gives it back.
    if (coupon) coupon.used = true
    // Only these fields are taken over, because `createBooking` lets sent fields replace its own,
    // such as the address or the order number.
    const { reservationDate, startTime, endTime, payType, purpose, userCouponId } = sent
    // With nothing to pay, as in the free room or with a coupon worth the full price, the booking
    // is paid at once and needs no payment call.
    const state = amount ? { status: unpaid, payStatus: '1' } : { status: paid, payStatus: '3' }
    const booking = createBooking(
      venue, { reservationDate, startTime, endTime, payType, purpose, userCouponId }, nextNumber(world), { userId, amount, ...state },
    )
    rentBookingsOf(world).unshift(booking)
    return booking.orderId
  })

  post(`${base}/pay`, (call) => {
    const booking = findOwnBooking(call)
    // The lookup above may just have cancelled the booking for being late, and this is where the
    // user learns of it.
    if ([refunded, cancelled].includes(booking.status)) throw new Refusal('预约已取消，请重新预约')
    return startPayment(world, {
      orderNo: booking.orderId, userId: booking.userId, subject: `${booking.newVenueName} · 场地租借`, amount: booking.amount,
      isPaid: () => booking.status !== unpaid,
      // Changes the stored booking itself, so the next list already shows it as paid.
      onPaid: ({ payTime }) => Object.assign(booking, { status: paid, payStatus: '3', payTime }),
    }, call.body, call.origin)
  })

  // The deadline is taken out of the answer and replaced by a countdown, which only unpaid
  // bookings have.
  get(`${base}/getMyReservationQueryPageList`, call => pageOfUserRecords(
    bookingsNow(world).map(({ payBefore, ...booking }) =>
      ({ ...booking, payTimeOutCountDown: booking.status === unpaid ? secondsLeft(payBefore) : undefined })),
    call, 'status',
  ))

  // Opens the door for a paid booking and records the entry, which `refundOf` and the cancel call
  // depend on.
  post(`${base}/export`, (call) => {
    const booking = findOwnBooking(call, call.body.id)
    if (![paid, inUse].includes(booking.status)) throw new Refusal('当前预约不可开门')
    checkEntry(spanOf(booking))
    booking.entered = true
    // The voucher stays valid, so that the user can come in again.
    if (findVenue(booking.newVenueId).bookingType === '1') booking.status = inUse
  })

  post(`${base}/cancelOrder`, (call) => {
    const booking = findOwnBooking(call)
    // A booking can be cancelled until its end, not just until its start.
    if (!keepsItsHours(booking) || dayjs().isAfter(spanOf(booking)[1])) throw new Refusal('当前预约不可取消')
    // A booking for a single day is used up by entering. Longer passes go on and are refunded for
    // the days left.
    if (booking.entered && daysOf(booking) === 1) throw new Refusal('预约已使用，不可取消')
    // Must be worked out before `cancelBooking`, because it depends on the current status.
    const refund = booking.status === unpaid ? 0 : refundOf(booking)
    const { orderId: orderNo, userId, newVenueName } = booking
    if (refund) refundPayment(world, { orderNo, userId, subject: `${newVenueName} · 退款`, amount: refund })
    // If no money goes back, as for an unpaid or free booking, the status is cancelled rather than
    // refunded.
    cancelBooking(world, booking, refund ? refunded : cancelled)
  })
}
