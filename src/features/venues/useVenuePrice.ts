import { computed, watch, type Ref } from 'vue'
import type { UserCoupon } from '@/api/coupon'
import { isUnanswered } from '@/api/request'
import { toast } from '@/platform/dialogs'
import { getReservationOrderAmount, type ReservationKind, type ReservationWishes } from './api/venue'
import { payAmount } from './payAmount'
import { useQuote } from './useQuote'

/**
 * The service's price for what is chosen: the full one, which decides about coupons, and the one with the coupon. It prices none
 * with the coupon of the page's own unpaid booking, which is `reserved` until that gives way: there the app does.
 */
export function useVenuePrice(
  kind: ReservationKind, wishes: () => ReservationWishes | undefined,
  coupon: Ref<UserCoupon | undefined>, reserved: () => string | undefined,
) {
  const ask = (wishes: ReservationWishes) => getReservationOrderAmount(kind, wishes)
  const full = useQuote(wishes, ask)
  const isReserved = () => Boolean(coupon.value) && coupon.value!.id === reserved()
  const reduced = useQuote(() => {
    const chosen = coupon.value && !isReserved() && wishes()
    return chosen ? { ...chosen, userCouponId: coupon.value!.id } : undefined
  }, ask)
  // It may have been spent on another phone. One that only doesn't reach its threshold any more has been let go by then.
  watch(() => reduced.failed.value && full.quote.value !== undefined && reduced.error.value, (refusal) => {
    if (!refusal || !refusal.msg || !coupon.value || isUnanswered(refusal)) return
    toast(refusal.msg)
    coupon.value = undefined
  }, { flush: 'post' })

  const due = () => coupon.value && !isReserved() ? reduced : full
  return {
    fullPrice: full.quote,
    amount: computed(() => {
      const price = due().quote.value
      return isReserved() && price !== undefined ? payAmount(price, coupon.value) : price
    }),
    failed: computed(() => due().failed.value),
    retry: () => due().retry(),
  }
}
