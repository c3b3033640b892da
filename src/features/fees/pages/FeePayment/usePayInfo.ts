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

/** Whether the deductions cover the whole price. Then the service may leave out the total of 0. */
function isCovered(answer: Partial<PropertyFeePayInfo>) {
  const { originalAmount, monthDiscountAmount, rangeOnceDiscountAmount, couponDeductAmount, prepayDeductAmount } = answer
  const deducted = sumMoney([monthDiscountAmount, rangeOnceDiscountAmount, couponDeductAmount, prepayDeductAmount])
  return firstGiven(originalAmount) !== undefined && deducted >= sumMoney([originalAmount])
}

/** Throws if the price is missing: a missing price isn't 0. */
function toPayInfo(answer: Partial<PropertyFeePayInfo>) {
  if (firstGiven(answer.totalAmount) === undefined && !isCovered(answer)) {
    toast('金额加载失败，请重新获取')
    throw new ApiError({ code: 'REQUEST_FAIL', msg: '金额加载失败' })
  }
  return Object.fromEntries(fields.map(name => [name, sumMoney([answer[name]])])) as unknown as PropertyFeePayInfo
}

/** The price of the chosen bills with the chosen coupon. */
export function usePayInfo(selection: Readonly<Ref<FeeSelection>>) {
  const payInfo = shallowRef<PropertyFeePayInfo>()
  const coupon = shallowRef(noCoupon)
  const openCalls = ref(0)
  let count = 0
  let latest: Promise<ApiError | undefined> = Promise.resolve(undefined)
  // The loading sign only shows while the user is on the page.
  const isOnTop = useIsOnTop()

  async function queryPrice(nextCoupon: ChosenCoupon) {
    const callNumber = ++count
    const before = coupon.value
    coupon.value = nextCoupon
    openCalls.value++
    const hideLoading = isOnTop() ? showLoading('金额计算中...', { mask: false }) : undefined
    try {
      const answer = toPayInfo(await getPfpPayInfo({ ...selection.value, ...(nextCoupon.id && { couponId: nextCoupon.id }) }) ?? {})
      if (callNumber !== count) return latest
      payInfo.value = answer
      coupon.value = { ...nextCoupon, deduction: answer.couponDeductAmount }
    } catch (error) {
      if (callNumber !== count) return latest
      coupon.value = before
      return error as ApiError
    } finally {
      openCalls.value--
      hideLoading?.()
    }
  }
  /**
   * Loads the price with this coupon. Returns the error if that fails, and the price and the coupon stay as they were. If a newer call
   * begins meanwhile, both answer the same.
   */
  const loadPrice = (nextCoupon: ChosenCoupon) => (latest = queryPrice(nextCoupon))

  /** Drops the price, which belongs to other bills. */
  function dropPrice() {
    count++
    latest = Promise.resolve(undefined)
    payInfo.value = undefined
  }

  return { payInfo, coupon, isLoading: computed(() => openCalls.value > 0), loadPrice, dropPrice }
}
