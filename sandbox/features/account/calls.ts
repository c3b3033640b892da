import type { Calls } from '../../listen.ts'

const member = { name: 'text', phone: 'text', relation: 'text', avatar: 'text' } as const

export const calls: Calls = {
  'GET /app/coupon/center/list': {},
  'POST /app/coupon/receive/:templateId': { body: { requestId: 'text' } },
  'GET /app/userFamilyMember/list': { query: { delFlag: 'text' } },
  'POST /app/userFamilyMember': { body: member },
  'PUT /app/userFamilyMember': { body: { ...member, id: 'id' } },
  'DELETE /app/userFamilyMember/:id': {},
  'GET /app/userInvite/info': {},
  'GET /app/userInvite/page': { query: { pageNum: 'number', pageSize: 'number' } },
  'POST /app/userInvite/bind': { body: { inviteCode: 'text' } },
}
