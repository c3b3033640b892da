/*
 * Defines a school pickup and opens the store that keeps such requests on this phone. The status
 * tells how far the trip has got, from "pending" through "received" to "completed", while the
 * driver is recorded separately. Code that asks whether a pickup is still unassigned must
 * therefore look at both.
 */
import { canSimulate } from '@/platform/service'
import { getAppFileUrl } from '@/utils/pictures'
import { statusTable } from '@/utils/statusTable'
import type { Carer } from './careRequests'
import { needsPhoneCall, phoneRecords, type PhoneRecord } from './phoneRecords'
import { pickupSamples } from './pickupSamples'

interface StatusEntry {
  status: string
  time: string
  description: string
  photos?: string[]
}

export interface PickupRequest extends PhoneRecord {
  childInfo: { name: string, age: string | number, gender: string, school: string, grade: string, class: string, photo: string }
  /** `contact` is a person at the school. */
  pickupInfo: { address: string, time: string, contact: string, phone: string }
  dropoffInfo: { address: string, contact: string, phone: string }
  requirements: string
  agreement: boolean
  /** All steps, the oldest first. */
  statusHistory: StatusEntry[]
  /** The time at which the driver fetched the child. */
  receiveTime?: string
  receivePhotos?: string[]
  completeTime?: string
  completePhotos?: string[]
  /**
   * Set while the status is still "pending".
   */
  driver?: Pick<Carer, 'id' | 'name' | 'phone'> & { vehicleNumber?: string }
}

export const pickupStatus = statusTable({ pending: ['待接收', 'blue'], received: ['已接收', 'blue'], completed: ['已完成', 'green'] })

/**
 * Without photos the key is left out altogether, so readers need a default for it.
 */
export const statusEntry = (status: 'pending' | 'received' | 'completed', time: string, photos?: string[]): StatusEntry => ({
  status, time, description: { pending: '服务申请已提交', received: '已接到儿童', completed: '已安全送达' }[status], ...(photos && { photos }),
})

/**
 * Any value other than 女 gets the second picture.
 */
export const childPicture = (gender: string) => getAppFileUrl(`pagesCommon/static/images/avatar-care${gender === '女' ? 1 : 2}.png`)

/**
 * Where `canSimulate` is false, `addSamples` does nothing and `firstSample` returns undefined.
 */
export const pickups = phoneRecords<PickupRequest>('pickupServices', 'PS', canSimulate && pickupSamples)

export const pickupNotice = '物业在电话里答应了，才会有人去接孩子。'
/**
 * Whole days are compared: a pending pickup for 16:30 today still needs the call at 18:00, but not
 * tomorrow. An assigned driver ends the need, even though the status stays "pending".
 */
export const pickupNeedsPhoneCall = (request: PickupRequest) => !request.driver && needsPhoneCall(request, request.pickupInfo.time)

export const pickupSchoolList = [
  '滨江实验小学', '春晓小学', '江南实验学校', '闻涛小学', '彩虹城小学', '奥体实验小学', '西兴小学', '长河小学', '浦沿小学', '钱塘小学',
]
