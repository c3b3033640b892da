/*
 * Describes the calls that list cameras by community and by school, both with the same paged
 * keyword search, and the stream of one device.
 */
import { pageFields, type Calls } from '../../callSpec.ts'

const search = { ...pageFields, keyword: 'text' } as const

export const calls: Calls = {
  'GET /app/community/monitor/groupList': { query: search, answer: 'community communityName monitors deviceCode deviceName headerImage' },
  'GET /app/school/monitor/groupList': { query: search, answer: 'school schoolName monitors deviceCode deviceName headerImage' },
  'GET /app/monitor/stream/flv/:deviceCode': {},
}
