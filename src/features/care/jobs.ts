/*
 * Lists the jobs assigned to the signed-in carer or driver as `CareTask` objects, and writes their
 * reports back to the stored requests. The converters translate the statuses of both sorts of
 * requests into pending, processing and completed, and the step functions translate back, so a
 * change to one side needs the same change on the other. A job takes two reports: the first starts
 * it and the second completes it. `jobKinds` ties the list and the step function of each kind
 * together.
 */
import { store } from '@/store'
import { statusTable } from '@/utils/statusTable'
import { careKinds, caredPerson, careNeeds, type Carer, type CareRequest } from './careRequests'
import { careMethods, careTasks, type CareTask, type Visit } from './careTasks'
import { momentNow, realOrSamples } from './phoneRecords'
import { pickups, statusEntry, type PickupRequest } from './pickups'

const pages = '/pagespropertyServices/order-accept'

/**
 * Labels the status of a `CareTask`, not that of the stored request: a care request that is stored
 * as "processing" shows as 待接单 until the carer starts.
 */
export const taskStatus = statusTable({ pending: ['待接单', 'blue'], processing: ['进行中', 'green'], completed: ['已完成', 'gray'] })

/**
 * The phone number of the carer counts only if there is no id. The id is compared with both the
 * user's id and phone number, because `listCareStaff` uses the phone number as id for staff
 * without a `userId`.
 */
const isMine = (carer?: Pick<Carer, 'id' | 'phone'>) =>
  Boolean(carer) && [store.userInfo.userId, store.userInfo.phonenumber].includes(carer!.id ?? carer!.phone)

/**
 * The stored "processing" covers both an assigned and a started job, and `startTime` tells them
 * apart. Without it the task is "pending", with it "processing".
 */
const toCareTask = (request: CareRequest): CareTask => ({
  id: request.id, userId: request.userId, createTime: request.createTime,
  status: request.status === 'completed' ? 'completed' : request.startTime ? 'processing' : 'pending',
  careMethod: careMethods.atHome, contactName: request.contactInfo.name, phone: request.contactInfo.phone,
  careTime: request.serviceInfo.time, address: request.serviceInfo.location,
  caredPersonAge: String(caredPerson(request)?.age ?? ''), remark: request.serviceInfo.requirements,
  needs: [['看护对象', `${caredPerson(request)?.name}（${caredPerson(request)?.gender}）`], ...careNeeds(request)],
  acceptTime: request.startTime, completeTime: request.completeTime,
  visits: request.serviceRecords.map(({ type, time, content, images = [] }) => ({ title: type, time, text: content, photos: images })),
})
/**
 * Only "received" needs another name here. The first entry of `statusHistory` is the submission by
 * the resident, not a visit, so `slice(1)` skips it: a completed pickup with three entries shows
 * two visits.
 */
const pickupToCareTask = (request: PickupRequest): CareTask => ({
  id: request.id, userId: request.userId, createTime: request.createTime,
  status: request.status === 'received' ? 'processing' : request.status,
  contactName: request.dropoffInfo.contact, phone: request.dropoffInfo.phone, careTime: request.pickupInfo.time,
  pickUpAddress: request.pickupInfo.address, dropOffAddress: request.dropoffInfo.address, childPhoto: request.childInfo.photo,
  needs: [
    ['儿童', `${request.childInfo.name}（${request.childInfo.gender}，${request.childInfo.age}岁）`],
    ['学校', request.childInfo.school],
    ['班级', request.childInfo.grade + request.childInfo.class],
    ['学校联系人', request.pickupInfo.phone, 'phone', request.pickupInfo.contact],
  ],
  remark: request.requirements, acceptTime: request.receiveTime, completeTime: request.completeTime,
  visits: request.statusHistory.slice(1).map(({ description, time, photos = [] }) => ({ title: description, time, text: '', photos })),
})

/**
 * A care request gets its carer and the status "processing" together, so jobs that wait for their
 * start are included here.
 */
const careJobs = (kind: 'child' | 'old') => careKinds[kind].records.listAll()
  .filter(({ status, nurseInfo }) => isMine(nurseInfo) && ['processing', 'completed'].includes(status)).map(toCareTask)

/**
 * `update` replaces `serviceRecords` as a whole, so the earlier visits are turned back into
 * records and the new one goes last. A task passed without its visits would lose the earlier
 * reports.
 */
const takeCareStep = (kind: 'child' | 'old') => ({ id, status, visits = [] }: CareTask, { title, time, text, photos }: Visit) => {
  const serviceRecords = [
    ...visits.map(visit => ({ type: visit.title, time: visit.time, content: visit.text, images: visit.photos })),
    { type: title, time, content: text, images: photos },
  ]
  // Starting sets no status, because the request has been "processing" since it was assigned. The
  // next listing sees `startTime` and shows the task as "processing", so the following report
  // takes the other branch and completes it.
  const change = status === 'pending' ? { startTime: momentNow() } : { status: 'completed', completeTime: momentNow() }
  return careKinds[kind].records.update(id, { ...change, serviceRecords }, ['processing'])
}

/**
 * Unlike care, both steps change the stored status, from "pending" to "received" to "completed".
 * If the same first step is sent twice, the second finds "received" instead of "pending" and
 * returns nothing. The text of the visit isn't kept, because history entries have no place for it.
 */
function takePickupStep({ id, status }: CareTask, { time, photos }: Visit) {
  // Read from storage, because the new history extends the stored one, and the task holds just a
  // converted copy without the first entry.
  const request = pickups.listAll().find(request => request.id === id)
  if (!request) return
  return status === 'pending'
    ? pickups.update(id, {
        status: 'received', receiveTime: time, receivePhotos: photos,
        statusHistory: [...request.statusHistory, statusEntry('received', time, photos)],
      }, ['pending'])
    : pickups.update(id, {
        status: 'completed', completeTime: time, completePhotos: photos,
        statusHistory: [...request.statusHistory, statusEntry('completed', time, photos)],
      }, ['received'])
}

interface JobSettings {
  pages: string
  listTasks: () => CareTask[]
  /** Returns nothing if the task has changed meanwhile. */
  takeNextStep: (task: CareTask, visit: Visit) => unknown
  /** `begin` and `end` are the titles of the first and the last report. */
  begin: string
  end: string
}

export type JobKind = 'child' | 'old' | 'pickup'
export const jobKinds: Record<JobKind, JobSettings> = {
  child: {
    pages: `${pages}/accept-child`, begin: '上门服务', end: '看护完成',
    listTasks() {
      careTasks.addSamples()
      // The two sources are judged together: one real job in either of them hides the samples of
      // both.
      return realOrSamples([...careJobs('child'), ...careTasks.listOwn()])
    },
    takeNextStep: takeCareStep('child'),
  },
  old: {
    pages: `${pages}/accept-old`, begin: '上门服务', end: '看护完成',
    listTasks: () => careJobs('old'), takeNextStep: takeCareStep('old'),
  },
  pickup: {
    pages: `${pages}/accept-pick-drop`, begin: '上门接送', end: '送达',
    // There is no status filter, since a pickup with a driver is still "pending" until the child
    // is fetched.
    listTasks: () => pickups.listAll().filter(({ driver }) => isMine(driver)).map(pickupToCareTask), takeNextStep: takePickupStep,
  },
}
