import { request, requestPage, type PageRequest } from '@/api/request'

/** What an owner asks for: that the property looks after their empty home for a while. */
export interface TrusteeshipApplication {
  houseId: string
  communityId: string
  communityName: string
  doorNumber: string
  /** A value of the dictionary "house_trusteeship_type"; with 1 the home may be let. */
  trusteeshipType: string
  /** The first and the last day. */
  startDate: string
  endDate: string
}

export interface TrusteeshipContract extends TrusteeshipApplication {
  id: string
  /** A value of the dictionary "house_trusteeship_status". */
  status: string
  /** The signed contract, as the addresses of its pages joined by commas; none until the property has uploaded it. */
  contractFileUrl?: string | null
  rentalInfo?: { rentContractFileUrl?: string | null } | null
  /** Why the owner wants to end it, and what the property says to that. */
  cancelReason?: string | null
  cancelApprovalRemark?: string | null
}

const url = '/app/trusteeshipContract'

export const listTrusteeships = (params: PageRequest) =>
  requestPage<TrusteeshipContract>({ url: `${url}/list`, params })
export const applyForTrusteeship = (data: TrusteeshipApplication) => request({ url, method: 'post', data })

/** Asks the property to end it. */
export const cancelTrusteeship = (id: string, cancelReason: string) =>
  request({ url, method: 'put', data: { id, status: 2, cancelReason } })
