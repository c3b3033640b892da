import { computed, ref, shallowRef, type Ref } from 'vue'
import { ApiError } from '@/api/request'
import { useIsOnTop } from '@/composables/useIsOnTop'
import { getPfpPayInfo, type FeeSelection, type PropertyFeePayInfo } from '@/features/fees/api/propertyFee'
import { showLoading, toast } from '@/platform/dialogs'
import { sumMoney } from '@/utils/money'
import { firstGiven } from '@/utils/shapes'

interface ChosenCoupon { id: string, deduction: number }
export const noCoupon: ChosenCoupon = { id: '', deduction: 0 }

const fields = [
  'originalAmount', 'monthDiscountAmount', 'rangeOnceDiscountAmount', 'couponDeductAmount', 'prepayDeductAmount', 'totalAmount',
] as const

/** A total that is left out is 0 where the deductions cover all. */
function isCovered(answer: Partial<PropertyFeePayInfo>) {
  const { originalAmount, monthDiscountAmount, rangeOnceDiscountAmount, couponDeductAmount, prepayDeductAmount } = answer
  const deducted = sumMoney([monthDiscountAmount, rangeOnceDiscountAmount, couponDeductAmount, prepayDeductAmount])
  return firstGiven(originalAmount) !== undefined && deducted >= sumMoney([originalAmount])
}

/** Only a price of 0 is free: without one there is nothing to agree to. */
function toPayInfo(answer: Partial<PropertyFeePayInfo>) {
  if (firstGiven(answer.totalAmount) === undefined && !isCovered(answer)) {
    toast('金额加载失败，请重新获取')
    throw new ApiError({ code: 'REQUEST_FAIL', msg: '金额加载失败' })
  }
  return Object.fromEntries(fields.map(name => [name, sumMoney([answer[name]])])) as unknown as PropertyFeePayInfo
}

/** What the chosen bills cost, as the server last said it for exactly these bills and this coupon. */
export function usePayInfo(selection: Readonly<Ref<FeeSelection>>) {
  const payInfo = shallowRef<PropertyFeePayInfo>()
  const coupon = shallowRef(noCoupon)
  const running = ref(0)
  let count = 0
  let latest: Promise<ApiError | undefined> = Promise.resolve(undefined)
  // Who doesn't want to wait can go back, and isn't followed by it.
  const isOnTop = useIsOnTop()

  async function ask(wanted: ChosenCoupon) {
    const own = ++count
    const before = coupon.value
    coupon.value = wanted
    running.value++
    const hideLoading = isOnTop() ? showLoading('金额计算中...', { mask: false }) : undefined
    try {
      const answer = toPayInfo(await getPfpPayInfo({ ...selection.value, ...(wanted.id && { couponId: wanted.id }) }) ?? {})
      if (own !== count) return latest
      payInfo.value = answer
      coupon.value = { ...wanted, deduction: answer.couponDeductAmount }
    } catch (error) {
      if (own !== count) return latest
      coupon.value = before
      return error as ApiError
    } finally {
      running.value--
      hideLoading?.()
    }
  }
  /**
   * The newest question counts, also for who waits for an earlier one. Answers why there is no new breakdown: then the one before
   * stands, with its coupon.
   */
  const refresh = (wanted: ChosenCoupon) => (latest = ask(wanted))

  /** Other bills have another price: nobody sees, or pays, that of the ones before. */
  function forget() {
    count++
    latest = Promise.resolve(undefined)
    payInfo.value = undefined
  }

  return { payInfo, coupon, isLoading: computed(() => running.value > 0), refresh, forget }
}
