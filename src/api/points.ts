import { requestData } from './request'

/** A user's points in one community. */
export interface PointsAccount {
  totalIntegral?: number
}

export const getUserIntegral = (params: { communityId: string | number }) =>
  requestData<PointsAccount | undefined>({ url: '/app/integral/getUserIntegral', params })
