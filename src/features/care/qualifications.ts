/*
 * Keeps the applications of carers on this phone and derives two lists from them: what a manager
 * may review, and who can be sent to a job. An application starts as "pending", and only approved
 * ones make somebody available as staff. One person can have several applications, so the staff
 * list merges them by person.
 */
import { canSimulate } from '@/platform/service'
import { store } from '@/store'
import { getImageUrl } from '@/utils/pictures'
import { statusTable } from '@/utils/statusTable'
import type { Carer } from './careRequests'
import { isSample, phoneRecords, type PhoneRecord } from './phoneRecords'
import { recordsToManage } from './recordsToManage'

export interface Qualification extends PhoneRecord {
  name: string
  phone: string
  propertyName: string
  category: string
  title: string
  level: string
  /** The ids of pictures on this phone. */
  certificates?: string[]
  /** The middle digits are hidden. */
  idNumber: string
  idCards?: string[]
  reason?: string
}

export const qualificationStatus = statusTable(
  { pending: ['审核中', 'blue'], approved: ['通过', 'green'], rejected: ['不通过', 'red'] }, ['审核中', 'blue'],
)
export const qualificationTypes = ['育儿', '住家照护', '月嫂']
export const qualificationNotice = '审核通过之前，您不会接到派单。'
export const certificateIcon = () => getImageUrl('icon/certificate.png')

/**
 * The id is also a digit of the phone number and of the identity number, so a single digit keeps
 * their length right.
 */
const sample = (id: string, status: string, name: string, category: string, title: string, level: string, reason = ''): Qualification => ({
  id, status, name, category, title, level, reason, createTime: '2025-03-01 09:00', phone: `139****008${id}`,
  propertyName: '滨江物业服务中心', idNumber: `3301**********00${id}X`,
})

export const qualifications = phoneRecords<Qualification>('careQualifications', 'QA', canSimulate && (() => [
  sample('1', 'pending', '钱老师', '育儿', '育儿师', '初级工'),
  sample('2', 'pending', '孙阿姨', '住家照护', '养老护理员', '高级工'),
  sample('3', 'pending', '韩阿姨', '月嫂', '育婴师', '中级工'),
  sample('4', 'approved', '许老师', '育儿', '保育师', '中级工'),
  sample('5', 'approved', '吴阿姨', '住家照护', '养老护理员', '高级工'),
  sample('6', 'rejected', '沈师傅', '育儿', '营养师', '中级工', '证书信息与备案信息不一致，请核对后重新提交'),
]))

export type CareStaff = Pick<Carer, 'id' | 'name' | 'phone' | 'certificates'>

/**
 * Leaves out the manager's own applications. Samples have no `userId` and stay in the list.
 */
export const listToReview = async () =>
  (await recordsToManage('/pagesSub/store/certificationApplication/review', qualifications))
    .filter(({ userId }) => !userId || userId !== store.userInfo.userId)

/**
 * `forSample` keeps the two worlds apart: samples go with invented staff, real requests with real
 * staff.
 */
export function listCareStaff(category: string, forSample: boolean): CareStaff[] {
  const approved = qualifications.listAll().filter(record => record.status === 'approved' && isSample(record) === forSample)
  // Samples have no `userId`, so their phone number tells the people apart.
  const idOf = ({ userId, phone }: Qualification) => userId ?? phone
  // The category decides who is listed, but not which certificates are shown. Someone approved as
  // 育婴师 for 育儿 and as 养老护理员 for 住家照护 appears once under 育儿, with both titles.
  const ids = new Set(approved.filter(record => record.category === category).map(idOf))
  return [...ids].map((id) => {
    // Never empty, since the id came from this same list. Records are stored newest first, so name
    // and phone come from the person's latest approved application.
    const certificates = approved.filter(record => idOf(record) === id)
    return { id, name: certificates[0].name, phone: certificates[0].phone, certificates: certificates.map(({ title }) => title) }
  })
}
