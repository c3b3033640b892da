import { requestData } from '@/api/request'

/** Returns the number of the user's prepaid cards that can still be used. */
export const getMyCardAvailableCount = () =>
  requestData<number | string>({ url: '/app/biz/benefit/servicePackageOrder/myAvailableCount' })
