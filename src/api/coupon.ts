import { requestData } from '@/utils/request'

/** How many coupons the user can use now. */
export const getMyCouponAvailableCount = () => requestData<number | undefined>({ url: '/app/coupon/my/availableCount' })
