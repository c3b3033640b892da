import { path, request, requestList, requestPage, requestRecord, type PageRequest } from '@/api/request'
import { approvalStates } from '@/api/states'
import { writeBack } from '@/utils/answer'

/** Each field for files contains file ids, separated by commas. */
export interface ChargePileApplication {
  id?: string
  houseId: string
  communityId: string
  communityName: string
  doorNumber: string
  userId?: string
  nickName?: string
  phonenumber?: string
  /** A value of the dictionary "id_card_type". */
  idType?: string
  idFront?: string
  idBack?: string
  idCardNo?: string
  /** `parkingSpaceNo` is the id of the parking space. */
  parkingSpaceName?: string
  parkingSpaceNo?: string
  /** Files that prove who owns the parking space. */
  parkingProperty?: string
  carPurchase?: string
  chargeBrand?: string
  chargeModel?: string
  /** The power in kW. */
  applyCapacity?: number | string
  safetyCommitmentLetter?: string
  fireSafetyResponsibilityLetter?: string
  /** One of `approvalStates`, with labels from the dictionary "charge_pile_status". */
  status?: string
  applyTime?: string
  auditOpinion?: string | null
  /** The addresses of the property office's permit files, separated by commas. */
  propertyPermitUrl?: string | null
}

/** A car park, a floor in a car park, or a parking space. */
export interface ParkingSpace {
  id: string
  parentId: string
  name: string
}

const url = '/app/communityChargePileApply'

export const listChargePileApplications = (params: PageRequest) =>
  requestPage<ChargePileApplication>({ url: `${url}/myList`, params })
export const getChargePileApplication = (id: string) =>
  requestRecord<ChargePileApplication>({ url: path`/app/communityChargePileApply/${id}` })

export const sendChargePileApplication = (data: ChargePileApplication) =>
  request(data.id ? { url, method: 'put', data: writeBack({ ...data, status: approvalStates.pending }) } : { url, method: 'post', data })

export const listParkingSpaces = (params: { communityId: string }) =>
  requestList<ParkingSpace>({ url: '/app/communityParkingSpace/list', params })
