import { path, request, requestList, requestPage, requestRecord, type PageRequest } from '@/api/request'
import { decrypt } from '@/utils/crypto/encrypt'
import { mobilePattern } from '@/utils/phoneNumber'
import { writeBack } from '@/utils/answer'

/** A repair or a complaint that a resident has brought to the property, with what the property did about it. */
export interface PropertyFeedback {
  id?: string
  /** "1" a repair, "2" a complaint. */
  showType: string
  communityId: string
  communityName: string
  /** The house that needs the repair. */
  address?: string
  /** A value of the dictionary "repair_type", for complaints of "feedback_type". */
  repairType: string
  repairTypeName?: string
  description?: string
  /** Pictures: the ids of their files joined by commas, and their addresses. */
  mediaFile?: string
  mediaFileUrl?: string
  /** A voice message's file. */
  voiceFile?: string
  /** A day and half an hour of it: "2025-3-7 09:00 - 09:30". */
  appointmentTime?: string
  /** Whom to call about a complaint. */
  phone?: string
  createTime?: string
  /** "0" new, "1" being handled, "2" finished, "3" withdrawn. Only the service moves it. */
  repairProgress?: string
  approvalStatus?: string
  /** A value of the dictionary "repair_method". */
  repairMethod?: string
  /** "1" or "0", as `isComplete`. */
  isAssign?: string
  assignUserId?: string
  assignUserName?: string
  isComplete?: string
  /** The property's answer, and its pictures. */
  repairFeedback?: string
  repairFeedbackFile?: string
  /** The resident's stars for a finished complaint; 0 or none before. */
  evaluateStar?: number
}

export interface PropertyWorker {
  userId: string
  name: string
}

const url = '/app/userCommunityFeedback'

type FeedbackQuery = PageRequest & { showType: string, repairProgress?: string }
/** The resident's own ones. */
export const listMyFeedback = (params: FeedbackQuery) => requestPage<PropertyFeedback>({ url: `${url}/myList`, params })
/** Those that the property has to handle. */
export const listFeedbackToHandle = (params: FeedbackQuery) => requestPage<PropertyFeedback>({ url: `${url}/checkList`, params })

export async function getFeedback(id: string) {
  const record = await requestRecord<PropertyFeedback>({ url: path`/app/userCommunityFeedback/${id}` })
  return record.phone ? { ...record, phone: await decrypt(record.phone) } : record
}

export const createFeedback = (data: PropertyFeedback) => request({ url, method: 'post', data })

/** Sends the whole record back. A phone number that couldn't be decrypted stays what the service has. */
export const updateFeedback = ({ phone, ...record }: PropertyFeedback) =>
  request({ url, method: 'put', data: writeBack(mobilePattern.test(phone ?? '') ? { ...record, phone } : record) })

export const cancelFeedback = (id: string) => request({ url: `${url}/cancel`, params: { id } })
/** Takes the whole record too. */
export const rateFeedback = (data: PropertyFeedback) => request({ url: `${url}/evaluate`, method: 'post', data: writeBack(data) })
export const listPropertyWorkers = (communityId: string) =>
  requestList<PropertyWorker>({ url: `${url}/communityWorkerList`, params: { communityId } })
