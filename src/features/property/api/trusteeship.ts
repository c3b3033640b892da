import { request, requestPage, type PageRequest } from '@/api/request'

/** An owner asks the property office to look after their empty home for some time. */
export interface TrusteeshipApplication {
  houseId: string
  communityId: string
  communityName: string
  doorNumber: string
  /** A value of the dictionary "house_trusteeship_type". With "1" the home may be rented out. */
  trusteeshipType: string
  startDate: string
  endDate: string
}

export interface TrusteeshipContract extends TrusteeshipApplication {
  id: string
  /** A value of the dictionary "house_trusteeship_status": "0" requested, "1" running, "2" end requested, "3" ended, "4" end refused. */
  status: string
  contractFileUrl?: string | null
  rentalInfo?: { rentContractFileUrl?: string | null } | null
  cancelReason?: string | null
  cancelApprovalRemark?: string | null
}

const url = '/app/trusteeshipContract'

export const listTrusteeships = (params: PageRequest) =>
  requestPage<TrusteeshipContract>({ url: `${url}/list`, params })
export const applyForTrusteeship = (data: TrusteeshipApplication) => request({ url, method: 'post', data })

export const cancelTrusteeship = (id: string, cancelReason: string) =>
  request({ url, method: 'put', data: { id, status: 2, cancelReason } })
