import type { Calls } from '../../listen.ts'

const search = { pageNum: 'number', pageSize: 'number', keyword: 'text' } as const

export const calls: Calls = {
  'GET /app/community/monitor/groupList': { query: search },
  'GET /app/school/monitor/groupList': { query: search },
  'GET /app/monitor/stream/flv/:deviceCode': {},
}
