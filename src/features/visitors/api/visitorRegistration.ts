import { path, request, requestPage, requestRecord } from '@/api/request'
import { writeBack } from '@/utils/answer'

export interface VisitForm {
  communityId: string
  communityName: string
  /** "Y" if visitors may park in this community. */
  isTemporaryParking: string
  houseId: string
  /** Building, unit and room. */
  visitHouse: string
  visitorName: string
  /** "YYYY-MM-DD" */
  visitTime: string
  visitLicensePlate: string
  visitReason: string
}

/** A visit that the property office approves or rejects. */
export interface VisitorRegistration extends VisitForm {
  id: string
  /** One of `approvalStates`. */
  approvalStatus: string
  approvalReason?: string
  approverName?: string
  approvalTime?: string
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

/** Approved and rejected visits are both in the list `reviewed`. */
export const reviewLists = { pending: 0, reviewed: 1 }

/** `approvalStatus` is one of `reviewLists`. */
export const listVisitsToReview = (params: Paging & { approvalStatus?: number }) =>
  requestPage<VisitorRegistration>({ url: `${url}/visitorRecordByUserId`, params })
/** `data` is the whole visit with the decision. */
export const reviewVisit = (data: VisitorRegistration) => request({ url, method: 'put', data: writeBack(data) })
