/*
 * Offers venues of three kinds, shows which hours are free, quotes prices, and takes and verifies
 * reservations. The routes are the same for each kind and differ only in their path. A resident's
 * reservation passes checkTime, then quote, then add, which puts it at the front of the list that
 * venueReservations.ts keeps; payment and cancelling happen there. The hours shown and the check
 * before reserving both come from takenOn, and the price shown and the price charged both come
 * from quote, so a change there keeps them in step.
 */
import dayjs from 'dayjs'
import type { ReservationKind, ReservationOrder, ReservationWishes, Venue, VenuePackage } from '../../../src/features/venues/api/venue.ts'
import { decryptField } from '../../ciphers.ts'
import { photoOf } from '../../ground/pictures.ts'
import { Refusal, type Call, type Sandbox } from '../../http.ts'
import { perWorld, type World } from '../../world.ts'
import { minutesIn, payableUntil } from '../serviceOrders/bookedTimes.ts'
import { dictionariesOf } from '../../ground/dictionaries.ts'
import { sendMessage } from '../../ground/messages.ts'
import { addStaffMenus } from '../../ground/mine.ts'
import { countFrom } from '../../ground/records.ts'
import { applyCoupon } from './venueRent.ts'
import { markAsUsed, reservationsNow, type StoredReservation } from './venueReservations.ts'

type Description = Omit<Venue, 'id' | 'startTime' | 'endTime'>
/**
 * `packages` is an empty array when a venue has none, so code here can test its length without a
 * null check.
 */
type StoredVenue = Description & {
  id: string
  kind: ReservationKind
  type: string
  startTime: string
  endTime: string
  packages: VenuePackage[]
}

const kinds = { A: 'Activity', B: 'Catering', C: 'Fitness' }
const types = {
  venue_type_activity: { gathering: '聚会活动', meeting: '自习与会议' },
  venue_type_catering: { kitchen: '私享厨房' },
  venue_type_fitness: { gym: '健身房' },
}

const everyDay = '1', holidays = '2', workdays = '3'
const pack = (id: number, name: string, unitPrice: number, more: VenuePackage = {}): VenuePackage =>
  ({ id: String(id), name, unitPrice, priceRule: everyDay, ...more })
const slot = (startTime: string, endTime: string) => ({ startTime, endTime })

type Offer = [kind: ReservationKind, type: string, name: string, pictures: string, opens: string, closes: string, more: Description]
/**
 * The order matters: a venue's id is its position among the venues of its kind, so inserting an
 * offer renumbers the later ones of that kind.
 */
