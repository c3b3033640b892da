import { computed, type Ref } from 'vue'
import type { UserCoupon } from '@/api/coupon'
import { getReservationOrderAmount, type ReservationKind, type ReservationWishes } from '@/api/venue'
import { useQuote } from '@/composables/useQuote'

/** The service's price for what is chosen: the full one, which decides about coupons, and the one with the coupon. */
export function useVenuePrice(
  kind: ReservationKind, wishes: () => ReservationWishes | undefined, coupon: Readonly<Ref<UserCoupon | undefined>>,
) {
  const ask = (wishes: ReservationWishes) => getReservationOrderAmount(kind, wishes)
  const full = useQuote(wishes, ask)
  const reduced = useQuote(() => {
    const chosen = coupon.value && wishes()
    return chosen && { ...chosen, userCouponId: coupon.value!.id }
  }, ask)
  const due = () => coupon.value ? reduced : full
  return {
    fullPrice: full.quote,
    amount: computed(() => due().quote.value),
    failed: computed(() => due().failed.value),
    retry: () => due().retry(),
  }
}
