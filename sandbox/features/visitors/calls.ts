import type { Calls } from '../../listen.ts'

const page = { pageNum: 'number', pageSize: 'number' } as const

export const calls: Calls = {
  'POST /app/userCommunityVisitorRecord': {
    body: {
      communityId: 'id', communityName: 'text', isTemporaryParking: 'text', houseId: 'id', visitHouse: 'text', visitorName: 'text',
      visitTime: 'text', visitLicensePlate: 'text', visitReason: 'text',
    },
  },
  'GET /app/userCommunityVisitorRecord/list': { query: page },
  'GET /app/userCommunityVisitorRecord/visitorRecordByUserId': { query: { ...page, approvalStatus: 'number' } },
  'GET /app/userCommunityVisitorRecord/:id': {},
  'PUT /app/userCommunityVisitorRecord': { body: { approvalStatus: 'text', approvalReason: 'text' }, whole: true },

  'POST /app/visitorInvitation/addVisitorInvitation': {
    body: { visitorName: 'text', visitorCount: 'number', visitorReason: 'text', visitorDate: 'text', licensePlate: 'text', userHouseId: 'id' },
  },
  'GET /app/visitorInvitation/queryVisitorInvitationList': { query: page },
  'GET /app/visitorInvitation/:id': {},
}
