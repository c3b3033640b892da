import { getMyHouseList, type UserHouseInfo } from '@/api/house'
import { path, request, requestList, requestPage, requestRecord } from '@/api/request'
import { approvalStates } from '@/api/states'
import { givenUpHouses } from '@/services/session/houses'
import { writeBack } from '@/utils/answer'

const house = '/app/userHouseInfo'

/** A node without children is a room, and its id is the `houseId`. */
export interface BuildingNode {
  id: string
  name: string
  hasChildren: boolean
}

/** With an `id`, the user changes an earlier application. */
export type HouseApplication = Pick<UserHouseInfo, 'communityId' | 'communityName' | 'houseId' | 'doorNumber' | 'identity'> & {
  id?: string
  isDefault: string
  authName: string
  authPhone: string
  smsCode: string
  isTemporaryParking?: string
}

export const applyForHouse = (data: HouseApplication) => request({ url: house, method: data.id ? 'put' : 'post', data })
export function cancelApplication(id: string) {
  givenUpHouses.add(id)
  return request({ url: `${house}/cancel`, params: { id } })
}

export const setDefaultHouse = (id: string) =>
  request({ url: `${house}/updateDefaultHouse`, method: 'put', data: { id, isDefault: '1' } })

export const listBoundHouses = () => getMyHouseList({ approvalStatus: approvalStates.approved, isUnbind: 0 })

/** `id` is the id of the person's record, not of the house. */
export function deleteHouse(id: string) {
  givenUpHouses.add(id)
  return request({ url: path`/app/userHouseInfo/${id}`, method: 'delete' })
}

/** The list also contains people who have applied for the house. */
export const getHouseMembers = (houseId: string) => requestList<UserHouseInfo>({
  url: `${house}/memberList`, params: { houseId, isUnbind: 0, approvalStatus: [approvalStates.pending, approvalStates.approved].join() },
})

export const getHouseApplication = (id: string) =>
  requestRecord<UserHouseInfo>({ url: path`/app/userHouseInfo/${id}` })

export const reviewHouse = (data: UserHouseInfo) => request({ url: `${house}/houseCheckSubmit`, method: 'post', data: writeBack(data) })

interface ReviewQuery {
  pageNum: number
  pageSize: number
  /** 0 for open applications, 1 for reviewed ones. */
  completeFlag: number
}

/** Lists the applications that the property office reviews. */
export const getHouseList = (query: ReviewQuery) =>
  requestPage<UserHouseInfo>({ url: `${house}/houseList`, params: { ...query, isOwner: 1 } })
/** Lists the applications of people who want to live in the user's house. */
export const getOwnerCheckList = (query: ReviewQuery) =>
  requestPage<UserHouseInfo>({ url: `${house}/queryCheckListForOwner`, params: { ...query, isOwner: 0 } })

/** Without `parentId`, it lists the buildings of the community. */
export const getBuildingNodes = ({ communityId, parentId = '0' }: { communityId: string, parentId?: string }) =>
  requestList<BuildingNode>({ url: `${house}/queryCommunityBuildingList`, params: { communityId, parentId } })
