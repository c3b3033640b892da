import type { Calls } from '../../listen.ts'

const page = { pageNum: 'number', pageSize: 'number' } as const

export const calls: Calls = {
  'GET /app/ballotVoteConfig/list': { query: { ...page, communityId: 'id' } },
  'GET /app/ballotVoteConfig/:id': {},
  'POST /app/ballotVoteConfig': { body: { id: 'id', selectedResult: 'list' } },

  'GET /app/community/propertyRankingWithCurrent': { query: { ...page, communityId: 'id' } },
  'POST /app/community/rateProperty': { body: { communityId: 'text', communityName: 'text', propertyName: 'text', rating: 'number' } },

  'GET /app/communityQuestionnaire/list': { query: { ...page, communityId: 'id', enabled: 'text' } },
}
