import { path, request, requestList, requestPage, requestRecord, type PageRequest } from '@/api/request'
import { writeBack } from '@/utils/answer'

/** An owner's application for a charging pile at their parking space. Each field for files contains file ids, separated by commas. */
export interface ChargePileApplication {
  /** Undefined until the application has been sent. */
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
  /** The full name of the parking space, such as "B区地下二层203". `parkingSpaceNo` is its id. */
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
  /** A value of the dictionary "charge_pile_status": "0" not reviewed yet, "1" approved, "2" rejected. */
  status?: string
  applyTime?: string
  auditOpinion?: string | null
  /** The addresses of the property office's permit files, separated by commas. */
  propertyPermitUrl?: string | null
}

/** A car park, a floor in a car park, or a parking space. `parentId` is the id of the part around it. */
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

/** Sends an application. A corrected application gets the status "0" (waiting for review). */
export const sendChargePileApplication = (data: ChargePileApplication) =>
  request(data.id ? { url, method: 'put', data: writeBack({ ...data, status: '0' }) } : { url, method: 'post', data })

export const listParkingSpaces = (params: { communityId: string }) =>
  requestList<ParkingSpace>({ url: '/app/communityParkingSpace/list', params })
