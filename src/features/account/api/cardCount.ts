import { requestData } from '@/api/request'

const benefit = '/app/biz/benefit'

/** How many of the user's cards can be used now. */
export const getMyCardAvailableCount = () =>
  requestData<number | string>({ url: `${benefit}/servicePackageOrder/myAvailableCount` })
