import { requestData } from '@/api/request'

/** How many of the user's cards can be used now. */
export const getMyCardAvailableCount = () =>
  requestData<number | string>({ url: '/app/biz/benefit/servicePackageOrder/myAvailableCount' })
