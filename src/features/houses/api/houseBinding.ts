import { getMyHouseList, type UserHouseInfo } from '@/api/house'
import { path, request, requestList, requestPage, requestRecord } from '@/api/request'
import { writeBack } from '@/utils/answer'

const house = '/app/userHouseInfo'

/** A building, a unit or a room of a community. A node without children is a room, and its id is the `houseId`. */
export interface BuildingNode {
  id: string
  name: string
  hasChildren: boolean
}

/** The application to be bound to a house. With an id it changes an earlier one. */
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

/** Unbinds the user, or somebody who lives in their house. The id is that of the binding, not of the house. */
export const deleteHouse = (id: string) => request({ url: path`/app/userHouseInfo/${id}`, method: 'delete' })

/** Lists everybody who lives in a house or has applied to. */
export const getHouseMembers = (houseId: string) =>
  requestList<UserHouseInfo>({ url: `${house}/memberList`, params: { houseId, isUnbind: 0, approvalStatus: '0,1' } })

export const getHouseApplication = (id: string) =>
  requestRecord<UserHouseInfo>({ url: path`/app/userHouseInfo/${id}` })

/** Sends an application back with the reviewer's decision in it. */
export const reviewHouse = (data: UserHouseInfo) => request({ url: `${house}/houseCheckSubmit`, method: 'post', data: writeBack(data) })

interface ReviewQuery {
  pageNum: number
  pageSize: number
  /** With 0 the list holds open applications, with 1 reviewed ones. */
  completeFlag: number
}

/** Lists the applications that the property reviews. */
export const getHouseList = (query: ReviewQuery) =>
  requestPage<UserHouseInfo>({ url: `${house}/houseList`, params: { ...query, isOwner: 1 } })
/** Lists the applications that an owner reviews: people who want to live in their house. */
export const getOwnerCheckList = (query: ReviewQuery) =>
  requestPage<UserHouseInfo>({ url: `${house}/queryCheckListForOwner`, params: { ...query, isOwner: 0 } })

/** Lists what lies below a building or a unit. For the buildings themselves, `parentId` is 0. */
export const getBuildingNodes = (params: { communityId: string, parentId: string }) =>
  requestList<BuildingNode>({ url: `${house}/queryCommunityBuildingList`, params })
