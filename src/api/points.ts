/*
 * Loads the user's points for one community; the answer may be undefined.
 */
import { requestData } from './request'

export interface PointsAccount {
  totalIntegral?: number
}

const base = '/app/integral'

export const getUserIntegral = (params: { communityId: string }) =>
  requestData<PointsAccount>({ url: `${base}/getUserIntegral`, params })
