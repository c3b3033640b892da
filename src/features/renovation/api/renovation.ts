/** Residents register a renovation ("filing") before the work begins. */
import { path, request, requestId, requestPage, requestRecord, type PageRequest } from '@/api/request'
import { writeBack } from '@/utils/answer'

/** Pictures are the ids of files, joined by commas. */
export interface Contractor {
  businessLicenseImg: string
  contractorName: string
  unifiedCreditCode: string
  qualificationCertificate: string
  powerOfAttorney: string
  responsiblePersonIdType: string
  responsiblePersonIdFrontImg: string
  responsiblePersonIdBackImg: string
  responsiblePersonName: string
  responsiblePersonIdNumber: string
  responsiblePersonPhone: string
  licensePlate: string
  /** Days, as "YYYY-MM-DD". */
  constructionStartDate: string | null
  constructionEndDate: string | null
  serviceItems: string
  decorationContent: string
  additionalMaterials: string
  additionalProofImgs: string
}

/** Many values come from the dictionaries "decoration_…" and "id_card_type". */
export interface RenovationEntries {
  /** "1": the owner does the work. "0": a company does it. */
  registrationType: string
  /** "1": an agent files the renovation for the owner. */
  applyType: string
  /** "0": a person owns the home. "1": a company owns it. */
  propertyType: string
  ownerIdType: string
  ownerIdFrontImg: string
  ownerIdBackImg: string
  ownerName: string
  ownerIdNumber: string
  ownerPhone: string
  propertyProofImg: string
  businessLicenseImg: string
  companyName: string
  unifiedCreditCode: string
  companyPhone: string
  agentIdType: string
  agentIdFrontImg: string
  agentIdBackImg: string
  agentName: string
  agentIdNumber: string
  agentPhone: string
  agentAuthorizationImg: string
  decorationBudget: string | number | null
  decorationContractImg: string
  contractor: Contractor
}

interface RenovationHome {
  houseId: string
  communityId: string
  communityName: string
  doorNumber: string
}

export interface RenovationInspection {
  /** A value of the dictionary "decoration_inspection_result". "1": the inspector has objections. */
  inspectionResult: string
  inspectionRemark?: string
  /** In yuan. */
  totalRefundAmount?: number
  depositDeductReason?: string
  inspectionProofImgs?: string
}

/** A value of the dictionary "decoration_status". `states.ts` says what the resident can do in each status. */
type RenovationStatus = '0' | '1' | '2' | '3' | '4' | '5' | '6' | '7' | '8' | '12'

export interface RenovationFiling extends RenovationEntries, RenovationHome {
  id: string
  /** Usually a `RenovationStatus`, but the server may have added new ones. */
  status: string
  registrationTime?: string
  auditTime?: string
  auditRemark?: string
  inspectionRemark?: string
  depositAmount?: number
  inspection?: RenovationInspection | null
}

/** A new filing has no id and no status. */
export type RenovationDraft = RenovationEntries & RenovationHome & Partial<RenovationFiling>

const url = '/app/decorationRegistration'

export const listRenovations = (params: PageRequest) => requestPage<RenovationFiling>({ url: `${url}/list`, params })
export const getRenovationFiling = (id: string) =>
  requestRecord<RenovationFiling>({ url: path`/app/decorationRegistration/${id}` })

export const saveRenovationDraft = (data: RenovationDraft) =>
  requestId({ url: `${url}/saveDraft`, method: 'post', data: writeBack(data) })
export const submitRenovationFiling = (data: RenovationDraft) =>
  request({ url, method: data.id ? 'put' : 'post', data: writeBack(data) })
export const updateRenovationStatus = (id: string, status: RenovationStatus) =>
  request({ url: `${url}/updateToPendingInspection`, method: 'post', data: { id, status } })
export const deleteRenovation = (id: string) => request({ url: path`/app/decorationRegistration/${id}`, method: 'delete' })
