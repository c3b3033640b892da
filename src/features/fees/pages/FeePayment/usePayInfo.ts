/*
 * Keeps the price of the selected bills together with the coupon it was computed for. `loadPrice`
 * sets the coupon at once, asks the server, and then either stores the new price or puts the
 * earlier coupon back. Calls may overlap: `callCount` tells which one is the latest, and only that
 * one may change the state after its answer. `dropPrice` uses the same counter to make a running
 * call outdated.
 */
import { computed, ref, shallowRef, type Ref } from 'vue'
import { failureKinds, ApiError } from '@/api/failures'
import { useIsOnTop } from '@/composables/useIsOnTop'
import { getPfpPayInfo, type FeeSelection, type PropertyFeePayInfo } from '@/features/fees/api/propertyFee'
import { pageDialogs, toast } from '@/platform/dialogs'
import { sumMoney } from '@/utils/money'
import { firstGiven } from '@/utils/shapes'

interface ChosenCoupon { id: string, deduction: number }
export const noCoupon: ChosenCoupon = { id: '', deduction: 0 }

const fields = [
  'originalAmount', 'monthDiscountAmount', 'rangeOnceDiscountAmount', 'couponDeductAmount', 'prepayDeductAmount', 'totalAmount',
] as const

/** True if the deductions cover the whole amount. The server may then leave out the total. */
function isCovered(answer: Partial<PropertyFeePayInfo>) {
  const { originalAmount, monthDiscountAmount, rangeOnceDiscountAmount, couponDeductAmount, prepayDeductAmount } = answer
  const deducted = sumMoney([monthDiscountAmount, rangeOnceDiscountAmount, couponDeductAmount, prepayDeductAmount])
  // The original amount must be there, because otherwise an empty answer would pass as 0 >= 0.
  // With an original amount of 300 and 300 prepaid, the bill is covered.
  return firstGiven(originalAmount) !== undefined && deducted >= sumMoney([originalAmount])
}

/** Throws if there is no price, so that the page never shows 0 by mistake. */
function toPayInfo(answer: Partial<PropertyFeePayInfo>) {
  if (firstGiven(answer.totalAmount) === undefined && !isCovered(answer)) {
    toast('金额加载失败，请重新获取')
    throw new ApiError({ code: failureKinds.unanswered, msg: '金额加载失败' })
  }
  return Object.fromEntries(fields.map(name => [name, sumMoney([answer[name]])])) as unknown as PropertyFeePayInfo
}

export function usePayInfo(selection: Readonly<Ref<FeeSelection>>) {
  const { showLoading } = pageDialogs()
  const payInfo = shallowRef<PropertyFeePayInfo>()
  const coupon = shallowRef(noCoupon)
  const openCalls = ref(0)
  let callCount = 0
  let latestCall: Promise<ApiError | undefined> = Promise.resolve(undefined)
  const isOnTop = useIsOnTop()

  async function queryPrice(nextCoupon: ChosenCoupon) {
    const callNumber = ++callCount
    const before = coupon.value
    coupon.value = nextCoupon
    openCalls.value++
    // While another page is on top, the price loads without a message over that page.
    const hideLoading = isOnTop() ? showLoading('金额计算中...', { mask: false }) : undefined
    try {
      const answer = toPayInfo(await getPfpPayInfo({ ...selection.value, ...(nextCoupon.id && { couponId: nextCoupon.id }) }) ?? {})
      // An outdated call passes on the outcome of the latest one, so its caller doesn't act on an
      // old price. After `dropPrice` that outcome is undefined.
      if (callNumber !== callCount) return latestCall
      payInfo.value = answer
      coupon.value = { ...nextCoupon, deduction: answer.couponDeductAmount }
    } catch (error) {
      if (callNumber !== callCount) return latestCall
      coupon.value = before
      return error as ApiError
    } finally {
      // This also runs for outdated calls, so that the count gets back to 0 and `isLoading` ends.
      openCalls.value--
      hideLoading?.()
    }
  }
  /** If the price can't be loaded, this function returns the error and keeps the old price. */
  const loadPrice = (nextCoupon: ChosenCoupon) => (latestCall = queryPrice(nextCoupon))

  /** Removes the price, and ignores a price that is being loaded. */
  function dropPrice() {
    callCount++
    latestCall = Promise.resolve(undefined)
    payInfo.value = undefined
  }

  return { payInfo, coupon, isLoading: computed(() => openCalls.value > 0), loadPrice, dropPrice }
}
