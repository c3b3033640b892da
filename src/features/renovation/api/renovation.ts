/** Residents register a renovation ("filing") before the work begins. */
import { path, request, requestId, requestPage, requestRecord, type PageRequest } from '@/api/request'
import { writeBack } from '@/utils/answer'

/** `states.ts` says what the resident can do in each state. */
export const renovationStates = {
  submitted: '0', working: '1', rejected: '2', depositDue: '3', depositPaid: '4', reworking: '5', awaitingInspection: '6', completed: '7',
  failedInspection: '8', draft: '12',
}
/** Who does the work. */
export const registrationTypes = { company: '0', owner: '1' }
/** Who files the renovation. Any other value means the owner. */
export const applyTypes = { agent: '1' }
/** Who owns the home. */
export const propertyTypes = { person: '0', company: '1' }
export const inspectionResults = { objections: '1' }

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
  /** One of `registrationTypes`. */
  registrationType: string
  /** One of `applyTypes`. */
  applyType: string
  /** One of `propertyTypes`. */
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
  /** One of `inspectionResults`, or another value of the dictionary "decoration_inspection_result". */
  inspectionResult: string
  inspectionRemark?: string
  /** In yuan. */
  totalRefundAmount?: number
  depositDeductReason?: string
  inspectionProofImgs?: string
}

export interface RenovationFiling extends RenovationEntries, RenovationHome {
  id: string
  /** Usually one of `renovationStates`, but the server may have added new ones. */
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
export const updateRenovationStatus = (id: string, status: string) =>
  request({ url: `${url}/updateToPendingInspection`, method: 'post', data: { id, status } })
export const deleteRenovation = (id: string) => request({ url: path`/app/decorationRegistration/${id}`, method: 'delete' })
