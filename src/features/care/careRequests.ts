/*
 * Defines a family's request for care and keeps the requests on the phone, in one store for
 * children and one for old people. `careKinds` joins each store with the prices, texts and pages
 * of its kind, so that other code needs only the key 'child' or 'old'. A new request is pending,
 * and can be cancelled only until it is being processed. The remaining functions change nothing:
 * they derive the price, the facts for the carer and the timeline from a request.
 */
import dayjs from '@/platform/dayjs'
import { canSimulate } from '@/platform/service'
import { statusTable } from '@/utils/statusTable'
import { childSamples, elderSamples } from './careSamples'
import type { Fact } from './careTasks'
import { momentFormat, phoneRecords, type PhoneRecord } from './phoneRecords'

export interface Contact {
  name: string
  phone: string
  relation: string
}

interface Person {
  name: string
  age: string | number
  gender: string
}

export interface Carer {
  /** The id of the carer's account. */
  id: string
  name: string
  phone: string
  certificates: string[]
  age?: number
  gender?: string
  /** In years. */
  experience?: number
}

interface ServiceRecord {
  /** A time of day, with or without the date before it. */
  time: string
  type: string
  content: string
  images?: string[]
}

export interface CareRequest extends PhoneRecord {
  childInfo?: Person & { allergies: string[], habits: string[], interests: string[] }
  elderInfo?: Person & { healthStatus: string[], medicalHistory: string[], medications: string[] }
  serviceInfo: {
    time: string
    /** The number of hours, alone or with the unit: "2" or "2小时". */
    duration: string
    location: string
    serviceItems: string[]
    requirements: string
    schedule?: { meals: string[], activities: string[], homework: boolean }
  }
  contactInfo: Contact & { emergencyContact?: Contact }
  agreement: boolean
  serviceRecords: ServiceRecord[]
  /**
   * Missing until a carer has been assigned.
   */
  nurseInfo?: Carer
  evaluation?: { score: number, content: string, time: string }
  /**
   * Once set, it makes the step '正在服务' active in the timeline.
   */
  startTime?: string
  completeTime?: string
}

export const careStatus = statusTable({
  pending: ['待确认', 'blue'], processing: ['服务中', 'blue'], completed: ['已完成', 'green'], cancelled: ['已取消', 'red'],
})

/** `listRate` and `formRate` are prices in yuan per hour. */
export const careKinds = {
  child: {
    records: phoneRecords<CareRequest>('childCareServices', 'CC', canSimulate && childSamples),
    pages: '/pagespropertyServices/care-child', listRate: 60, formRate: 60, empty: '暂无服务记录', apply: '申请服务',
    notice: '物业在电话里答应了，才会有人来照看孩子。',
    introduce: (years: number, certificates: string) =>
      `从事儿童照料工作${years}年，有专业育儿经验，${certificates}。性格温和，有耐心，擅长与孩子沟通，了解儿童心理和教育方法。`,
  },
  old: {
    records: phoneRecords<CareRequest>('elderCareServices', 'EC', canSimulate && elderSamples),
    pages: '/pagespropertyServices/care-old', listRate: 75, formRate: 50, empty: '暂无数据', apply: '申请看护',
    notice: '物业在电话里答应了，才会有人来照看老人。',
    introduce: (years: number, certificates: string) =>
      `从事老年护理工作${years}年，有专业护理经验，${certificates}。性格温和，有耐心，擅长与老年人沟通，了解老年人心理和护理要点。`,
  },
}
export type CareKind = keyof typeof careKinds

/**
 * Stores that already have a real record stay as they are.
 */
export function seedCareRequests() {
  careKinds.old.records.addSamples()
  careKinds.child.records.addSamples()
}

/**
 * Prefers the child if both are set, and gives `undefined` if neither is.
 */
export const caredPerson = ({ childInfo, elderInfo }: CareRequest) => childInfo ?? elderInfo

/**
 * The last argument lists the statuses in which the change is allowed. 'cancelled' is among them,
 * so cancelling twice succeeds, while a request in progress or completed stays as it is.
 */
export const cancelCareRequest = (kind: CareKind, id: string) =>
  careKinds[kind].records.update(id, { status: 'cancelled' }, ['pending', 'cancelled'])

export function estimateFee(duration: string, pricePerHour: number) {
  // Reads the digits at the start, so "2小时" gives 2. Part hours are dropped: "1.5" counts as 1.
  const hours = Number.parseInt(duration, 10)
  return Number.isNaN(hours) ? '面议' : (hours * pricePerHour).toFixed(2)
}

/**
 * Leaves out `medicalHistory`, because carers may not see illnesses. Missing allergies and
 * medicines are named as '未填写', so that a carer doesn't take silence for "none"; other facts
 * without a value stay empty or undefined.
 */
export function careNeeds({ childInfo, elderInfo, serviceInfo, contactInfo }: CareRequest): Fact[] {
  const { schedule, duration, serviceItems } = serviceInfo
  // The backup contact comes first as the person to call in an emergency. Elder requests from the
  // form have none, so the ordinary contact is used.
  const { name, relation, phone } = contactInfo.emergencyContact ?? contactInfo
  const join = (texts?: string[]) => texts?.join('、')
  return [
    ['过敏史', childInfo && (join(childInfo.allergies) || '未填写')],
    ['被看护人身体状况', join(elderInfo?.healthStatus)],
    ['在服用药物', elderInfo && (join(elderInfo.medications) || '未填写')],
    ['生活习惯', join(childInfo?.habits)],
    ['兴趣爱好', join(childInfo?.interests)],
    ['服务项目', join(serviceItems)],
    ['服务时长', duration && `${Number.parseInt(duration, 10)}小时`],
    ['饮食安排', join(schedule?.meals)],
    ['活动安排', join(schedule?.activities)],
    ['辅导作业', schedule?.homework ? '需要' : ''],
    ['紧急联系人', phone, 'phone', `${name}（${relation}）`],
  ]
}

/**
 * For a request taken after being made at 09:20, the second and third steps show 09:35 and 09:50.
 */
export function buildCareTimeline({ status, createTime, startTime }: CareRequest) {
  const isTaken = status !== 'pending'
  const isDone = status === 'completed'
  /** Estimates the time of a step from `createTime`, because nobody records it. */
  const estimateTime = (minutes: number) => {
    const time = dayjs(createTime).add(minutes, 'minute')
    // Gives no time while the request is pending, nor one that still lies in the future.
    return isTaken && !time.isAfter(dayjs()) ? time.format(momentFormat) : ''
  }
  const steps = [
    { title: '提交申请', time: createTime, active: true },
    { title: '后台接单', time: estimateTime(15), active: isTaken },
    { title: '后台派单', time: estimateTime(30), active: isTaken },
    { title: '正在服务', time: '', active: isDone || Boolean(startTime) },
    { title: '完成服务', time: '', active: isDone },
  ]
  // A cancelled request also counts as taken above, so the later steps must be cut off here.
  return status === 'cancelled' ? steps.slice(0, 1) : steps
}
