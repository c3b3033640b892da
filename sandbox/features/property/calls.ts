import type { Calls } from '../../listen.ts'

const page = { pageNum: 'number', pageSize: 'number' } as const
const skill = {
  categoryId: 'id', categoryName: 'text', proficiencyType: 'text', workExperience: 'number', serviceDate: 'text', serviceDateArray: 'list',
  serviceTime: 'text', serviceRange: 'text', isOwn: 'text', phone: 'text', certificate: 'text', remark: 'text', communityId: 'id',
} as const

export const calls: Calls = {
  'GET /app/communityAnnualSummary/getByYear': { query: { year: 'number', communityId: 'id' } },
  'GET /app/communityAnnualSummary/:id': {},
  'GET /app/communityQuarterlyDetail/list': { query: { ...page, year: 'number', communityId: 'id' } },
  'GET /app/communityQuarterlyDetail/:id': {},

  'GET /app/communityServiceHotline/list': { query: { communityId: 'id' } },

  'GET /app/trusteeshipContract/list': { query: page },
  'POST /app/trusteeshipContract': {
    body: {
      houseId: 'id', communityId: 'id', communityName: 'text', doorNumber: 'text', trusteeshipType: 'text', startDate: 'text', endDate: 'text',
    },
  },
  'PUT /app/trusteeshipContract': { body: { id: 'id', status: 'number', cancelReason: 'text' } },

  'GET /app/userSkill/list': { query: page },
  'GET /app/userSkill/categoryList': {},
  'GET /app/userSkill/:id': {},
  'POST /app/userSkill': { body: skill },
  'PUT /app/userSkill': { body: skill, whole: true },
  'DELETE /app/userSkill/:id': {},
  'GET /app/skillCategory/:id': {},
}
