import type { Calls } from '../../listen.ts'

const page = { pageNum: 'number', pageSize: 'number' } as const

const training = `id trainingName remainingCount personLimit displayStatus trainingDuration trainingTime trainingLocation communityName
  coverImageUrl trainingIntro`

export const calls: Calls = {
  'GET /app/firstAidTraining/list': { query: { ...page, trainingName: 'text' }, answer: `total ${training}` },
  'GET /app/firstAidTraining/:id': { answer: `${training} trainingContent trainingNotice` },
  'POST /app/firstAidTraining/register': { body: { trainingId: 'id', realName: 'text', phone: 'text' } },
  'GET /app/firstAidTraining/myRegisters': {
    query: { ...page, status: 'text', trainingId: 'id' },
    answer: 'total id trainingId trainingName trainingTime trainingLocation registerTime status',
  },
  'DELETE /app/firstAidTraining/cancelRegister/:id': {},
  'GET /app/firstAidKnowledge/list': {
    query: { ...page, category: 'text' },
    answer: 'total id title category contentType contentIntro publishTime coverImageUrl',
  },
  'GET /app/firstAidKnowledge/:id': { answer: 'id title category contentType contentIntro publishTime coverImageUrl videoFileUrl' },
  'GET /app/aedPoint/list': {
    query: { latitude: 'number', longitude: 'number' },
    answer: 'id pointName locationDesc address sitePhotoUrl addressLatitude addressLongitude distance',
    ordered: true,
  },
  'GET /app/aedPoint/:id': { answer: 'id pointName locationDesc address sitePhotoUrl addressLatitude addressLongitude' },
  'GET /app/medical/hospital/list': {
    query: { ...page, keyword: 'text', typeQuery: 'text', isMedicalInsuranceQuery: 'text', departmentCategoryQuery: 'text' },
    answer: 'id name type isMedicalInsurance address contactPhone menuType menuRoute appId jumpTitle',
  },
  'GET /app/medical/hospital/:id': { answer: 'id name type isMedicalInsurance address contactPhone menuType menuRoute' },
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
  'GET /app/healthyDiet/list': { query: page, answer: 'id title dietItemsPicUrl createTime content' },
  'GET /app/healthyDiet/:id': { answer: 'id title dietItemsPicUrl createTime content' },
}
