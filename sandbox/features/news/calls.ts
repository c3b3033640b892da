import type { Calls } from '../../callSpec.ts'

const page = { pageNum: 'number', pageSize: 'number' } as const

export const calls: Calls = {
  'GET /app/communityNews/list': {
    query: { ...page, newsType: 'text', communityId: 'id', activityType: 'number' },
    answer: 'id title coverImageUrl publishTime',
  },
  'GET /app/communityNews/:id': { answer: 'id communityName title content coverImageUrl publishTime' },
  'GET /app/neighborhoodNews/list': {
    query: { ...page, newsType: 'text', neighborhoodId: 'id' },
    answer: 'id title coverImageUrl publishTime',
  },
  'GET /app/neighborhoodNews/:id': { answer: 'id communityName title content coverImageUrl publishTime' },
}
