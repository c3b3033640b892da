/*
 * Answers the questions about hospitals, departments, doctors and weekly duties from constant
 * tables. The staff table is expanded at load time into `duties`, one entry per doctor, slot and
 * weekday, and the schedule routes filter that list. Rows are tied together by ids: staff to a
 * department, a department to a hospital. No route changes the data, so the tables can be shared
 * by every call.
 */
import type {
  MedicalDepartment, MedicalDoctor, MedicalHospital, TimeSlot, WeekScheduleEntry,
} from '../../../src/features/health/api/medical.ts'
import { pageOf, Refusal, type Sandbox } from '../../http.ts'

/** `care` lists the kinds of departments. */
const hospitals: (MedicalHospital & { care: string[] })[] = [
  {
    id: '1', name: '滨江第三医院', type: 'GENERAL_PUBLIC', isMedicalInsurance: 'Y', address: '滨江区望江大道 188 号', contactPhone: '0571-88010003',
    menuType: '4', menuRoute: 'sandbox:/outside/hospital', care: ['INTERNAL', 'PEDIATRICS'],
  },
  {
    id: '2', name: '桂香堂中医馆', type: 'TCM_SPECIAL', isMedicalInsurance: 'Y', address: '滨江区桂语路 26 号', contactPhone: '0571-88010026',
    menuType: '3', menuRoute: 'pages/hospital/register', appId: 'wx0000sandbox02', jumpTitle: '前往桂香堂小程序', care: ['INTERNAL'],
  },
  { id: '3', name: '晴川儿童医院', type: 'SPECIAL_PUBLIC', isMedicalInsurance: 'Y', address: '西湖区晴川路 9 号', care: ['PEDIATRICS'] },
  { id: '4', name: '安和口腔门诊', type: 'PRIVATE', isMedicalInsurance: 'N', address: '', care: [] },
]

/**
 * These two slots are shared by several departments, so a change here moves the hours of each of
 * them.
 */
const morning: TimeSlot = { period: 'MORNING', startTime: '08:00', endTime: '11:30' }
const afternoon: TimeSlot = { period: 'AFTERNOON', startTime: '13:30', endTime: '17:00' }

/**
 * The order inside `timeSlots` matters, because staff rows pick a slot by its index. In department
 * 12, slot 2 is the evening; a slot put before it would shift the duties.
 */
const departments: (MedicalDepartment & { hospitalId: string, timeSlots: TimeSlot[] })[] = [
  { id: '11', hospitalId: '1', name: '儿科', timeSlots: [morning, afternoon] },
  {
    id: '12', hospitalId: '1', name: '心血管内科', timeSlots: [morning, afternoon, { period: 'EVENING', startTime: '18:00', endTime: '20:00' }],
  },
  { id: '13', hospitalId: '1', name: '骨科', timeSlots: [morning] },
  { id: '21', hospitalId: '2', name: '针灸推拿', timeSlots: [{ period: 'ALL_DAY', startTime: '09:00', endTime: '17:30' }] },
  { id: '31', hospitalId: '3', name: '儿内科', timeSlots: [morning, afternoon] },
]

/** `slot` is an index in the department's `timeSlots`, and `days` are weekdays, from 1 for Monday. */
type Staff = [name: string, title: string, departmentId: string, slot: number, days: number[], specialty: string]
/**
 * A name may stand in more than one row when the doctor works in several slots, and the rows then
 * count as one person. The first of them supplies the title and specialty shown in the doctor's
 * details, so the later one can leave the specialty empty.
 */
const staff: Staff[] = [
  ['沈佳宁', 'CHIEF_PHYSICIAN', '11', 0, [1, 3, 5, 7], '小儿呼吸道感染、哮喘的长期管理。'],
  ['许文博', 'ATTENDING_PHYSICIAN', '11', 0, [3, 6], '儿童常见病、生长发育评估。'],
  ['方圆', 'ASSOCIATE_CHIEF_PHYSICIAN', '11', 1, [2, 4, 6], '新生儿黄疸、喂养指导。'],
  ['顾明远', 'CHIEF_PHYSICIAN', '12', 0, [1, 2, 4], '冠心病、高血压的规范治疗。'],
  ['陆晨', 'ATTENDING_PHYSICIAN', '12', 1, [1, 3, 5, 7], '心律失常、动态心电图。'],
  ['顾明远', 'CHIEF_PHYSICIAN', '12', 2, [3], ''],
  ['韩松', 'ASSOCIATE_CHIEF_PHYSICIAN', '13', 0, [2, 5, 6], '运动损伤、膝关节疼痛。'],
  ['叶知秋', 'CHIEF_PHYSICIAN', '21', 0, [1, 2, 3, 4, 5, 6], '颈肩腰腿痛、失眠调理。'],
  ['程可', 'RESIDENT_PHYSICIAN', '31', 0, [1, 2, 3, 4, 5, 6, 7], '儿童发热、腹泻。'],
]

