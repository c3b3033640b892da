import { path, request, requestList, requestPage, requestRecord } from './request'

/** A house bound to the user. */
export interface UserHouseInfo {
  /** The binding, not the house. */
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
  /** Who lives there, or wants to. */
  userId?: string
  authName?: string
  authPhone?: string
  /** The address of their picture. */
  avatar?: string
  /** The address of the house's picture. */
  icon?: string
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

/** A building, a unit or a room of a community. What has nothing below it is a room, and its id the room's `houseId`. */
export interface BuildingNode {
  id: string
  name: string
  hasChildren: boolean
}

const house = '/app/userHouseInfo'

/**
 * The user's houses, and what became of their applications; approvalStatus "1,0" asks for approved and pending ones,
 * isUnbind 0 for those that haven't been dissolved.
 */
export const getMyHouseList = (params?: { approvalStatus?: string, isUnbind?: 0 }) =>
  requestList<UserHouseInfo>({ url: `${house}/myList`, params })

/** What the form of an application holds; with an id it changes an earlier one. */
export type HouseApplication = Pick<UserHouseInfo, 'communityId' | 'communityName' | 'houseId' | 'doorNumber' | 'identity'> & {
  id?: string
  isDefault: string
  authName: string
  authPhone: string
  smsCode: string
  isTemporaryParking?: string
}

export const applyForHouse = (data: HouseApplication) => request({ url: house, method: data.id ? 'put' : 'post', data })
export const cancelApplication = (id: string) => request({ url: `${house}/cancel`, params: { id } })

export const setDefaultHouse = (id: string) =>
  request({ url: `${house}/updateDefaultHouse`, method: 'put', data: { id, isDefault: '1' } })

/** Dissolves a binding: the user's own, or that of somebody who lives in their house. */
export const deleteHouse = (id: string) => request({ url: path`/app/userHouseInfo/${id}`, method: 'delete' })

/** Everybody who lives in a house or wants to. */
export const getHouseMembers = (houseId: string) =>
  requestList<UserHouseInfo>({ url: `${house}/memberList`, params: { houseId, isUnbind: 0, approvalStatus: '0,1' } })

export const getHouseApplication = (id: string) =>
  requestRecord<UserHouseInfo>({ url: path`/app/userHouseInfo/${id}` })

/** Sends an application back with the reviewer's decision in it. */
export const reviewHouse = (data: UserHouseInfo) => request({ url: `${house}/houseCheckSubmit`, method: 'post', data })

/** An area, and what lies in it. */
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

/** Those in which the user has a house. */
export const getUserCommunityList = () => requestList<AreaCommunityGroup>({ url: `${house}/selectUserCommunityList` })
export const listAreaCommunities = () => requestList<AreaCommunityGroup>({ url: `${house}/areaCommunityList` })

/** The service has another name for what lies in an area when it answers neighbourhoods. */
interface NeighborhoodAnswer {
  areaName: string
  areaCode: string
  communityNeighborhoodList?: AreaNeighborhood[] | null
}
export async function listAreaNeighborhoods(): Promise<AreaPlaces<AreaNeighborhood>[]> {
  const areas = await requestList<NeighborhoodAnswer>({ url: `${house}/areaCommunityNeighborhoodList` })
  return areas.map(({ communityNeighborhoodList, ...area }) => ({ ...area, communityInfoList: communityNeighborhoodList }))
}

interface ReviewQuery {
  pageNum: number
  pageSize: number
  /** 0: still to review, 1: reviewed. */
  completeFlag: number
}

/** The applications that the property reviews. */
export const getHouseList = (query: ReviewQuery) =>
  requestPage<UserHouseInfo>({ url: `${house}/houseList`, params: { ...query, isOwner: 1 } })
/** Those that an owner reviews, of people who want to live in their house. */
export const getOwnerCheckList = (query: ReviewQuery) =>
  requestPage<UserHouseInfo>({ url: `${house}/queryCheckListForOwner`, params: { ...query, isOwner: 0 } })

export interface CommunityQuery {
  communityName?: string
  addressLongitude?: number | ''
  addressLatitude?: number | ''
}

/** Communities near a position, nearest first. */
export const getCommunitiesByLatLng = (params: CommunityQuery) =>
  requestList<Community>({ url: `${house}/selectCommunityListsByLatLng`, params })

/** One level of a community's buildings; the top one lies below 0. */
export const getBuildingNodes = (params: { communityId: string, parentId: string }) =>
  requestList<BuildingNode>({ url: `${house}/queryCommunityBuildingList`, params })

export const getJoinedNeighborhoods = () =>
  requestPage<JoinedNeighborhood>({ url: '/app/userNeighborhood/list' })
