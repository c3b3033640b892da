import { path, request, requestList, requestPage, requestRecord, type PageRequest } from '@/api/request'
import { decrypt } from '@/utils/crypto/encrypt'
import { mobilePattern } from '@/utils/phoneNumber'
import { writeBack } from '@/utils/answer'

export const showTypes = { repair: '1', complaint: '2' }
/** Only the server changes the state. */
export const feedbackStates = { new: '0', inProgress: '1', finished: '2', withdrawn: '3' }
export const repairMethods = { visit: '2' }

export interface PropertyFeedback {
  id?: string
  /** One of `showTypes`. */
  showType: string
  communityId: string
  communityName: string
  address?: string
  /** A value of the dictionary "repair_type", or "feedback_type" for a complaint. */
  repairType: string
  repairTypeName?: string
  description?: string
  /** The ids of the pictures' files, joined by commas. */
  mediaFile?: string
  /** The addresses of the pictures, joined by commas. */
  mediaFileUrl?: string
  /** The id of the voice message's file. */
  voiceFile?: string
  /** Such as "2025-3-7 09:00 - 09:30". */
  appointmentTime?: string
  phone?: string
  createTime?: string
  /** One of `feedbackStates`. */
  repairProgress?: string
  /** One of `feedbackStates`, too. */
  approvalStatus?: string
  /** One of `repairMethods`, or another value of the dictionary "repair_method". */
  repairMethod?: string
  /** "1" if the property office has chosen a worker, otherwise "0". */
  isAssign?: string
  assignUserId?: string
  assignUserName?: string
  /** "1" if the work is finished, otherwise "0". */
  isComplete?: string
  /** The property office's answer. */
  repairFeedback?: string
  /** The ids of the pictures in the property office's answer, joined by commas. */
  repairFeedbackFile?: string
  /** 0 or empty if there is no rating. */
  evaluateStar?: number
}

export interface PropertyWorker {
  userId: string
  name: string
}

const url = '/app/userCommunityFeedback'

type FeedbackQuery = PageRequest & { showType: string, repairProgress?: string }
export const listMyFeedback = (params: FeedbackQuery) => requestPage<PropertyFeedback>({ url: `${url}/myList`, params })
export const listFeedbackToHandle = (params: FeedbackQuery) => requestPage<PropertyFeedback>({ url: `${url}/checkList`, params })

export async function getFeedback(id: string) {
  const record = await requestRecord<PropertyFeedback>({ url: path`/app/userCommunityFeedback/${id}` })
  return record.phone ? { ...record, phone: await decrypt(record.phone) } : record
}

export const createFeedback = (data: PropertyFeedback) => request({ url, method: 'post', data })

export const updateFeedback = ({ phone, ...record }: PropertyFeedback) =>
  request({ url, method: 'put', data: writeBack(mobilePattern.test(phone ?? '') ? { ...record, phone } : record) })

export const cancelFeedback = (id: string) => request({ url: `${url}/cancel`, params: { id } })
/** The server needs the whole record, not only the stars. */
export const rateFeedback = (data: PropertyFeedback) => request({ url: `${url}/evaluate`, method: 'post', data: writeBack(data) })
export const listPropertyWorkers = (communityId: string) =>
  requestList<PropertyWorker>({ url: `${url}/communityWorkerList`, params: { communityId } })
