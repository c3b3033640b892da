import type { Calls } from '../../listen.ts'

const page = { pageNum: 'number', pageSize: 'number' } as const
const propertyFeedback = {
  showType: 'text', communityId: 'id', communityName: 'text', address: 'text', repairType: 'text', repairTypeName: 'text', description: 'text',
  mediaFile: 'text', voiceFile: 'text', appointmentTime: 'text', phone: 'text',
} as const
const neighborhoodFeedback = {
  communityName: 'text', neighborhoodId: 'id', feedbackType: 'text', feedbackTypeName: 'text', description: 'text', mediaFile: 'text',
  showType: 'text', phone: 'text',
} as const
const snapshot = { id: 'id', communityId: 'id', communityName: 'text', mediaFile: 'text', description: 'text' } as const

export const calls: Calls = {
  'GET /app/userCommunityFeedback/myList': { query: { ...page, showType: 'number', repairProgress: 'text' } },
  'GET /app/userCommunityFeedback/checkList': { query: { ...page, showType: 'number', repairProgress: 'text' } },
  'GET /app/userCommunityFeedback/communityWorkerList': { query: { communityId: 'id' } },
  'GET /app/userCommunityFeedback/cancel': { query: { id: 'id' } },
  'GET /app/userCommunityFeedback/:id': {},
  'POST /app/userCommunityFeedback': { body: propertyFeedback },
  'PUT /app/userCommunityFeedback': {
    body: {
      ...propertyFeedback, repairMethod: 'text', isAssign: 'text', assignUserId: 'id', assignUserName: 'text', isComplete: 'id',
      repairFeedback: 'text', repairFeedbackFile: 'text',
    },
    whole: true,
  },
  'POST /app/userCommunityFeedback/evaluate': { body: { evaluateStar: 'number' }, whole: true },

  'POST /app/neighborhoodFeedback/save': { body: { ...neighborhoodFeedback, isComplete: 'id' }, whole: true },
  'GET /app/neighborhoodFeedback/myList': { query: { ...page, showType: 'number' } },
  'GET /app/neighborhoodFeedback/:id': {},

  'GET /app/userCommunitySnapshot/communityList': { query: { ...page, communityId: 'id' } },
  'GET /app/userCommunitySnapshot/list': { query: page },
  'GET /app/userCommunitySnapshot/:id': {},
  'POST /app/userCommunitySnapshot': { body: snapshot },
  'PUT /app/userCommunitySnapshot': { body: snapshot, whole: true },
  'DELETE /app/userCommunitySnapshot/:id': {},
}
