import { path, request, requestList, requestPage } from './request'

/** A house bound to the user. */
export interface UserHouseInfo {
  /** The binding, not the house. */
  id: string | number
  houseId: string | number
  communityId: string | number
  communityName: string
  /** The community's. */
  areaCode?: string
  /** The community's, for emergencies. */
  emergencyPhone?: string
  /** Building, unit and room. */
  doorNumber: string
  /** "1" owner, "2" tenant, "3" friend. */
  identity: string
  /** "0" pending, "1" approved, "2" rejected. */
  approvalStatus: string
  isDefault: boolean | string
}

export interface Community {
  id: string | number
  communityId: string | number
  communityName: string
  areaCode: string
  longitude: number
  latitude: number
  emergencyPhone: string
  /** Whether visitors may park for a while. */
  isTemporaryParking?: string | number
  /** Metres from the position that was asked about. */
  distance?: number
}

/** A neighbourhood that the user joined. */
export interface JoinedNeighborhood {
  id: string | number
  neighborhoodId: string | number
  communityName: string
  areaCode: string
}

/** A building, a unit or a room of a community. What has nothing below it is a room, and its id the room's `houseId`. */
export interface BuildingNode {
  id: string | number
  name: string
  hasChildren: boolean
}

const house = '/app/userHouseInfo'

/** The user's houses; approvalStatus "1,0" asks for approved and pending ones. */
export const getMyHouseList = (params: { approvalStatus: string }) =>
  requestList<UserHouseInfo>({ url: `${house}/myList`, params })

export const deleteHouse = (id: string | number) => request({ url: path`/app/userHouseInfo/${id}`, method: 'delete' })

export const getUserCommunityList = (params?: object) =>
  requestList<Community>({ url: `${house}/selectUserCommunityList`, params })

export const getHouseList = (params?: object) => requestList<UserHouseInfo>({ url: `${house}/houseList`, params })
export const getOwnerCheckList = (params?: object) => requestList<UserHouseInfo>({ url: `${house}/queryCheckListForOwner`, params })

export interface CommunityQuery {
  communityName?: string
  addressLongitude?: number | ''
  addressLatitude?: number | ''
}

/** Communities near a position, nearest first. */
export const getCommunitiesByLatLng = (params: CommunityQuery) =>
  requestList<Community>({ url: `${house}/selectCommunityListsByLatLng`, params })

/** One level of a community's buildings; the top one lies below 0. */
export const getBuildingNodes = (params: { communityId: string | number, parentId: string | number }) =>
  requestList<BuildingNode>({ url: `${house}/queryCommunityBuildingList`, params })

export const getJoinedNeighborhoods = () =>
  requestPage<JoinedNeighborhood>({ url: '/app/userNeighborhood/list' })