const offers: Offer[] = [
  ['A', 'gathering', '邻里会客厅', 'couch,coffee,potted-plant', '09:00', '21:00', {
    workdayFee: 60, holidayFee: 80, capacity: 20, bookedNum: 6,
    depict: '落地窗对着江，一面墙的书，二十个人也坐得开。读书会、生日会、老友小聚都合适，茶具和投影随便用，走的时候把椅子推回去就好。',
    facilities: '投影、茶具、沙发、儿童围栏、无线网络', spaceIntro: '<p>会客厅分<strong>望江厅</strong>和<strong>小满厅</strong>，中间的门可以打开。</p><p>可自带点心，请勿明火。</p>',
    detailList: [{ detailId: '11', detailName: '望江厅' }, { detailId: '12', detailName: '小满厅' }],
    packages: [
      pack(1, '半日聚会', 198, { hour: 4 }), pack(2, '周末生日会', 228, { hour: 3, priceRule: holidays }),
      pack(3, '工作日茶话会', 88, { hour: 2, priceRule: workdays }),
    ],
  }],
  ['A', 'meeting', '云庭自习室', 'books,desktop,coffee', '00:00', '24:00', {
    fee: 10, capacity: 12, bookedNum: 3, depict: '全天开放，扫码进门。', facilities: '台灯、插座、打印机、饮水机',
    detailList: [{ detailId: '21', detailName: '靠窗区' }, { detailId: '22', detailName: '静音舱' }],
  }],
  ['A', 'gathering', '小剧场', 'mask-happy,microphone-stage,film-slate', '10:00', '22:00', {
    workdayFee: 130, holidayFee: 160, capacity: 60, bookedNum: 24, depict: '六十个座位，有灯有音响，社区的春晚就在这里排。', facilities: '灯光、音响、化妆间',
    detailList: [{ detailId: '31', detailName: '主舞台' }, { detailId: '32', detailName: '排练厅' }],
  }],
  [
    'A', 'meeting', '居民议事厅', 'calendar-plus,pen-nib', '09:00', '18:00',
    { fee: 0, capacity: 16, bookedNum: 0, depict: '居民议事专用，不收费。', facilities: '白板、投影' },
  ],
  ['B', 'kitchen', '私享厨房·望江间', 'cooking-pot,fork-knife,wine', '10:00', '01:00', {
    depict: '双灶开放式厨房，十人长桌，食材自带或请物业代买都行。', facilities: '灶台、烤箱、冰箱、餐具十二套、洗碗机',
    packages: [
      pack(1, '午市', 288, slot('11:00', '14:00')), pack(2, '晚市', 388, slot('17:00', '21:00')),
      pack(3, '假日全天', 688, { ...slot('10:00', '21:00'), priceRule: holidays }),
      pack(4, '下午茶', 128, { ...slot('14:00', '17:00'), priceRule: workdays }),
      pack(5, '夜宵', 168, slot('21:00', '01:00')),
    ],
  }],
  ['B', 'kitchen', '亲子烘焙间', 'cake,cookie,bread', '09:00', '18:00', {
    depict: '台面有高有低，孩子也够得着。', facilities: '烤箱两台、厨师机、围裙、模具',
    packages: [pack(1, '上午场', 128, slot('09:00', '12:00')), pack(2, '下午场', 168, slot('13:30', '17:30'))],
  }],
  ['B', 'kitchen', '桂花小院', 'fork-knife,potted-plant', '11:00', '21:00', { fee: 460, depict: '整院包场，不分时段。', facilities: '烤架、长桌、灯串' }],
  ['C', 'gym', '云庭健身房', 'barbell,cardholder,sneaker', '06:00', '23:00', {
    depict: '器械区、操课区和拉伸区，早上六点开门。', facilities: '储物柜、淋浴间、饮水机',
    packages: [pack(1, '单次卡', 25), pack(2, '七日体验', 59, { days: 7 }), pack(3, '月卡', 99), pack(4, '季卡', 268), pack(5, '年卡', 888)],
  }],
  ['C', 'gym', '瑜伽教室', 'person-simple-tai-chi,potted-plant', '07:00', '21:00', {
    depict: '每节课不超过八人。', facilities: '瑜伽垫、瑜伽砖、更衣室', packages: [pack(1, '单次卡', 30), pack(2, '月卡', 198)],
  }],
  ['C', 'gym', '2号羽毛球场', 'racquet,sneaker', '08:00', '22:00', {
    depict: '塑胶地面，灯光不晃眼。', facilities: '淋浴间、储物柜、球拍租借', packages: [pack(1, '单次卡', 40)],
  }],
]

/** An activity venue and a gym can have the same id. */
export const venuesOf = perWorld(({ communities }) => offers.map((offer, index): StoredVenue => {
  const [kind, type, name, pictures, startTime, endTime, more] = offer
  // Counts the offers of the same kind up to this one. The theatre at index 2 is the third A and
  // gets 3; the kitchen at index 4 is the first B and gets 1.
  const id = String(offers.slice(0, index + 1).filter(([otherKind]) => otherKind === kind).length)
  const [coverImageUrl, ...others] = pictures.split(',').map(icon => photoOf(icon, '900x600', kind + id))
  const { communityId, communityName } = communities[0]
  return {
    id, kind, type, name, startTime, endTime, communityId, communityName, coverImageUrl, carouselImageUrl: others.join(','),
    address: `${communityName}邻里中心${index % 3 + 1}楼`, packages: [], ...more,
  }
}))

