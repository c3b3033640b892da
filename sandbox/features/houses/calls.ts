import type { Calls } from '../../listen.ts'

const application = {
  communityId: 'id', communityName: 'text', doorNumber: 'text', authName: 'text', identity: 'text', isDefault: 'text', authPhone: 'text',
  smsCode: 'text', houseId: 'id', isTemporaryParking: 'any',
} as const
const review = { pageNum: 'number', pageSize: 'number', isOwner: 'number', completeFlag: 'number' } as const

export const calls: Calls = {
  'GET /app/userHouseInfo/myList': { query: { approvalStatus: 'text', isUnbind: 'number' } },
  'POST /app/userHouseInfo': { body: application },
  'PUT /app/userHouseInfo': { body: { ...application, id: 'id' }, whole: true },
  'PUT /app/userHouseInfo/updateDefaultHouse': { body: { id: 'id', isDefault: 'text' } },
  'GET /app/userHouseInfo/cancel': { query: { id: 'id' } },
  'DELETE /app/userHouseInfo/:id': {},
  'GET /app/userHouseInfo/memberList': { query: { houseId: 'id', isUnbind: 'number', approvalStatus: 'text' } },
  'GET /app/userHouseInfo/houseList': { query: review },
  'GET /app/userHouseInfo/queryCheckListForOwner': { query: review },
  'GET /app/userHouseInfo/:id': {},
  'POST /app/userHouseInfo/houseCheckSubmit': { body: { id: 'id', approvalStatus: 'text', approvalReason: 'text' }, whole: true },
}
