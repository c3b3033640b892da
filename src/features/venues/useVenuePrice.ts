/*
 * Keeps the price of a wanted booking up to date, with and without the chosen coupon. `full` asks
 * for the price without it and `reduced` for the price with it, and `due` picks the one that the
 * amount, the failure and the retry refer to.
 */
import { computed, watch, type Ref } from 'vue'
import type { UserCoupon } from '@/api/coupon'
import { isUnanswered } from '@/api/failures'
import { toast } from '@/platform/dialogs'
import { getReservationOrderAmount, type ReservationKind, type ReservationWishes } from './api/venue'
import { payAmount } from './payAmount'
import { useQuote } from './useQuote'

export function useVenuePrice(
  kind: ReservationKind, wishes: () => ReservationWishes | undefined,
  coupon: Ref<UserCoupon | undefined>, heldCouponId: () => string | undefined,
) {
  const getPrice = (wishes: ReservationWishes) => getReservationOrderAmount(kind, wishes)
  const full = useQuote(wishes, getPrice)
  /** The server refuses a coupon that an unpaid booking holds, so the app computes the price. */
  const isHeld = () => Boolean(coupon.value) && coupon.value!.id === heldCouponId()
  const reduced = useQuote(() => {
    // Without a usable coupon there are no wishes, so `reduced` has nothing to ask for.
    const chosen = coupon.value && !isHeld() && wishes()
    return chosen ? { ...chosen, userCouponId: coupon.value!.id } : undefined
  }, getPrice)
  // A known full price shows that the wishes themselves are fine, so the refusal concerns the
  // coupon. The coupon is then dropped, but it stays if the request got no answer.
  watch(() => reduced.failed.value && full.quote.value !== undefined && reduced.error.value, (refusal) => {
    if (!refusal || !refusal.msg || !coupon.value || isUnanswered(refusal)) return
    toast(refusal.msg)
    coupon.value = undefined
  }, { flush: 'post' })

  const due = () => coupon.value && !isHeld() ? reduced : full
  return {
    fullPrice: full.quote,
    amount: computed(() => {
      const price = due().quote.value
      return isHeld() && price !== undefined ? payAmount(price, coupon.value) : price
    }),
    failed: computed(() => due().failed.value),
    retry: () => due().retry(),
  }
}
