import type { Calls } from '../../listen.ts'

export const calls: Calls = {
  'GET /app/userMessage/unreadCount': {},
  'GET /app/userMessage/list': { query: { pageNum: 'number', pageSize: 'number', readStatus: 'text' } },
  'POST /app/userMessage/read/:id': {},
  'POST /app/userMessage/readAll': {},
}
