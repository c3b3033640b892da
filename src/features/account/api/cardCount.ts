/*
 * Fetches a count that may come as a number or as text, so callers must convert it.
 */
import { requestData } from '@/api/request'

export const getMyCardAvailableCount = () =>
  requestData<number | string>({ url: '/app/biz/benefit/servicePackageOrder/myAvailableCount' })
