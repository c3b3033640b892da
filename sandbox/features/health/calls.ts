import type { Calls } from '../../listen.ts'

const page = { pageNum: 'number', pageSize: 'number' } as const

export const calls: Calls = {
  'GET /app/firstAidTraining/list': { query: { ...page, trainingName: 'text' } },
  'GET /app/firstAidTraining/:id': {},
  'POST /app/firstAidTraining/register': { body: { trainingId: 'id', realName: 'text', phone: 'text' } },
  'GET /app/firstAidTraining/myRegisters': { query: { ...page, status: 'text', trainingId: 'id' } },
  'DELETE /app/firstAidTraining/cancelRegister/:id': {},
  'GET /app/firstAidKnowledge/list': { query: { ...page, category: 'text' } },
  'GET /app/firstAidKnowledge/:id': {},
  'GET /app/aedPoint/list': { query: { latitude: 'number', longitude: 'number' } },
  'GET /app/aedPoint/:id': {},
  'GET /app/medical/hospital/list': {
    query: { ...page, keyword: 'text', typeQuery: 'text', isMedicalInsuranceQuery: 'text', departmentCategoryQuery: 'text' },
  },
  'GET /app/medical/hospital/:id': {},
  'GET /app/medical/department/list': { query: { hospitalId: 'id' } },
  'GET /app/medical/schedule/week': { query: { hospitalId: 'id' } },
  'GET /app/medical/doctor/:id': {},
  'GET /app/medical/doctor/:id/week-schedules': { query: { hospitalId: 'id' } },
  'GET /app/healthyDiet/list': { query: page },
  'GET /app/healthyDiet/:id': {},
}
