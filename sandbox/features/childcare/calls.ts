import type { Calls } from '../../listen.ts'

export const calls: Calls = {
  'GET /app/childcare/institution/:communityId': {},
  'GET /app/childcare/class/list/:id': {},
  'GET /app/childcare/teacher/list/:id': {},
  'POST /app/childcare/appointment': {
    body: {
      institutionId: 'id', parentName: 'text', parentPhone: 'text', babyAgeRange: 'text', apptDate: 'text', apptDateLabel: 'text',
      apptPeriod: 'text', userRemark: 'text', openId: 'text',
    },
  },
  'GET /app/childcare/appointment/my-list': {},
  'GET /app/childcare/appointment/:apptNo': {},
  'PUT /app/childcare/appointment/:apptNo/cancel': {},
  'POST /app/childcare/enrollment': {
    body: {
      institutionId: 'id', classId: 'text', className: 'text', packageId: 'text', babyName: 'text', babyBirthday: 'text', babyGender: 'text',
      parentName: 'text', parentPhone: 'text', remark: 'text',
    },
  },
  'GET /app/childcare/enrollment/my-list': {},
  'GET /app/childcare/enrollment/:enrollNo': {},
  'POST /app/childcare/enrollment/pay/create': { body: { enrollNo: 'text', payChannelCode: 'text', code: 'text' } },
  'GET /app/childcare/enrollment/pay/query': { query: { orderCode: 'text' } },
  'GET /app/childcare/enrollment/pay/cancelPending': { query: { orderCode: 'text' } },
}
