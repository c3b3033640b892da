import { path, request, requestPage, requestRecord } from '@/api/request'

export interface InvitationForm {
  visitorName: string
  visitorCount: number
  visitorReason: string
  /** "YYYY-MM-DD" */
  visitorDate: string
  licensePlate: string
}

export interface VisitInvitation extends InvitationForm {
  id: string
  communityName: string
  /** Building, unit and room. */
  doorNumber: string
}

const url = '/app/visitorInvitation'

/** `userHouseId` is the `id` of a record in the list of the user's houses, not its `houseId`. */
export const inviteVisitor = (data: InvitationForm & { userHouseId?: string }) =>
  request({ url: `${url}/addVisitorInvitation`, method: 'post', data })
export const listMyInvitations = (params: { pageNum: number, pageSize: number }) =>
  requestPage<VisitInvitation>({ url: `${url}/queryVisitorInvitationList`, params })
export const getInvitation = (id: string) => requestRecord<VisitInvitation>({ url: path`/app/visitorInvitation/${id}` })
