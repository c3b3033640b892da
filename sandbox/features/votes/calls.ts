/*
 * Describes the vote, property rating and questionnaire calls by method and path, with the fields
 * they take and answer. Nested fields stand in the same flat string as outer ones, such as
 * `content` beside `voteItemList`. The two POST calls have no `answer`, as their handlers return
 * nothing.
 */
import { pageFields, type Calls } from '../../callSpec.ts'

export const calls: Calls = {
  'GET /app/ballotVoteConfig/list': {
    query: { ...pageFields, communityId: 'id' },
    answer: 'id title introduction startTime endTime joinStatus',
  },
  'GET /app/ballotVoteConfig/:id': {
    answer: `id title introduction startTime endTime joinStatus description voteType voteCnt voteItemList content imageUrl selectedResult
      selectedCnt rate`,
  },
  'POST /app/ballotVoteConfig': { body: { id: 'id', selectedResult: 'list' } },

  'GET /app/community/propertyRankingWithCurrent': {
    query: { ...pageFields, communityId: 'id' },
    answer: 'rankingList deptName averageRating ranking currentRanking',
  },
  'POST /app/community/rateProperty': { body: { communityId: 'text', communityName: 'text', propertyName: 'text', rating: 'number' } },

  'GET /app/communityQuestionnaire/list': {
    query: { ...pageFields, communityId: 'id', enabled: 'text' },
    answer: 'id title description coverImageUrl jumpUrl',
  },
}