const today = () => dayjs().format('YYYY-MM-DD')
/**
 * Only Saturday and Sunday count as holidays; public holidays are not known here.
 */
const isHoliday = (date: string) => [0, 6].includes(dayjs(date).day())

/** These reservations are unpaid, paid or in use. */
const reservationsOn = (world: World, { kind, id }: StoredVenue, date: string) => reservationsNow(world).filter(
  ({ reservationType, newVenueId, reservationDate, status }) =>
    reservationType === kind && newVenueId === id && reservationDate === date && ['1', '2', '3'].includes(status))

const neighbourHours = [[[13, 15], [19, 20]], [[15, 17]], [[14, 15], [18, 20]]]
/**
 * Adds invented occupied times to activity venues other than meeting rooms. They depend only on
 * the id and the day of the month, so the list and the later check agree. Venue 1 on the 10th
 * gives (1 + 10) % 3 = 2, thus 14 to 15 and 18 to 20 o'clock.
 */
function neighbourTimesOn({ kind, type, id }: StoredVenue, date: string) {
  if (kind !== 'A' || type === 'meeting') return []
  const hours = neighbourHours[(Number(id) + dayjs(date).date()) % neighbourHours.length]
  return hours.map(([from, to]) => [from * 60, to * 60])
}

/**
 * Returns pairs of minutes since midnight. A reservation without a room blocks every room, and a
 * request without a room collides with a reservation of any room. The neighbours' times apply to
 * all rooms.
 */
function takenOn(world: World, venue: StoredVenue, date: string, room = '') {
  const booked = reservationsOn(world, venue, date)
    .filter(({ detailId }) => !room || !detailId || detailId === room)
    .map(minutesIn)
  return [...booked, ...neighbourTimesOn(venue, date)]
}

/**
 * Touching times do not overlap. Against a taken 840 to 900, a request for 900 to 960 fails `end >
 * from` and is free.
 */
const isTaken = (taken: number[][], from: number, to: number) => taken.some(([start, end]) => start < to && end > from)

/**
 * The shape follows the kind: one entry per hour for A, one per package or one for the whole venue
 * for B, and three parts of the day that are always free for C.
 */
function usageOf(world: World, venue: StoredVenue, date: string, room?: string) {
  const taken = takenOn(world, venue, date, room)
  const usedOf = ([from, to]: number[]) => isTaken(taken, from, to) ? 1 : 0
  if (venue.kind === 'A') {
    const [first, last] = minutesIn(venue).map(minutes => Math.floor(minutes / 60))
    return Array.from(
      { length: last - first },
      (_, index) => ({ hour: first + index, used: usedOf([first + index, first + index + 1].map(hour => hour * 60)) }),
    )
  }
  if (venue.kind === 'C') return ['上午', '下午', '晚间'].map(hour => ({ hour, used: 0 }))
  return (venue.packages.length ? venue.packages : [venue]).map(offer =>
    ({ hour: `${offer.startTime} - ${offer.endTime}`, used: usedOf(minutesIn(offer)) }))
}

/** When the app asks what an activity venue costs, it sends the package's price instead of its id. */
function packageOf({ packages }: StoredVenue, { packageId, isPackage, packageUnitPrice, reservationDate }: ReservationWishes) {
  // The id wins over the price. `isPackage` goes through Number because in a query it is text, and
  // the text "0" would count as true. With a price, the first package at that price is taken.
  const chosen = packageId
    ? packages.find(({ id }) => id === String(packageId))
    : Number(isPackage) ? packages.find(({ unitPrice }) => unitPrice === Number(packageUnitPrice)) : undefined
  if (!chosen) {
    if (packageId || Number(isPackage)) throw new Refusal('套餐不存在或已停用')
    return undefined
  }
  const { priceRule } = chosen
  // A holiday package on a Monday compares true with false and is refused; a workday package on a
  // Monday compares false with false and passes.
  if (priceRule !== everyDay && (priceRule === holidays) !== isHoliday(reservationDate)) throw new Refusal('该套餐当日不可预约')
  return chosen
}

