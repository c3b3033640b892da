import { requestData } from './request'

/** A user's points in one community. */
export interface PointsAccount {
  totalIntegral?: number
}

const base = '/app/integral'

export const getUserIntegral = (params: { communityId: string }) =>
  requestData<PointsAccount>({ url: `${base}/getUserIntegral`, params })
