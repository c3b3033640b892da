/*
 * Describes a paged list call and a detail call for each of two news sections. The lists leave out
 * `content` and `communityName`, which the detail calls add.
 */
import { pageFields, type Calls } from '../../callSpec.ts'

export const calls: Calls = {
  'GET /app/communityNews/list': {
    query: { ...pageFields, newsType: 'text', communityId: 'id', activityType: 'number' },
    answer: 'id title coverImageUrl publishTime',
  },
  'GET /app/communityNews/:id': { answer: 'id communityName title content coverImageUrl publishTime' },
  'GET /app/neighborhoodNews/list': {
    query: { ...pageFields, newsType: 'text', neighborhoodId: 'id' },
    answer: 'id title coverImageUrl publishTime',
  },
  'GET /app/neighborhoodNews/:id': { answer: 'id communityName title content coverImageUrl publishTime' },
}