/**
 * A package has a fixed price whatever the times. Otherwise a B venue without packages costs its
 * flat fee, and an A venue costs an hourly fee.
 */
function priceOf(venue: StoredVenue, wishes: ReservationWishes) {
  const chosen = packageOf(venue, wishes)
  if (chosen) return Number(chosen.unitPrice)
  if (venue.kind === 'C' || (venue.kind === 'B' && venue.packages.length)) throw new Refusal('请选择预约类型')
  if (venue.kind === 'B') return Number(venue.fee)
  // A missing workday fee falls back to `fee`, and a missing holiday fee to the workday fee, so a
  // venue with just `fee` costs the same on all days.
  const { workdayFee = venue.fee, holidayFee = workdayFee } = venue
  const [from, to] = minutesIn(wishes)
  // Rounds up to the cent: 10 an hour for 50 minutes is 833.33 cents, thus 8.34.
  return Math.ceil(Number(isHoliday(wishes.reservationDate) ? holidayFee : workdayFee) * 100 * (to - from) / 60) / 100
}

function checkTime(world: World, venue: StoredVenue, order: ReservationWishes) {
  const { reservationDate, detailId } = order
  // Dates as YYYY-MM-DD text sort in order of time. Today plus seven more days makes the eight
  // allowed days.
  if (reservationDate < today() || reservationDate > dayjs().add(7, 'day').format('YYYY-MM-DD')) throw new Refusal('只能预约八天内的场地')
  if (venue.kind === 'C') return
  const [[from, to], [opens, closes]] = [order, venue].map(minutesIn)
  // Written as a negation so that a time that is NaN is refused too, since a comparison with NaN
  // is false.
  if (!(from >= opens && to <= closes)) throw new Refusal('不在场地开放时间内')
  // Only the end counts, so a time that has already begun can still be reserved.
  if (dayjs(reservationDate).add(to, 'minute').isBefore(dayjs())) throw new Refusal('该时段已结束，请选择其他时间')
  if (isTaken(takenOn(world, venue, reservationDate, String(detailId ?? '')), from, to)) throw new Refusal('手慢了，该时段刚刚被预约，请选择其他时间')
}

const quote = (world: World, userId: string, venue: StoredVenue, order: ReservationWishes) =>
  applyCoupon(world, userId, priceOf(venue, order), order.userCouponId)

function checkStaff({ user }: Call) {
  if (user.role !== 'property') throw new Refusal('您没有场地管理权限')
}

/** Reservations of different kinds may have the same number. */
const nextNumbers = { A: countFrom(3201), B: countFrom(3201), C: countFrom(3201) }

