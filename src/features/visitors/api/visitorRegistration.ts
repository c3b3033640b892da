import { path, request, requestPage, requestRecord } from '@/api/request'
import { writeBack } from '@/utils/answer'

/** What the form of a visit holds. */
export interface VisitForm {
  communityId: string
  communityName: string
  /** The community's: "Y" when visitors may park there. */
  isTemporaryParking: string
  houseId: string
  /** Building, unit and room of the house. */
  visitHouse: string
  visitorName: string
  /** The day, as "YYYY-MM-DD". */
  visitTime: string
  visitLicensePlate: string
  visitReason: string
}

/** A visit that the property lets in or not. */
export interface VisitorRegistration extends VisitForm {
  id: string
  /** "0" pending, "1" approved, "2" rejected. */
  approvalStatus: string
  /** Why it was rejected. */
  approvalReason?: string
  approverName?: string
  approvalTime?: string
  /** The address of a picture. */
  icon?: string
}

interface Paging {
  pageNum: number
  pageSize: number
}

const url = '/app/userCommunityVisitorRecord'

export const registerVisitor = (data: VisitForm) => request({ url, method: 'post', data })
export const listMyVisits = (params: Paging) => requestPage<VisitorRegistration>({ url: `${url}/list`, params })
export const getVisit = (id: string) => requestRecord<VisitorRegistration>({ url: path`/app/userCommunityVisitorRecord/${id}` })

/** Those that the user decides; approvalStatus 0 asks for the pending ones, 1 for the decided. */
export const listVisitsToReview = (params: Paging & { approvalStatus?: 0 | 1 }) =>
  requestPage<VisitorRegistration>({ url: `${url}/visitorRecordByUserId`, params })
/** Sends a visit back with the decision in it. */
export const reviewVisit = (data: VisitorRegistration) => request({ url, method: 'put', data: writeBack(data) })
