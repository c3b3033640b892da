import type { Calls } from '../../callSpec.ts'

export const calls: Calls = {
  'GET /app/videoManage/list': { query: { pageNum: 'number', pageSize: 'number' }, answer: 'videoTitle videoCoverUrl videoSourceUrl' },
}