export function venues({ world, get, post }: Sandbox) {
  Object.assign(dictionariesOf(world), types)
  addStaffMenus(world, 'property', [
    ['场地核验', 'ticket', '/pagesProperty/venueRent/reservationVerify'],
    ['场地代预约', 'calendar-plus', '/pagesProperty/venueRent/adminRent/index?communityId=101'],
  ])
  // Holds the array itself. New reservations are put into it in place, so reservationsNow must
  // keep returning this same array.
  const reservations = reservationsNow(world)
  get('/app/calendar/getInfoBydate', ({ query }) => ({ status: isHoliday(query.date) ? 2 : 1 }))

  for (const [kind, name] of Object.entries(kinds) as [ReservationKind, string][]) {
    const [base, booking] = [`/app/communityNewVenue${name}`, `/app/communityNewVenue${name}Reservation`]
    const venuesOfKind = venuesOf(world).filter(venue => venue.kind === kind)
    function findVenue(id: unknown) {
      const venue = venuesOfKind.find(venue => venue.id === String(id))
      if (!venue) throw new Refusal('场地不存在或已停用')
      return venue
    }
    // Checks no times; callers run checkTime first. It assumes a paid reservation, status 2, and
    // `more` comes last so that it can replace that.
    function add(order: ReservationOrder, more: Partial<StoredReservation> & { amount: number, userId: string }) {
      const venue = findVenue(order.newVenueId)
      const id = String(nextNumbers[kind](world))
      const chosen = packageOf(venue, order)
      const {
        reservationDate, reservationEndDate, startTime = '', endTime = '', detailId = '', detailName, packageId = '', userCouponId = '',
        userName,
      } = order
      reservations.unshift({
        id, orderId: id, orderNo: `CD${dayjs().format('YYYYMMDD')}${id}`, payBefore: payableUntil(), reservationType: kind,
        isAccessControl: 1,
        newVenueId: venue.id, newVenueName: venue.name!, address: venue.address, communityName: venue.communityName,
        coverImageUrl: venue.coverImageUrl,
        pricingPolicyTypeName: chosen?.name ?? (kind === 'A' ? '按小时' : '包场'),
        reservationDate, reservationEndDate, startTime, endTime, detailId, detailName, packageId, userCouponId, userName,
        status: '2', payStatus: '3', ...more,
      })
      return id
    }

    get(`${base}/list`, ({ query: { type, communityId, date } }) => venuesOfKind
      .filter(venue => (!type || venue.type === type) && venue.communityId === communityId)
      .map(venue => ({ ...venue, usedTimeList: usageOf(world, venue, date) })))
    get(`${base}/:id`, ({ params }) => findVenue(params.id))
    get(`${booking}/getTimeSlotsStatus`, ({ query }) => usageOf(world, findVenue(query.venueId), query.date, query.detailId))
    get(`${booking}/getOrderAmount`, ({ user, query }) =>
      quote(world, user.userId, findVenue(query.newVenueId), query as unknown as ReservationWishes).amount)

    // Nothing here awaits between checkTime and add, so no other request can take the time in
    // between. A refusal in checkTime or quote happens before the coupon is marked as used.
    post(`${booking}/add`, ({ user, body }) => {
      const venue = findVenue(body.newVenueId)
      checkTime(world, venue, body)
      const { amount, coupon } = quote(world, user.userId, venue, body)
      if (coupon) coupon.used = true
      // With an amount of 0 the spread adds nothing, so a free reservation keeps the paid status
      // that `add` sets.
      return add(body, { userId: user.userId, amount, ...(amount && { status: '1', payStatus: '1' }) })
    })
    /** Staff reserve a venue for a resident who doesn't use the app. */
    post(`${booking}/addTwo`, (call) => {
      checkStaff(call)
      const order: ReservationOrder = call.body
      checkTime(world, findVenue(order.newVenueId), order)
      // The empty user id means that no account owns the reservation, and verify sends no message
      // for it. The paid status from `add` stays, as nothing is charged.
      add({ ...order, userName: '线下住户' }, { userId: '', amount: 0 })
    })
    post(`${booking}/verify`, (call) => {
      checkStaff(call)
      const id = decryptField(call.body.encryptedId)
      // The id alone is not enough, since each kind has its own counter from 3201.
      const reservation = reservations.find(reservation => reservation.id === id && reservation.reservationType === kind)
      if (!reservation) throw new Refusal('预约不存在')
      if (reservation.status === '1') throw new Refusal('该预约尚未支付')
      if (!['2', '3'].includes(reservation.status)) throw new Refusal('该预约已失效')
      markAsUsed(reservation)
      const { userId, newVenueName } = reservation
      if (userId) {
        sendMessage(world, userId, {
          title: '预约已核验', content: `${newVenueName}，请入场。`, path: `/pagesProperty/venueRent/reservationResult?orderId=${id}`,
        })
      }
      return reservation
    })
  }
}
