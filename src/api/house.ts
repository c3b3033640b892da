import { requestData, requestList, requestPage } from './request'

/** A house bound to the user. */
export interface UserHouseInfo {
  /** The id of the binding between user and house, not of the house. */
  id: string
  houseId: string
  communityId: string
  communityName: string
  /** The community's. */
  areaCode?: string
  /** The community's, for emergencies. */
  emergencyPhone?: string
  /** The community's: "Y" when visitors may park there for a while. */
  isTemporaryParking?: string
  /** The company that looks after the community. */
  propertyName?: string
  /** Building, unit and room. */
  doorNumber: string
  /** "1" owner, "2" tenant, "3" friend. */
  identity: string
  /** "0" pending, "1" approved, "2" rejected. */
  approvalStatus: string
  /** Why it was rejected, if the reviewer said so. */
  approvalReason?: string
  approvalTime?: string
  /** 1 once an approved one has been dissolved. */
  isUnbind?: string
  isDefault: boolean | string
  /** The user who lives there or has applied to. */
  userId?: string
  authName?: string
  authPhone?: string
  /** The address of their picture. */
  avatar?: string
  /** The address of the house's picture. */
  icon?: string
  /** The child-care institution for it, where that isn't the community's. */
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
  /** Whether visitors may park for a while. */
  isTemporaryParking?: string
  /** Metres from the position that was asked about. */
  distance?: number
}

/** A neighbourhood that the user joined. */
export interface JoinedNeighborhood {
  id: string
  neighborhoodId: string
  communityName: string
  areaCode: string
}

const house = '/app/userHouseInfo'

/**
 * Returns the user's houses and their applications. approvalStatus "1,0" selects approved and pending ones, isUnbind 0 those that
 * still count.
 */
export const getMyHouseList = (params?: { approvalStatus?: string, isUnbind?: 0 }) =>
  requestList<UserHouseInfo>({ url: `${house}/myList`, params })

/** An area with its communities or neighbourhoods. */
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

/** Returns the communities in which the user has a house. */
export const getUserCommunityList = () => requestList<AreaCommunityGroup>({ url: `${house}/selectUserCommunityList` })
/** Without an answer it isn't known whether the user has a community. */
export async function hasNoCommunity() {
  const areas = await requestData<AreaCommunityGroup[]>({ url: `${house}/selectUserCommunityList` })
  return Array.isArray(areas) && !areas.length
}
export const listAreaCommunities = () => requestList<AreaCommunityGroup>({ url: `${house}/areaCommunityList` })

/** For neighbourhoods the service uses another field than for communities. */
interface NeighborhoodAnswer {
  areaName: string
  areaCode: string
  communityNeighborhoodList?: AreaNeighborhood[] | null
}
export async function listAreaNeighborhoods(): Promise<AreaPlaces<AreaNeighborhood>[]> {
  const areas = await requestList<NeighborhoodAnswer>({ url: `${house}/areaCommunityNeighborhoodList` })
  return areas.map(({ communityNeighborhoodList, ...area }) => ({ ...area, communityInfoList: communityNeighborhoodList }))
}

export interface CommunityQuery {
  communityName?: string
  addressLongitude?: number | ''
  addressLatitude?: number | ''
}

/** Communities near a position, nearest first. */
export const getCommunitiesByLatLng = (params: CommunityQuery) =>
  requestList<Community>({ url: `${house}/selectCommunityListsByLatLng`, params })

export const getJoinedNeighborhoods = () =>
  requestPage<JoinedNeighborhood>({ url: '/app/userNeighborhood/list' })
