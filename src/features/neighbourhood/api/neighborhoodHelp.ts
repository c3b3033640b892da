/*
 * Wraps the server calls for requests for help between neighbours. A request is published, then
 * accepted, completed or cancelled, and `helpStatus` tells which of the `helpStates` it is in. The
 * functions that move it along send its id and, for a cancellation, a reason, but never the new
 * state, so that is left to the server. Likes, collections and comments hang on the same request
 * id.
 */
import { path, request, requestAccepted, requestPage, requestRecord, type PageRequest } from '@/api/request'

/**
 * The values are texts, and revoked is '-1', so compare for equality: their order doesn't follow
 * the stages of a request.
 */
export const helpStates = { waiting: '0', accepted: '1', done: '2', revoked: '-1' }

export interface HelpRequest {
  id: string
  /** The neighbour who asks for help. */
  userId: string
  avatar: string
  nickName: string
  createTime: string
  content: string
  /** The pictures' addresses, joined by commas. */
  mediaFileUrl?: string
  /** The points that the helper gets as thanks. */
  rewardIntegral?: number | string
  neighborhoodId: string
  /** One of `helpStates`. */
  helpStatus: string
  /** One of `approvalStates`, or another value of the dictionary "approval_status". */
  approvalStatus: string
  isLiked?: boolean
  likeCount?: number
  isCollected?: boolean
  collectCount?: number
  commentCount?: number
  helpUserId?: string
  acceptTime?: string
  completeTime?: string
  /** The phone number and the private information are only for the author and the helper. */
  phone?: string
  secretInfo?: string
  /** The helper's name, room and phone number are only for the request's author. */
  helperNickName?: string
  helperRoomNumber?: string
  helperPhone?: string
}

export interface HelpComment {
  id: string
  avatar: string
  nickName: string
  createTime: string
  content: string
}

/**
 * `id` is the comment's and `helpId` the request's; use `helpId` to open the request that the
 * comment belongs to.
 */
export interface OwnHelpComment extends HelpComment {
  helpId: string
  approvalStatus: string
  helpAvatar: string
  helpNickName: string
  helpContent: string
}

/**
 * `phone` and `secretInfo` are required here but optional in `HelpRequest`, so code that reads a
 * request back can't count on them.
 */
export interface NewHelpRequest {
  content: string
  /** The ids of the pictures' files, joined by commas. */
  mediaFile: string
  rewardIntegral?: string
  phone: string
  secretInfo: string
  neighborhoodId: string
}

/**
 * Calls with an id in the address repeat this prefix inside `path`, so changing it here alone
 * would split the calls between two addresses.
 */
const base = '/app/neighborhoodHelp'

/**
 * `orderByLike` is either true or left out; the type has no false for the usual order.
 */
export const listNeighborhoodHelp = (params: PageRequest & {
  neighborhoodId: string
  content?: string
  orderByLike?: true
}) => requestPage<HelpRequest>({ url: `${base}/list`, params })
/**
 * The state is required, so each call asks for the user's own requests in one state. The type
 * accepts any text, but the value is meant to come from `helpStates`.
 */
export const listMyPublishedHelp = (params: PageRequest & { helpStatus: string }) =>
  requestPage<HelpRequest>({ url: `${base}/myList`, params })
export const listMyAcceptedHelp = (params: PageRequest) => requestPage<HelpRequest>({ url: `${base}/myHelpList`, params })
export const listMyCollectedHelp = (params: PageRequest) => requestPage<HelpRequest>({ url: `${base}/myCollectList`, params })
export const listMyHelpComments = (params: PageRequest) => requestPage<OwnHelpComment>({ url: `${base}/myCommentList`, params })
export const listHelpComments = (params: PageRequest & { helpId: string }) =>
  requestPage<HelpComment>({ url: `${base}/comment/list`, params })
export const getNeighborhoodHelp = (id: string) => requestRecord<HelpRequest>({ url: path`/app/neighborhoodHelp/${id}` })

export const addNeighborhoodHelp = (data: NewHelpRequest) => requestAccepted({ url: base, method: 'post', data })

export const likeNeighborhoodHelp = (helpId: string) => request({ url: `${base}/like`, method: 'post', data: { helpId } })
export const unlikeNeighborhoodHelp = (id: string) => request({ url: path`/app/neighborhoodHelp/like/${id}`, method: 'delete' })
export const collectNeighborhoodHelp = (helpId: string) => request({ url: `${base}/collect`, method: 'post', data: { helpId } })
export const uncollectNeighborhoodHelp = (id: string) => request({ url: path`/app/neighborhoodHelp/collect/${id}`, method: 'delete' })

export const acceptNeighborhoodHelp = (id: string) => request({ url: path`/app/neighborhoodHelp/accept/${id}`, method: 'post' })
/**
 * Only the request's id is sent, not the helper whom the author has seen. A page that must not
 * reward the wrong neighbour has to compare `helpUserId` before this call.
 */
export const completeNeighborhoodHelp = (id: string) => request({ url: path`/app/neighborhoodHelp/complete/${id}`, method: 'post' })
/**
 * The author and the helper cancel through different addresses, so the caller has to know which of
 * the two the user is. Both send a reason, unlike accepting and completing.
 */
export const cancelHelpByPublisher = (id: string, cancelReason: string) =>
  request({ url: path`/app/neighborhoodHelp/cancelByPublisher/${id}`, method: 'post', data: { cancelReason } })
export const cancelHelpByHelper = (id: string, cancelReason: string) =>
  request({ url: path`/app/neighborhoodHelp/cancelByHelper/${id}`, method: 'post', data: { cancelReason } })
/**
 * This is a post, unlike the removal of likes and collections, which use the delete method.
 */
export const deleteHelpByUser = (id: string) => request({ url: path`/app/neighborhoodHelp/deleteByUser/${id}`, method: 'post' })
