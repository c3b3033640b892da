import { requestData } from '@/api/request'

/** Returns the number of the user's cards that can be used now. */
export const getMyCardAvailableCount = () =>
  requestData<number | string>({ url: '/app/biz/benefit/servicePackageOrder/myAvailableCount' })
