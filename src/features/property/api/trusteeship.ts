/*
 * Lists, creates and cancels contracts for the care of empty homes, all under one address, where
 * `post` applies and `put` asks for the end. A contract is the application plus an id, a state and
 * optional details such as files and remarks.
 */
import { request, requestPage, type PageRequest } from '@/api/request'

export const trusteeshipTypes = { careOnly: '0', forRent: '1' }
export const trusteeshipStates = { requested: '0', running: '1', endRequested: '2', ended: '3', endRefused: '4' }

/** An owner asks the property office to look after their empty home for some time. */
export interface TrusteeshipApplication {
  houseId: string
  communityId: string
  communityName: string
  doorNumber: string
  /** One of `trusteeshipTypes`. */
  trusteeshipType: string
  startDate: string
  endDate: string
}

export interface TrusteeshipContract extends TrusteeshipApplication {
  id: string
  /** One of `trusteeshipStates`. */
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

/**
 * This only asks for the end, with the state `endRequested`. `Number` turns "2" into 2, so the
 * body carries a number, though the contracts that are read have the state as text.
 */
export const cancelTrusteeship = (id: string, cancelReason: string) =>
  request({ url, method: 'put', data: { id, status: Number(trusteeshipStates.endRequested), cancelReason } })
