/*
 * Describes the paged list of videos with their covers and sources.
 */
import { pageFields, type Calls } from '../../callSpec.ts'

export const calls: Calls = {
  'GET /app/videoManage/list': { query: pageFields, answer: 'videoTitle videoCoverUrl videoSourceUrl' },
}
