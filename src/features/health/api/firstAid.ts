import { path, request, requestList, requestPage, requestRecord, type PageRequest } from '@/api/request'
import type { Position } from '@/platform/position'

export interface FirstAidTraining {
  id: string
  trainingName: string
  trainingTime?: string
  /** The duration in hours. */
  trainingDuration?: number | string
  trainingLocation?: string
  remainingCount?: number | string
  personLimit?: number | string
  communityName?: string
  coverImageUrl?: string
  trainingIntro?: string
  trainingContent?: string
  trainingNotice?: string
  /** The status for this user: "ENROLLING", "REGISTERED", "ARRIVED", "FULL", "FINISHED", "CANCELLED" or "DRAFT". */
  displayStatus?: string
}

export interface TrainingRegistration {
  id: string
  trainingName: string
  trainingTime?: string
  trainingLocation?: string
  registerTime?: string
  /** "REGISTERED" or "ARRIVED". */
  status?: string
}

interface TrainingSignUp {
  trainingId: string
  realName: string
  phone: string
}

const training = '/app/firstAidTraining'

export const listFirstAidTrainings = (params: PageRequest & { trainingName?: string }) =>
  requestPage<FirstAidTraining>({ url: `${training}/list`, params })
export const getFirstAidTraining = (id: string) => requestRecord<FirstAidTraining>({ url: path`/app/firstAidTraining/${id}` })
export const registerFirstAidTraining = (data: TrainingSignUp) => request({ url: `${training}/register`, method: 'post', data })
export const listMyTrainingRegisters = (params: PageRequest & { status?: string, trainingId?: string }) =>
  requestPage<TrainingRegistration>({ url: `${training}/myRegisters`, params })
export const cancelTrainingRegister = (id: string) =>
  request({ url: path`/app/firstAidTraining/cancelRegister/${id}`, method: 'delete' })

export interface FirstAidKnowledge {
  id: string
  title: string
  /** "CPR", "AED" or "HEIMLICH". */
  category?: string
  /** "ARTICLE" or "VIDEO". */
  contentType?: string
  coverImageUrl?: string
  contentIntro?: string
  publishTime?: string
  remark?: string
  /** The address of a PDF file. */
  contentFileUrl?: string
  videoFileUrl?: string
}

export const listFirstAidKnowledge = (params: PageRequest & { category?: string }) =>
  requestPage<FirstAidKnowledge>({ url: '/app/firstAidKnowledge/list', params })
export const getFirstAidKnowledge = (id: string) => requestRecord<FirstAidKnowledge>({ url: path`/app/firstAidKnowledge/${id}` })

/** A place with a defibrillator. */
export interface AedPoint {
  id: string
  pointName?: string
  address?: string
  locationDesc?: string
  sitePhotoUrl?: string
  /** The coordinates are in GCJ-02, the system of Chinese maps. */
  addressLatitude?: number
  addressLongitude?: number
  /** The distance from the given position, in metres. */
  distance?: number | string
}

export const listAedPoints = ({ latitude, longitude }: Position) =>
  requestList<AedPoint>({ url: '/app/aedPoint/list', params: { latitude, longitude } })
export const getAedPoint = (id: string) => requestRecord<AedPoint>({ url: path`/app/aedPoint/${id}` })
