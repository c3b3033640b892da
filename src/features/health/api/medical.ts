import { path, requestList, requestPage, requestRecord, type PageRequest } from '@/api/request'

export interface MedicalHospital {
  id: string
  name: string
  type?: string
  /** "Y" if the medical insurance pays at this hospital. */
  isMedicalInsurance?: string
  address?: string
  contactPhone?: string
  /** This field and the next three say how to open the hospital's booking page, as in `ServiceMenu`. */
  menuType?: string
  menuRoute?: string
  originalId?: string
  appId?: string
  /** The title of the message that the user sees before the app opens the booking page. */
  jumpTitle?: string
  jumpContent?: string
}

export interface TimeSlot {
  /** "MORNING", "AFTERNOON", "EVENING" or "ALL_DAY". */
  period?: string
  startTime?: string
  endTime?: string
}

export interface MedicalDepartment {
  id: string
  name?: string
  timeSlots?: TimeSlot[] | null
}

export interface WeekScheduleEntry extends TimeSlot {
  departmentId: string
  /** From 1 (Monday) to 7 (Sunday). */
  weekDay: number | string
  doctorId?: string
  doctorName?: string
}

export interface MedicalDoctor {
  id?: string
  name?: string
  title?: string
  avatarUrl?: string
  hospitalId?: string
  hospitalName?: string
  departmentName?: string
  specialty?: string
  introduction?: string
}

interface DoctorWeekSchedule extends TimeSlot {
  weekDay: number | string
  departmentName?: string
}

export interface HospitalQuery {
  keyword?: string
  typeQuery?: string
  isMedicalInsuranceQuery?: string
  departmentCategoryQuery?: string
}

export const listMedicalHospitals = (params: PageRequest & HospitalQuery) =>
  requestPage<MedicalHospital>({ url: '/app/medical/hospital/list', params })
export const getMedicalHospital = (id: string) => requestRecord<MedicalHospital>({ url: path`/app/medical/hospital/${id}` })
export const listMedicalDepartments = (hospitalId: string) =>
  requestList<MedicalDepartment>({ url: '/app/medical/department/list', params: { hospitalId } })
export const getHospitalWeekSchedule = (hospitalId: string) =>
  requestList<WeekScheduleEntry>({ url: '/app/medical/schedule/week', params: { hospitalId } })
export const getMedicalDoctor = (id: string) => requestRecord<MedicalDoctor>({ url: path`/app/medical/doctor/${id}` })
export const getDoctorWeekSchedules = (id: string, hospitalId?: string) =>
  requestList<DoctorWeekSchedule>({ url: path`/app/medical/doctor/${id}/week-schedules`, params: { hospitalId: hospitalId || undefined } })
