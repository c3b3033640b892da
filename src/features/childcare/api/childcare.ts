import { addMissingFields, asList, asRecord } from '@/utils/shapes'
import { path, request, requestData, requestList, requestRecord, type QuietOption } from '@/api/request'

/** The states of visits and enrolments. An enrolment is completed when the child attends. */
export const childcareStates = { pending: '01', confirmed: '02', completed: '03', cancelled: '04' }

export interface ChildcareInstitution {
  id?: string
  institutionName?: string
  subTitle?: string
  slogan?: string
  logoImageUrl?: string
  logoImage?: string
  /** Tags joined by commas. */
  brandTags?: string
  /** A JSON list of {icon, text}. */
  highlights?: string
  /** A JSON list of {icon, text, sub}. */
  swiperConfig?: string
  address?: string
  phone?: string | number
  openHours?: string
  /** Ages are in months. */
  ageRangeMin?: number
  ageRangeMax?: number
  capacityTotal?: number
  capacityCurrent?: number
  intro?: string
}

export interface ChildcareClass {
  id: string
  className?: string
  /** Ages are in months. */
  ageMin?: number
  ageMax?: number
  teacherRatio?: string
  /** Tags joined by commas. */
  featureTags?: string
  /** A JSON list of texts. */
  features?: string
  vacancy?: number
}

export interface ChildcarePackage {
  id: string
  packageName?: string
  /** In yuan. */
  price?: number | string
  /** The unit of the price, such as "月". */
  priceUnit?: string
  description?: string
}

export interface ChildcareClassEntry {
  classInfo: ChildcareClass
  packages: ChildcarePackage[]
}

/** A value of `teacherType`. */
export const institutionHead = '01'

export interface ChildcareTeacher {
  id?: string
  teacherName?: string
  roleTitle?: string
  /** `institutionHead`, or another value. */
  teacherType?: string
  avatarImageUrl?: string
  avatarImage?: string
  /** Tags joined by commas. */
  skillTags?: string
  certificate?: string
  workYears?: number
  intro?: string
}

/** The `refType` of the photos that show the rooms. */
export const roomPhoto = '01'

interface ChildcareInstitutionInfo {
  institution: ChildcareInstitution
  classes: ChildcareClassEntry[]
  certificates: { certName?: string, certImageUrl?: string, certImage?: string }[]
  photos: { refType?: string, photoImageUrl?: string, photoUrl?: string, photoTitle?: string }[]
  teachers: ChildcareTeacher[]
}

export interface ChildcareVisit {
  institutionId: string
  parentName: string
  parentPhone: string
  babyAgeRange: string
  /** "YYYY-MM-DD" */
  apptDate: string
  apptDateLabel: string
  apptPeriod: string
  userRemark: string
  openId: string
}

/** The number of a visit is `apptNo` in the list, and `appointmentNo` if the visit is loaded alone. */
export interface ChildcareAppointment extends Partial<ChildcareVisit> {
  apptNo?: string
  appointmentNo?: string
  /** One of `childcareStates`, or an English word such as "PENDING". */
  status?: string
  apptPeriodLabel?: string
  visitTime?: string
  intentClassName?: string
  createTime?: string
}

export interface ChildcareEnrollmentForm {
  institutionId: string
  classId: string
  className: string
  packageId: string
  babyName: string
  /** "YYYY-MM-DD" */
  babyBirthday: string
  /** "0" for a boy, "1" for a girl. */
  babyGender: string
  parentName: string
  parentPhone: string
  remark: string
}

export interface ChildcareEnrollment extends Partial<ChildcareEnrollmentForm> {
  enrollNo: string
  packageName?: string
  /** In yuan, like all amounts here. */
  packagePrice?: number | string
  /** The price, if `packagePrice` is missing or 0. */
  orderMoney?: number | string
  priceUnit?: string
  /** The amount that the user has paid. */
  realMoney?: number | string
  payTime?: string
  /** One of `childcareStates`. */
  status?: string
  /** One of `payStates`. Empty if there is nothing to pay. */
  payStatus?: string
  createTime?: string
}

const base = '/app/childcare'

const toEntry = (entry: Partial<ChildcareClassEntry>): ChildcareClassEntry =>
  ({ classInfo: { id: '', ...entry.classInfo }, packages: asList(entry.packages) })

/** For a community without an institution, the server sends an empty answer or an error. */
export async function getChildcareInstitution(communityId: string): Promise<ChildcareInstitutionInfo | undefined> {
  if (!communityId) return
  const answer = await requestData({ url: path`/app/childcare/institution/${communityId}` }).catch((error) => {
    if (/未配置托育|该社区未配置|未关联启用/.test(String(error.msg))) return undefined
    throw error
  })
  const { institution, classes, certificates, photos, teachers } = asRecord<Record<keyof ChildcareInstitutionInfo, never>>(answer)
  const { principals, classTeachers } = asRecord<Record<'principals' | 'classTeachers', never>>(teachers)
  const institutionRecord = asRecord<ChildcareInstitution>(institution)
  return institutionRecord.id?.trim() ? {
    institution: institutionRecord,
    classes: asList<ChildcareClassEntry>(classes).map(toEntry),
    certificates: asList(certificates),
    photos: asList(photos),
    teachers: [...asList<ChildcareTeacher>(principals), ...asList<ChildcareTeacher>(classTeachers)],
  } : undefined
}

export const listChildcareClasses = (institutionId: string) =>
  requestList<ChildcareClass & { packages?: ChildcarePackage[] }>({ url: path`/app/childcare/class/list/${institutionId}` })
export const listChildcareTeachers = (institutionId: string) =>
  requestList<ChildcareTeacher>({ url: path`/app/childcare/teacher/list/${institutionId}` })

export const createChildcareAppointment = (data: ChildcareVisit) =>
  requestData<{ apptNo?: string }>({ url: `${base}/appointment`, method: 'post', data })
export const getChildcareAppointment = (apptNo: string) =>
  requestRecord<ChildcareAppointment>({ url: path`/app/childcare/appointment/${apptNo}` })
export const listMyChildcareAppointments = () => requestList<ChildcareAppointment>({ url: `${base}/appointment/my-list` })
export const cancelChildcareAppointment = (apptNo: string) =>
  request({ url: path`/app/childcare/appointment/${apptNo}/cancel`, method: 'put' })

export const createChildcareEnrollment = (data: ChildcareEnrollmentForm) =>
  requestData<{ enrollNo?: string }>({ url: `${base}/enrollment`, method: 'post', data })
export const getChildcareEnrollment = async (enrollNo: string, options?: QuietOption) =>
  addMissingFields({ enrollNo }, await requestRecord<ChildcareEnrollment>({ url: path`/app/childcare/enrollment/${enrollNo}`, ...options }))
export const listMyChildcareEnrollments = () => requestList<ChildcareEnrollment>({ url: `${base}/enrollment/my-list` })

export const createChildcareEnrollmentPay = (data: { enrollNo: string, payChannelCode?: string, code?: string }) =>
  request<{ outTradeNo?: string } | null>({ url: `${base}/enrollment/pay/create`, method: 'post', data })
/** `orderCode` is the number of the payment, not of the enrolment. */
export const queryChildcareEnrollmentPay = (orderCode: string) =>
  request({ url: `${base}/enrollment/pay/query`, params: { orderCode }, quiet: true })
export const cancelPendingChildcareEnrollmentPay = (orderCode: string) =>
  request({ url: `${base}/enrollment/pay/cancelPending`, params: { orderCode }, quiet: true })
