import { path, request, requestPage, requestRecord } from '@/api/request'

export interface InvitationForm {
  visitorName: string
  visitorCount: number
  visitorReason: string
  /** The day, as "YYYY-MM-DD". */
  visitorDate: string
  /** The empty text when the visitor comes without a car. */
  licensePlate: string
}

/** Lets somebody in for a day without a review. */
export interface VisitInvitation extends InvitationForm {
  id: string
  communityName: string
  /** Building, unit and room of the inviting house. */
  doorNumber: string
}

const url = '/app/visitorInvitation'

/** `userHouseId` names the binding of the user to the house that invites. */
export const inviteVisitor = (data: InvitationForm & { userHouseId?: string }) =>
  request({ url: `${url}/addVisitorInvitation`, method: 'post', data })
export const listMyInvitations = (params: { pageNum: number, pageSize: number }) =>
  requestPage<VisitInvitation>({ url: `${url}/queryVisitorInvitationList`, params })
export const getInvitation = (id: string) => requestRecord<VisitInvitation>({ url: path`/app/visitorInvitation/${id}` })
