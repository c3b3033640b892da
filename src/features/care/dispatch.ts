/*
 * Maps two sorts of stored requests, care at home and school pickups, onto one `DispatchTask`, and
 * bundles for each kind how to list, preview and assign such tasks. Reading goes from the phone's
 * records through `recordsToManage`, which leaves nothing but samples for someone who isn't a
 * manager, to a converter that builds titled rows. Assigning goes back to the records by id and
 * depends on what is stored at that moment, not on the task that was shown. A task is a snapshot,
 * so a list must be read again after `assign`.
 */
import type { InfoRow } from '@/components/InfoCard.vue'
import { careKinds, caredPerson, careNeeds, type CareRequest } from './careRequests'
import { pickups, type PickupRequest } from './pickups'
import type { CareStaff } from './qualifications'
import { recordsToManage } from './recordsToManage'

interface DispatchTask {
  id: string
  userId?: string
  contact: string
  time: string
  place: string
  staff?: { name: string, phone: string, certificates?: string[], vehicleNumber?: string }
  /**
   * True while nobody is assigned yet. It can't be true together with `isWaitingForStart`.
   */
  isOpen: boolean
  /**
   * Somebody is assigned but hasn't begun. A care request is then "processing" without a
   * `startTime`, while a pickup is still "pending" but has a driver.
   */
  isWaitingForStart: boolean
  sections: { title: string, rows: InfoRow[] }[]
}

/**
 * Starts the detail routes and also serves as `managerPages`, which is compared with menu routes
 * that begin with a slash, so the leading slash must stay.
 */
const pages = '/pagesSub/propertyManage/assignTask'

/**
 * The presence of `elderInfo` chooses between the two layouts of sections, not a kind passed in.
 */
function toDispatchTask(request: CareRequest): DispatchTask {
  const { contactInfo, serviceInfo, elderInfo, nurseInfo } = request
  const person = caredPerson(request)
  const nameAndAge = `${person?.name} ${person?.age}岁`
  // Undefined for a child and empty for an empty history, and both count as no illness. Two
  // entries such as 高血压 and 糖尿病 become 高血压、糖尿病.
  const illnesses = elderInfo?.medicalHistory.join('、')
  const time: InfoRow = ['看护时间', serviceInfo.time, 'time']
  const note: InfoRow = ['备注', serviceInfo.requirements]
  const contactRows: InfoRow[] = [['联系电话', contactInfo.phone, 'phone'], ['家庭住址', serviceInfo.location]]
  return {
    id: request.id, userId: request.userId, staff: nurseInfo,
    contact: contactInfo.name, time: serviceInfo.time, place: serviceInfo.location,
    isOpen: request.status === 'pending', isWaitingForStart: request.status === 'processing' && !request.startTime,
    sections: elderInfo
      ? [
          { title: '联系人信息', rows: [['联系人', contactInfo.name], ...contactRows] },
          {
            title: '被看护人信息',
            rows: [
              ['被看护人数量', 1], ['被看护人1', nameAndAge], time, ['有无疾病', illnesses ? `有疾病：${illnesses}` : '无疾病'],
              ...careNeeds(request), note,
            ],
          },
        ]
      : [
          { title: '联系人信息', rows: [['联系人信息', contactInfo.name], ...contactRows] },
          { title: '儿童信息', rows: [['儿童数量', 1], ['儿童1', nameAndAge]] },
          { title: '看护信息', rows: [time, ['看护方式', '上门看护'], note, ...careNeeds(request)] },
        ],
  }
}

/**
 * The contact is the person who receives the child, and the teacher gets a section of their own.
 * Grade and class are joined, so 二年级 and 3班 show as 二年级3班.
 */
const pickupToDispatchTask = (
  { id, userId, status, childInfo, pickupInfo, dropoffInfo, requirements, driver }: PickupRequest,
): DispatchTask => ({
  id, userId, contact: dropoffInfo.contact, time: pickupInfo.time, place: pickupInfo.address, staff: driver,
  isOpen: status === 'pending' && !driver, isWaitingForStart: status === 'pending' && Boolean(driver),
  sections: [
    { title: '基本信息', rows: [['联系人', dropoffInfo.contact], ['联系电话', dropoffInfo.phone, 'phone'], ['接送类型', '学校接送']] },
    { title: '儿童信息', rows: [['儿童', `${childInfo.name} ${childInfo.age}岁`], ['班级', childInfo.grade + childInfo.class]] },
    {
      title: '接送信息',
      rows: [
        ['接送时间', pickupInfo.time, 'time'], ['接送地点', `${childInfo.school} ${pickupInfo.address}`],
        ['目的地', dropoffInfo.address], ['备注', requirements],
      ],
    },
    { title: '老师信息', rows: [['老师姓名', pickupInfo.contact], ['老师电话', pickupInfo.phone, 'phone']] },
  ],
})

interface DispatchSettings {
  detail: string
  empty: string
  category: string
  /** The title above the person who is to go. */
  staffTitle: string
  listTasks: () => Promise<DispatchTask[]>
  /**
   * Gives undefined where samples are switched off.
   */
  sampleTask: () => DispatchTask | undefined
  /** Returns a falsy value if somebody has already assigned or cancelled the task. */
  assign: (id: string, staff: CareStaff, vehicleNumber?: string) => unknown
}

const careDispatch = (kind: 'child' | 'old'): Pick<DispatchSettings, 'listTasks' | 'sampleTask' | 'assign'> => ({
  listTasks: async () => (await recordsToManage(pages, careKinds[kind].records)).map(toDispatchTask),
  sampleTask() {
    const request = careKinds[kind].records.firstSample()
    // Shows the sample as open, whatever status it has. The spread makes a copy, so the sample
    // itself keeps its status and carer.
    return request && toDispatchTask({ ...request, status: 'pending', nurseInfo: undefined })
  },
  // Moving to "processing" is what closes the request for other managers: a second `assign` no
  // longer finds "pending" and returns nothing.
  assign: (id, nurseInfo) => careKinds[kind].records.update(id, { status: 'processing', nurseInfo }, ['pending']),
})

export type DispatchKind = 'child' | 'old' | 'pickup'
export const dispatchKinds: Record<DispatchKind, DispatchSettings> = {
  child: { detail: `${pages}/childDetail`, empty: '临时照料', category: '育儿', staffTitle: '指派信息', ...careDispatch('child') },
  old: { detail: `${pages}/elderlyDetail`, empty: '住家照护', category: '住家照护', staffTitle: '看护信息', ...careDispatch('old') },
  pickup: {
    detail: `${pages}/childPickupDetail`, empty: '儿童接送', category: '育儿', staffTitle: '指派信息',
    listTasks: async () => (await recordsToManage(pages, pickups)).map(pickupToDispatchTask),
    // Needs no reset like the one for care, because the first pickup sample is pending and has no
    // driver. Another order of the samples could change that.
    sampleTask() {
      const request = pickups.firstSample()
      return request && pickupToDispatchTask(request)
    },
    // A pickup stays "pending" after a driver is assigned, so the status check alone would let a
    // second manager replace the driver. That is why the stored driver is looked up first. An
    // unknown id passes this test, but then `update` finds no record and returns nothing.
    assign: (taskId, { id, name, phone }, vehicleNumber) =>
      !pickups.listAll().find(task => task.id === taskId)?.driver
      && pickups.update(taskId, { driver: { id, name, phone, vehicleNumber } }, ['pending']),
  },
}
