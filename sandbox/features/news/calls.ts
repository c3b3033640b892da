import type { Calls } from '../../listen.ts'

const page = { pageNum: 'number', pageSize: 'number' } as const

export const calls: Calls = {
  'GET /app/communityNews/list': { query: { ...page, newsType: 'text', communityId: 'id', activityType: 'number' } },
  'GET /app/communityNews/:id': {},
  'GET /app/neighborhoodNews/list': { query: { ...page, newsType: 'text', neighborhoodId: 'id' } },
  'GET /app/neighborhoodNews/:id': {},
}
