import type { Calls } from '../../listen.ts'

export const calls: Calls = {
  'GET /app/videoManage/list': { query: { pageNum: 'number', pageSize: 'number' }, answer: 'videoTitle videoCoverUrl videoSourceUrl' },
}