/**
 * Takes the first row with the name, counting from 1. The doctor in rows 4 and 6 therefore has id
 * 4 in both duties, and no duty carries id 6.
 */
const idOf = (name: string) => String(1 + staff.findIndex(([other]) => other === name))
/**
 * The id must exist in `departments`. An unknown one gives undefined despite the `!`, and reading
 * a property of it throws, for staff rows as early as load time.
 */
const departmentOf = (id: string) => departments.find(department => department.id === id)!

/** The server writes times with seconds and without a zero in front, such as "8:00:00". */
const duties = staff.flatMap(([doctorName, , departmentId, slot, days]) => days.map((weekDay): WeekScheduleEntry => {
  const { period, startTime, endTime } = departmentOf(departmentId).timeSlots[slot]
  // Only the start time loses its zero: "08:00:00" becomes "8:00:00", while "13:30:00" stays as it
  // is. The end times in the table all begin at 11 or later and need no such step.
  return {
    departmentId, period, startTime: `${startTime}:00`.replace(/^0/, ''), endTime: `${endTime}:00`, weekDay, doctorId: idOf(doctorName),
    doctorName,
  }
}))

export function medical({ get }: Sandbox) {
  function hospitalOf(id: string) {
    const hospital = hospitals.find(hospital => hospital.id === id)
    if (!hospital) throw new Refusal('医院不存在或已下架')
    return hospital
  }
  // An empty or absent id lets every duty pass, so the same filter serves the schedule of one
  // hospital and that of all.
  const inHospital = (id: string) => (row: { departmentId: string }) => !id || departmentOf(row.departmentId).hospitalId === id
  const isFound = ({ id, name }: MedicalHospital, keyword = '') =>
    name.includes(keyword) || duties.some(duty => inHospital(id)(duty) && duty.doctorName!.includes(keyword))

  // A hospital matches by its own name or by the name of a doctor on duty there. The other filters
  // apply only when they are filled in, and all of them must hold together.
  get('/app/medical/hospital/list', ({ query }) => pageOf(hospitals.filter(hospital =>
    isFound(hospital, query.keyword)
    && (!query.typeQuery || hospital.type === query.typeQuery)
    && (!query.isMedicalInsuranceQuery || hospital.isMedicalInsurance === query.isMedicalInsuranceQuery)
    && (!query.departmentCategoryQuery || hospital.care.includes(query.departmentCategoryQuery))), query))
  get('/app/medical/hospital/:id', ({ params }) => hospitalOf(params.id))
  // Unlike the schedules, this list is empty when no hospital id is given, since no department
  // matches undefined.
  get('/app/medical/department/list', ({ query }) => departments.filter(({ hospitalId }) => hospitalId === query.hospitalId))
  get('/app/medical/schedule/week', ({ query }) => duties.filter(inHospital(query.hospitalId)))
  // The times are cut to hours and minutes here, "8:00:00" to "8:00", on copies that leave the
  // shared duties unchanged.
  get('/app/medical/doctor/:id/week-schedules', ({ params, query }) => duties
    .filter(duty => duty.doctorId === params.id && inHospital(query.hospitalId)(duty))
    .map(duty => ({
      ...duty, departmentName: departmentOf(duty.departmentId).name, startTime: duty.startTime!.slice(0, -3),
      endTime: duty.endTime!.slice(0, -3),
    })))

  get('/app/medical/doctor/:id', ({ params }): MedicalDoctor => {
    // Reverses the numbering of `idOf`: id "4" reads index 3. Zero, text or a number past the
    // table gives undefined and is refused.
    const found = staff[Number(params.id) - 1]
    if (!found) throw new Refusal('医生不存在或已停诊')
    const [name, title, departmentId, , , specialty] = found
    const { name: departmentName, hospitalId } = departmentOf(departmentId)
    return {
      id: params.id, name, title, specialty, departmentName, hospitalId, hospitalName: hospitalOf(hospitalId).name,
      introduction: `${name}医生从医多年，耐心细致，每周固定出诊。`,
    }
  })
}
