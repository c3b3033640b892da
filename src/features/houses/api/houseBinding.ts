import { getMyHouseList, type UserHouseInfo } from '@/api/house'
import { path, request, requestList, requestPage, requestRecord } from '@/api/request'
import { writeBack } from '@/utils/answer'

const house = '/app/userHouseInfo'

/** A building, a unit or a room of a community. What has nothing below it is a room, and its id the room's `houseId`. */
export interface BuildingNode {
  id: string
  name: string
  hasChildren: boolean
}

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

/** The houses where the user lives now. */
export const listBoundHouses = () => getMyHouseList({ approvalStatus: '1', isUnbind: 0 })

/** Dissolves a binding: the user's own, or that of somebody who lives in their house. */
export const deleteHouse = (id: string) => request({ url: path`/app/userHouseInfo/${id}`, method: 'delete' })

/** Everybody who lives in a house or wants to. */
export const getHouseMembers = (houseId: string) =>
  requestList<UserHouseInfo>({ url: `${house}/memberList`, params: { houseId, isUnbind: 0, approvalStatus: '0,1' } })

export const getHouseApplication = (id: string) =>
  requestRecord<UserHouseInfo>({ url: path`/app/userHouseInfo/${id}` })

/** Sends an application back with the reviewer's decision in it. */
export const reviewHouse = (data: UserHouseInfo) => request({ url: `${house}/houseCheckSubmit`, method: 'post', data: writeBack(data) })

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

/** One level of a community's buildings; the top one lies below 0. */
export const getBuildingNodes = (params: { communityId: string, parentId: string }) =>
  requestList<BuildingNode>({ url: `${house}/queryCommunityBuildingList`, params })
