import { computed, watch, type Ref } from 'vue'
import type { UserCoupon } from '@/api/coupon'
import { isUnanswered } from '@/api/request'
import { toast } from '@/platform/dialogs'
import { getReservationOrderAmount, type ReservationKind, type ReservationWishes } from './api/venue'
import { useQuote } from './useQuote'

/** The service's price for what is chosen: the full one, which decides about coupons, and the one with the coupon. */
export function useVenuePrice(kind: ReservationKind, wishes: () => ReservationWishes | undefined, coupon: Ref<UserCoupon | undefined>) {
  const ask = (wishes: ReservationWishes) => getReservationOrderAmount(kind, wishes)
  const full = useQuote(wishes, ask)
  const reduced = useQuote(() => {
    const chosen = coupon.value && wishes()
    return chosen && { ...chosen, userCouponId: coupon.value!.id }
  }, ask)
  // It may have been spent on another phone. One that only doesn't reach its threshold any more has been let go by then.
  watch(() => reduced.failed.value && full.quote.value !== undefined && reduced.error.value, (refusal) => {
    if (!refusal || !refusal.msg || !coupon.value || isUnanswered(refusal)) return
    toast(refusal.msg)
    coupon.value = undefined
  }, { flush: 'post' })

  const due = () => coupon.value ? reduced : full
  return {
    fullPrice: full.quote,
    amount: computed(() => due().quote.value),
    failed: computed(() => due().failed.value),
    retry: () => due().retry(),
  }
}
