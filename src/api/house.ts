import { requestData, requestList, requestPage } from './request'

export const houseIdentities = { owner: '1', tenant: '2', friend: '3' }

export interface UserHouseInfo {
  /** The id of the binding between user and house, not of the house. */
  id: string
  houseId: string
  communityId: string
  communityName: string
  areaCode?: string
  emergencyPhone?: string
  /** "Y" if visitors may park in the community for a while. */
  isTemporaryParking?: string
  /** The company that looks after the community. */
  propertyName?: string
  /** Building, unit and room. */
  doorNumber: string
  /** One of `houseIdentities`. */
  identity: string
  /** One of `approvalStates`. */
  approvalStatus: string
  approvalReason?: string
  approvalTime?: string
  /** "1" if the house was approved but is no longer bound to the user. */
  isUnbind?: string
  isDefault: boolean | string
  userId?: string
  authName?: string
  authPhone?: string
  /** The address of this user's picture. */
  avatar?: string
  icon?: string
  /** The child-care institution of this house, if it differs from the community's. */
  institutionId?: string
}

export interface Community {
  id: string
  communityId: string
  communityName: string
  areaCode: string
  longitude: number
  latitude: number
  addressLongitude?: number | string
  addressLatitude?: number | string
  emergencyPhone: string
  isTemporaryParking?: string
  /** The distance in metres from the position in the query. */
  distance?: number
}

export interface JoinedNeighborhood {
  id: string
  neighborhoodId: string
  communityName: string
  areaCode: string
}

const houseUrl = '/app/userHouseInfo'

/** `approvalStatus` can be several states, joined by commas. `isUnbind` 0 leaves out former houses. */
export const getMyHouseList = (params?: { approvalStatus?: string, isUnbind?: 0 }) =>
  requestList<UserHouseInfo>({ url: `${houseUrl}/myList`, params })

export interface AreaPlaces<Place> {
  areaName: string
  areaCode: string
  communityInfoList?: Place[] | null
}
export type AreaCommunityGroup = AreaPlaces<Community>

export interface AreaNeighborhood {
  id: string
  communityName: string
}

export const getUserCommunityList = () => requestList<AreaCommunityGroup>({ url: `${houseUrl}/selectUserCommunityList` })
/** A missing list doesn't mean that the user has no community. */
export async function hasNoCommunity() {
  const areas = await requestData<AreaCommunityGroup[]>({ url: `${houseUrl}/selectUserCommunityList` })
  return Array.isArray(areas) && !areas.length
}
export const listAreaCommunities = () => requestList<AreaCommunityGroup>({ url: `${houseUrl}/areaCommunityList` })

interface NeighborhoodAnswer {
  areaName: string
  areaCode: string
  communityNeighborhoodList?: AreaNeighborhood[] | null
}
export async function listAreaNeighborhoods(): Promise<AreaPlaces<AreaNeighborhood>[]> {
  const areas = await requestList<NeighborhoodAnswer>({ url: `${houseUrl}/areaCommunityNeighborhoodList` })
  return areas.map(({ communityNeighborhoodList, ...area }) => ({ ...area, communityInfoList: communityNeighborhoodList }))
}

export interface CommunityQuery {
  communityName?: string
  addressLongitude?: number | ''
  addressLatitude?: number | ''
}

export const getCommunitiesByLatLng = (params: CommunityQuery) =>
  requestList<Community>({ url: `${houseUrl}/selectCommunityListsByLatLng`, params })

export const getJoinedNeighborhoods = () =>
  requestPage<JoinedNeighborhood>({ url: '/app/userNeighborhood/list' })
