/** Reservations of venues for activities (A), private dining (B) and fitness (C). */
import dayjs from 'dayjs'
import type { VenueReservation } from '../../../src/features/venues/api/venue.ts'
import { photoOf } from '../../ground/pictures.ts'
import { pageOfUserRecords, Refusal, type Call, type Sandbox } from '../../http.ts'
import { perWorld, type World } from '../../world.ts'
import { checkEntry, minutesIn, secondsLeft } from '../serviceOrders/bookedTimes.ts'
import { restoreCoupon } from '../../ground/coupons.ts'
import { cancelPayment, isPaymentPending, refundPayment, startPayment } from '../../ground/payments.ts'
import { timedUpdatesOf } from '../../ground/phones.ts'
import { clockOf } from '../../ground/times.ts'
import { balanceOf } from '../payment/wallet.ts'

export interface StoredReservation extends VenueReservation {
  id: string
  userId: string
  orderNo: string
  status: string
  newVenueName: string
  reservationType: 'A' | 'B' | 'C'
  amount: number
  /** 1 if the user can open the door with the app, otherwise 0. */
  isAccessControl: number
  /**
   * Time in milliseconds, compared with Date.now(). Once it has passed, reservationsNow cancels
   * the reservation if it is still unpaid and no payment is pending.
   */
  payBefore: number
}

/**
 * `inDays` counts from today, so -12 means twelve days ago. `more` replaces the defaults that
 * venueReservationsOf fills in.
 */
type FirstReservation = [
  inDays: number, status: string, venue: string, picture: string, kind: 'A' | 'B' | 'C', policy: string, amount: number,
  more?: Partial<StoredReservation>,
]

/** The values of `status`. */
const [unpaid, paid, inUse, cancelled, refunded] = ['1', '2', '3', '4', '6']

/**
 * Read once, when the module loads. Today's reservations start at this hour and end at 23:59, so
 * that they are already running.
 */
const currentHour = dayjs().hour()
const firstReservations: FirstReservation[] = [
  [2, '1', '1号羽毛球场', 'racquet', 'C', '按小时', 40],
  [0, '2', '邻里会客厅', 'microphone-stage', 'A', '按次', 60, { startTime: clockOf(currentHour), endTime: '23:59', isAccessControl: 1 }],
  [3, '2', '私享厨房·望江间', 'cooking-pot', 'B', '按次', 188],
  [-12, '2', '云庭健身房', 'barbell', 'C', '包月', 99, { isAccessControl: 1 }],
  [0, '3', '乒乓球室', 'ping-pong', 'C', '按小时', 20, { startTime: clockOf(currentHour), endTime: '23:59', isAccessControl: 1 }],
  [-6, '5', '亲子烘焙间', 'cake', 'B', '按次', 128],
  [-15, '4', '半场篮球场', 'basketball', 'C', '按小时', 80],
  [-21, '6', '小剧场', 'mask-happy', 'A', '按次', 260],
]

/**
 * Callers change this list and its records in place, so they depend on getting the same list again
 * for the same world.
 */
export const venueReservationsOf = perWorld((): StoredReservation[] => firstReservations.map((
  [inDays, status, newVenueName, picture, kind, policy, amount, more], index,
) => {
  const day = dayjs().add(inDays, 'day')
  // The order number carries a day that is before today and before the reservation. With inDays 2
  // this is max(1, -1) = 1 day ago, and with -12 it is 13 days ago.
  const created = dayjs().subtract(Math.max(1, 1 - inDays), 'day')
  // Ids run down from 3100, below the numbers from 3201 that new reservations get.
  const id = String(3100 - index)
  return {
    id, orderId: id, orderNo: `CD${created.format('YYYYMMDD')}${id}`, userId: '1', userName: '王晓梅', status,
    payStatus: status === unpaid ? '1' : '3',
    communityName: '江畔云庭', newVenueName, address: '江畔云庭邻里中心2楼', coverImageUrl: photoOf(picture, '600x480'),
    pricingPolicyTypeName: policy, reservationType: kind, amount, isAccessControl: 0, payBefore: Date.now() + 3600000,
    reservationDate: day.format('YYYY-MM-DD'), startTime: '14:00', endTime: '16:00',
    realEndTime: policy === '包月' ? day.add(1, 'month').format('YYYY-MM-DD 23:59:59') : '', ...more,
  }
}))

/** Two kinds of venue can use the same id, so this number begins with the kind. */
const tradeOf = ({ reservationType, id }: StoredReservation) => reservationType + id

/**
 * Ends the payment, gives back the coupon and sets status 4 whatever the status was. Callers must
 * check first that the reservation may be cancelled.
 */
export function cancelReservation(world: World, reservation: StoredReservation) {
  cancelPayment(world, tradeOf(reservation))
  restoreCoupon(world, reservation.userCouponId)
  reservation.status = cancelled
}

