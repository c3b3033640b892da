import { computed, watch, type Ref } from 'vue'
import type { UserCoupon } from '@/api/coupon'
import { failureKinds, ApiError } from '@/api/failures'
import { leaveFailureToCaller, quietly } from '@/api/request'
import { useIsOnTop } from '@/composables/useIsOnTop'
import { useLoader } from '@/composables/useLoader'
import { useOrderToPay, type OrderKind, type OrderPayment } from '@/composables/useOrderToPay'
import { modal, showLoading } from '@/platform/dialogs'
import { push } from '@/platform/pages'
import { rejectAfter, wait } from '@/platform/timers'
import { isSameValue } from '@/utils/sameValue'
import { firstGiven, joinTexts } from '@/utils/shapes'
import type { BookedTime } from './reservations'
import { isPriceTooLow } from './venueCoupons'

interface Place extends BookedTime { newVenueName?: string, userCouponId?: string }
/** After a new booking, the server may return any of these three numbers. */
interface Numbered { id?: string, orderId?: string, orderNo?: string }

export interface BookingKind<Wishes extends Place, Row extends Place & Numbered>
  extends Pick<OrderKind<Wishes, Row>,
    'name' | 'identifyBy' | 'filledByApp' | 'subjectOf' | 'stateOf' | 'cancel' | 'create' | 'paidBy'> {
  /** Once `isMeant` accepts a booking, no more pages are loaded. */
  list: (isMeant?: (row: Row) => boolean) => Promise<Row[]>
  /** Whether the bookings are for some of the same hours, or days. */
  overlaps: (wanted: Wishes, row: Row) => boolean
  /** Whether somebody else has booked some of the hours. The hours of the user's `own` bookings don't count. */
  isTaken: (wanted: Wishes, own: Row[]) => Promise<boolean>
  pageOf: (row: Row) => string
  /** The day and the hours. */
  describeTime: (row: Row) => string
}

/** `suggested` names the entries that the app may have suggested before it knew the user's bookings. */
const withoutSuggested = <Wishes extends object>(wanted: Wishes, suggested: (keyof BookedTime)[]): Wishes =>
  ({ ...wanted, ...Object.fromEntries(suggested.map(name => [name, undefined])) })

/** The server's list may show a cancelled booking as unpaid for a moment. */
const cancelled = new Set<string>()

export function useBookingToPay<Wishes extends Place, Row extends Place & Numbered>(
  { overlaps, isTaken, pageOf, describeTime, ...kind }: BookingKind<Wishes, Row>, payment: OrderPayment,
) {
  const isOnTop = useIsOnTop()
  const numbersOf = ({ orderId, id, orderNo }: Numbered) => [orderId, id, orderNo].flatMap(number => firstGiven(number) ?? [])
  const keyOf = (row: Row) => `${kind.name}:${numbersOf(row)[0]}`
  const list = async (isMeant?: (row: Row) => boolean) => (await kind.list(isMeant)).filter(row => !cancelled.has(keyOf(row)))
  const takesPlaceOf = (wanted: Wishes, row: Row) => row.newVenueName === wanted.newVenueName && overlaps(wanted, row)
  const isUnpaidAt = (venueName: string | undefined, row: Row) =>
    row.newVenueName === venueName && ['payable', 'late'].includes(kind.stateOf(row))

  const { made, orderFor, useReservedCoupon } = useOrderToPay<Wishes, Row>({
    ...kind,
    noun: '预约',
    list: () => list(),
    load: () => list(),
    numbersOf,
    takesPlaceOf,
    async findObstacle(wanted, rows) {
      const own = rows.filter(row => isUnpaidAt(wanted.newVenueName, row))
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
      const isNew = (row: Row) => numbersOf(row).includes(number)
      const rows = await list(isNew)
      return rows.find(isNew) ?? rows.find(row => kind.stateOf(row) === 'payable' && takesPlaceOf(wanted, row))
    },
    async refer(row) {
      if (!isOnTop()) return
      const text = `该场地还有一笔预约未支付：${describeTime(row)}。请先支付或取消，再重新预约。`
      const { confirm } = await modal({ title: '提示', text, confirmText: '去处理', cancelText: '返回' })
      if (confirm) await push(pageOf(row))
    },
    occasionOf: ({ reservationDate }) => reservationDate,
    describe: row => joinTexts(row.newVenueName, describeTime(row)),
  }, payment)
  const hasOpenPayment = () => payment.listKnownPayments().some(({ isTold, isRecent }) => !isTold && isRecent)
  const heldOn = (date: string) => isSameValue(made.wanted.value?.reservationDate, date) ? made.wanted.value : undefined

  /** Repeats a failed call until `patience` ms have passed. Then it returns nothing. */
  function listPatiently(isMeant: (row: Row) => boolean, patience: number) {
    let isOver = false
    const tryToList = async (): Promise<Row[] | undefined> =>
      isOver ? undefined : quietly(() => list(isMeant)).catch(() => wait(2000).then(tryToList))
    return rejectAfter(patience, tryToList()).catch(() => undefined).finally(() => (isOver = true))
  }

  /**
   * Returns the user's unpaid bookings of this place and day, or undefined while they load. What they hold is free for the user, because a
   * new booking takes their place. They may come from another page, so the server is asked if what the form shows `looksTaken`, or if a
   * payment is still open, because the user may want the same again.
   */
  function useOwnBookings(venueName: () => string | undefined, date: Readonly<Ref<string>>, looksTaken: () => boolean) {
    const { data: loaded, load } = useLoader(async (
      venueName: string | undefined, date: string,
    ): Promise<{ date: string, rows: Row[] }> => {
      const isOwn = (row: Row) => isUnpaidAt(venueName, row) && isSameValue(row.reservationDate, date)
      // With an open payment, the form waits longer, because the user may want the hours again that they hold.
      const rows = await listPatiently(isOwn, hasOpenPayment() ? 15_000 : 3000)
      // On a bad line, the bookings that are already known stay.
      return { date, rows: rows?.filter(isOwn) ?? (loaded.value?.date === date ? loaded.value.rows : []) }
    })
    const isLoaded = () => loaded.value?.date === date.value
    const mustLoad = () => !isLoaded() && !heldOn(date.value) && Boolean(venueName()) && (looksTaken() || hasOpenPayment())
    // The list of venues hands over the venue, so its name may be known from the start.
    watch(() => mustLoad() && date.value, missing => void (missing && load(venueName(), missing)), { immediate: true })
    return computed((): BookedTime[] | undefined =>
      mustLoad() ? undefined : [heldOn(date.value) ?? [], isLoaded() ? loaded.value!.rows : []].flat())
  }

  return {
    /** The entries of the unpaid booking that this page has made for this day. A new booking replaces it, and can use its hours. */
    heldOn,
    useOwnBookings,
    /** Chooses the coupon of the unpaid booking that the new one replaces, and returns it. */
    useReservedCoupon: (coupon: Ref<UserCoupon | undefined>, { wishes, listSuggested, price }: {
      wishes: () => Partial<Wishes> | undefined
      listSuggested: () => (keyof BookedTime)[]
      /** The price without a coupon. */
      price: () => number | undefined
    }) => useReservedCoupon(coupon, {
      chosen: () => wishes() && withoutSuggested(wishes()!, listSuggested()),
      price,
      isUsable: coupon => !isPriceTooLow(price(), coupon),
    }),
    orderFor: (wanted: Wishes, suggested: (keyof BookedTime)[]) =>
      orderFor(wanted, withoutSuggested(wanted, suggested)).finally(showLoading('提交中')),
  }
}
