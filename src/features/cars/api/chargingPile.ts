import { path, request, requestList, requestPage, requestRecord, type PageRequest } from '@/api/request'
import { writeBack } from '@/utils/answer'

/** An owner's application for a charging pile at their parking space. Files are ids joined by commas. */
export interface ChargePileApplication {
  /** None until it has been sent. */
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
  /** The space by its whole name, and its id. */
  parkingSpaceName?: string
  parkingSpaceNo?: string
  /** Papers that show who owns the space, and the car. */
  parkingProperty?: string
  carPurchase?: string
  chargeBrand?: string
  chargeModel?: string
  /** In kW. */
  applyCapacity?: number | string
  safetyCommitmentLetter?: string
  fireSafetyResponsibilityLetter?: string
  /** A value of the dictionary "charge_pile_status": "0" waits for the property's review, "1" approved, "2" rejected. */
  status?: string
  applyTime?: string
  auditOpinion?: string | null
  /** The property's permit, as addresses joined by commas. */
  propertyPermitUrl?: string | null
}

/** A part of a community's car parks. A part that has no further parts is a parking space. */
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

/** A changed application is reviewed again. */
export const sendChargePileApplication = (data: ChargePileApplication) =>
  request(data.id ? { url, method: 'put', data: writeBack({ ...data, status: '0' }) } : { url, method: 'post', data })

export const listParkingSpaces = (params: { communityId: string }) =>
  requestList<ParkingSpace>({ url: '/app/communityParkingSpace/list', params })
