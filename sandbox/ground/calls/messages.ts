/*
 * Describes the calls that count and list a user's messages and mark one or all of them as read.
 */
import { pageFields, type Calls } from '../../callSpec.ts'

export const calls: Calls = {
  'GET /app/userMessage/unreadCount': { answer: 'unreadCount' },
  'GET /app/userMessage/list': {
    query: { ...pageFields, readStatus: 'text' },
    answer: 'id readStatus createTime title content path appId',
  },
  'POST /app/userMessage/read/:id': {},
  'POST /app/userMessage/readAll': {},
}