/**
 * Returns the stored list itself, after cancelling what was not paid in time. Code that reads the
 * list another way can see an expired reservation as still unpaid.
 */
export function reservationsNow(world: World) {
  const reservations = venueReservationsOf(world)
  for (const reservation of reservations) {
    const isLate = reservation.status === unpaid && Date.now() > reservation.payBefore
    // A late reservation stays while its payment is pending. Otherwise onPaid could turn a
    // cancelled reservation, whose coupon was already given back, into a paid one.
    if (isLate && !isPaymentPending(world, tradeOf(reservation))) cancelReservation(world, reservation)
  }
  return reservations
}

/**
 * Gives the first and last moment of a reservation. With an end date, whole days count; without
 * one, 14:00 to 16:00 becomes the reserved day plus 840 and 960 minutes.
 */
function spanOf(reservation: StoredReservation) {
  const { reservationDate, reservationEndDate, realEndTime } = reservation
  const lastDay = reservationEndDate || realEndTime
  return lastDay
    ? [dayjs(reservationDate).startOf('day'), dayjs(lastDay).endOf('day')]
    : minutesIn(reservation).map(minutes => dayjs(reservationDate).add(minutes, 'minute'))
}

/**
 * The time check comes first, so a refusal leaves the status alone. The status itself is not
 * checked here, so callers must do that.
 */
export function markAsUsed(reservation: StoredReservation) {
  checkEntry(spanOf(reservation))
  reservation.status = inUse
}

export function venueReservations({ world, get, post }: Sandbox) {
  timedUpdatesOf(world).add(() => reservationsNow(world))
  get('/app/communityNewVenueActivityReservation/getMyReservationQueryPageAllList', call => pageOfUserRecords(
    reservationsNow(world).map(({ payBefore, ...reservation }) =>
      ({ ...reservation, payTimeOutCountDown: reservation.status === unpaid ? secondsLeft(payBefore) : undefined })),
    call, 'status',
  ))
  get('/app/communityNewVenueReservation/getUserBalance', ({ user }) => ({ balance: balanceOf(world, user.userId) }))

  for (const [kind, name] of [['A', 'Activity'], ['B', 'Catering'], ['C', 'Fitness']]) {
    const base = `/app/communityNewVenue${name}Reservation`
    // The kind must match too, because ids repeat between kinds. Another user's reservation gets
    // the same refusal as a missing one.
    function findOwnReservation({ user }: Call, id: unknown) {
      const reservation = reservationsNow(world).find(reservation =>
        reservation.id === String(id) && reservation.userId === user.userId && reservation.reservationType === kind)
      if (!reservation) throw new Refusal('预约不存在')
      return reservation
    }
    post(`${base}/pay`, (call) => {
      const reservation = findOwnReservation(call, call.body.orderId)
      if ([cancelled, refunded].includes(reservation.status)) throw new Refusal('预约已取消，无法支付')
      const answer = startPayment(world, {
        orderNo: tradeOf(reservation), userId: reservation.userId, subject: `${reservation.newVenueName} · 场地预约`,
        amount: reservation.amount,
        isPaid: () => reservation.status !== unpaid,
        onPaid: ({ payTime }) => Object.assign(reservation, { status: paid, payStatus: '3', payTime }),
      }, { ...call.query, ...call.body }, call.origin)
      // The app finds the reservation by this number, so it must be the plain id.
      return { ...answer, outTradeNo: reservation.id }
    })
    post(`${base}/export`, (call) => {
      const reservation = findOwnReservation(call, call.body.id)
      // In use is allowed as well, so the door can be opened again during the same reservation.
      if (![paid, inUse].includes(reservation.status) || !reservation.isAccessControl) throw new Refusal('当前预约不可开门')
      markAsUsed(reservation)
    })
    post(`${base}/cancelOrder`, (call) => {
      const reservation = findOwnReservation(call, call.body.orderId)
      // Copied before cancelReservation overwrites the status, because the refund below depends on
      // the old one.
      const { userId, status, amount, newVenueName } = reservation
      if (!call.body.refundReason) throw new Refusal('请填写取消原因')
      if (![unpaid, paid].includes(status) || dayjs().isAfter(spanOf(reservation)[1])) throw new Refusal('预约已使用或已结束，不可取消')
      cancelReservation(world, reservation)
      reservation.refundReason = call.body.refundReason
      // An unpaid or free reservation ends at status 4. A paid one of 60 goes to 4, has 60
      // refunded and ends at 6.
      if (status === unpaid || !amount) return
      refundPayment(world, { orderNo: tradeOf(reservation), userId, subject: `${newVenueName} · 退款`, amount })
      reservation.status = refunded
    })
  }
}
