/*
 * Describes the health calls as data: first aid courses and articles, defibrillator locations,
 * hospitals with their doctors and schedules, and diet articles. Each key joins an HTTP method and
 * a path, and the value lists request field kinds and answer names. The first aid paths are served
 * by firstAid.ts, so the two must agree on paths and field names.
 */
import { pageFields, type Calls } from '../../callSpec.ts'

/**
 * Shared by the course list and the course detail, so a name added here applies to both. The list
 * puts total in front of it. Registrations have their own string, because they carry registerTime
 * and status.
 */
const training = 'id trainingName personLimit displayStatus trainingDuration trainingTime trainingLocation'

/**
 * The paged lists spread pageFields into their query, while the diet list uses it as it is because
 * it has no filter. The call for defibrillator locations is marked as ordered, and its handler
 * sorts by distance, nearest first. Cancelling a registration has an empty entry, since the id in
 * the path is its only input.
 */
export const calls: Calls = {
  'GET /app/firstAidTraining/list': { query: { ...pageFields, trainingName: 'text' }, answer: `total ${training}` },
  'GET /app/firstAidTraining/:id': { answer: training },
  'POST /app/firstAidTraining/register': { body: { trainingId: 'id', realName: 'text', phone: 'text' } },
  'GET /app/firstAidTraining/myRegisters': {
    query: { ...pageFields, status: 'text', trainingId: 'id' },
    answer: 'total id trainingName trainingTime trainingLocation registerTime status',
  },
  'DELETE /app/firstAidTraining/cancelRegister/:id': {},
  'GET /app/firstAidKnowledge/list': {
    query: { ...pageFields, category: 'text' },
    answer: 'total id title category contentType contentIntro publishTime',
  },
  'GET /app/firstAidKnowledge/:id': { answer: 'id title category contentType contentIntro publishTime videoFileUrl' },
  'GET /app/aedPoint/list': {
    query: { latitude: 'number', longitude: 'number' },
    answer: 'id pointName address addressLatitude addressLongitude distance',
    ordered: true,
  },
  'GET /app/aedPoint/:id': { answer: 'id pointName address addressLatitude addressLongitude' },
  'GET /app/medical/hospital/list': {
    query: { ...pageFields, keyword: 'text', typeQuery: 'text', isMedicalInsuranceQuery: 'text', departmentCategoryQuery: 'text' },
    answer: 'id name type isMedicalInsurance address menuType menuRoute appId',
  },
  'GET /app/medical/hospital/:id': { answer: 'id name type isMedicalInsurance address menuType menuRoute' },
  'GET /app/medical/department/list': { query: { hospitalId: 'id' }, answer: 'id hospitalId name timeSlots period startTime endTime' },
  'GET /app/medical/schedule/week': {
    query: { hospitalId: 'id' },
    answer: 'departmentId period startTime endTime weekDay doctorId doctorName',
  },
  'GET /app/medical/doctor/:id': { answer: 'id name title specialty departmentName hospitalId hospitalName introduction' },
  'GET /app/medical/doctor/:id/week-schedules': {
    query: { hospitalId: 'id' },
    answer: 'departmentId period startTime endTime weekDay doctorId doctorName departmentName',
  },
  'GET /app/healthyDiet/list': { query: pageFields, answer: 'id title dietItemsPicUrl createTime content' },
  'GET /app/healthyDiet/:id': { answer: 'id title dietItemsPicUrl createTime content' },
}
