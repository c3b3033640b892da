import { computed } from 'vue'
import type { UserCoupon } from '@/api/coupon'
import { ApiError, failureKinds, leaveFailureToCaller } from '@/api/failures'
import { useOrderToPay, type OrderForm, type OrderKind } from '@/composables/useOrderToPay'
import type { OrderPayment } from '@/composables/useUnpaidOrders'
import { pageDialogs } from '@/platform/dialogs'
import { listRememberedOrders } from '@/services/payment/unpaidOrders'
import { isSameValue } from '@/utils/sameValue'
import { joinTexts } from '@/utils/shapes'
import { numbersOf, type BookedTime, type Numbered } from './reservations'

interface Place extends BookedTime { newVenueId?: unknown, newVenueName?: string, userCouponId?: string }

interface BookingKind<Wishes extends Place, Row extends Place & Numbered>
  extends Pick<OrderKind<Wishes, Row>,
    'name' | 'identifyBy' | 'filledByApp' | 'subjectOf' | 'extra' | 'stateOf' | 'cancel' | 'create' | 'paidBy' | 'amountOf' | 'pageOf'> {
  /** Once `isMeant` accepts a booking, no more pages are loaded. */
  list: (isMeant?: (row: Row) => boolean) => Promise<Row[]>
  /** Whether the bookings are for some of the same hours, or days. */
  overlaps: (wanted: Wishes, row: Row) => boolean
  /** Whether somebody else has booked some of the hours. The hours of the user's `own` booking don't count. */
  isTaken: (wanted: Wishes, own: Row) => Promise<boolean>
  /** The day and the hours. */
  describeTime: (booking: Partial<Wishes> | Row) => string
}

/** The server's list may show a cancelled booking as unpaid for a moment. */
const cancelled = new Set<string>()

export function useBookingToPay<Wishes extends Place, Row extends Place & Numbered & { payTimeOutCountDown?: number | string }>(
  { overlaps, isTaken, describeTime, ...kind }: BookingKind<Wishes, Row>, payment: OrderPayment, form: OrderForm<UserCoupon>,
) {
  const { showLoading } = pageDialogs()
  const keyOf = (row: Row) => `${kind.name}:${numbersOf(row)[0]}`
  const list = async (isMeant?: (row: Row) => boolean) => (await kind.list(isMeant)).filter(row => !cancelled.has(keyOf(row)))
  const isNumbered = (number: string) => (row: Row) => numbersOf(row).includes(number)
  /** The numbers of the bookings that were made before the latest one. Undefined if their list couldn't be loaded. */
  let known: string[] | undefined

  const { made, held, orderFor, ...others } = useOrderToPay<Wishes, Row, UserCoupon>({
    ...kind,
    noun: '预约',
    /** Also runs just before each order is sent. */
    async list() {
      known = undefined
      const rows = await list()
      // The list may not yet show the latest bookings that this phone has made.
      known = [...rows.flatMap(numbersOf), ...listRememberedOrders(kind.name).flatMap(({ numbers }) => numbers)]
      return rows
    },
    load: async number => (await list(isNumbered(number))).find(isNumbered(number)),
    numbersOf,
    async findObstacle(wanted, row): Promise<string | undefined> {
      // The server's list may leave out the room.
      const own = { detailId: made.order.value?.wanted?.detailId, ...row }
      return await isTaken(wanted, own) ? '该时段已被预约，请选择其他时间' : undefined
    },
    async cancel(row) {
      await kind.cancel(row)
      cancelled.add(keyOf(row))
    },
    async create(wanted) {
      const number = await leaveFailureToCaller(() => kind.create(wanted))
      if (number) return number
      // As after a lost answer, the app now looks for the booking in the list.
      const failure = new ApiError({ code: failureKinds.unanswered, msg: 'the answer has no number' })
      throw Object.assign(failure, { isQuiet: true, text: '订单创建失败' })
    },
    // Only the list of bookings has the price. A new booking may appear there late, or with another number.
    async findNew(number, wanted) {
      const rows = await list(isNumbered(number))
      const isNew = (row: Row) => known && !numbersOf(row).some(number => known!.includes(number))
      const isAtPlace = (row: Row) => row.newVenueName === wanted.newVenueName && overlaps(wanted, row)
      return rows.find(isNumbered(number)) ?? rows.find(row => isNew(row) && kind.stateOf(row) === 'payable' && isAtPlace(row))
    },
    thingOf: ({ newVenueId, newVenueName }) => newVenueId as string | undefined || newVenueName,
    occasionOf: ({ reservationDate }) => reservationDate,
    describe: booking => joinTexts(booking.newVenueName, describeTime(booking)),
  }, payment, form)

  return {
    ...others,
    /** The entries of the unpaid booking that this page has made. */
    ordered: computed(() => made.order.value?.wanted),
    /** What the user had chosen if the app was loaded anew. The form begins with these entries, so that the order stays its own. */
    restored: made.order.value?.wanted,
    /** The entries of the booking that this page has made for this day, or is making. A new booking replaces it, and can use its hours. */
    heldOn: (date: string) => isSameValue(held.value?.reservationDate, date) ? held.value : undefined,
    orderFor: (wanted: Wishes) => orderFor(wanted).finally(showLoading('提交中')),
  }
}
