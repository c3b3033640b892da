import { computed, watch, type Ref } from 'vue'
import type { UserCoupon } from '@/api/coupon'
import { isUnanswered } from '@/api/request'
import { toast } from '@/platform/dialogs'
import { getReservationOrderAmount, type ReservationKind, type ReservationWishes } from './api/venue'
import { payAmount } from './payAmount'
import { useQuote } from './useQuote'

/**
 * The service's price for the user's choice, without the coupon and with it. The full price decides which coupons can be used. The
 * service gives no price for a coupon that the page's own unpaid booking has `reserved`, so the app works that one out.
 */
export function useVenuePrice(
  kind: ReservationKind, wishes: () => ReservationWishes | undefined,
  coupon: Ref<UserCoupon | undefined>, reserved: () => string | undefined,
) {
  const getPrice = (wishes: ReservationWishes) => getReservationOrderAmount(kind, wishes)
  const full = useQuote(wishes, getPrice)
  const isReserved = () => Boolean(coupon.value) && coupon.value!.id === reserved()
  const reduced = useQuote(() => {
    const chosen = coupon.value && !isReserved() && wishes()
    return chosen ? { ...chosen, userCouponId: coupon.value!.id } : undefined
  }, getPrice)
  // The coupon may have been used on another phone. If the price had only fallen below its threshold, it would be gone by now.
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
