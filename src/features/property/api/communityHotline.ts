/*
 * Fetches the service numbers of one community, in named groups whose list of entries may be
 * missing.
 */
import { requestList } from '@/api/request'

export interface HotlineGroup {
  name: string
  list?: HotlineEntry[]
}

export interface HotlineEntry {
  label: string
  /** The number may contain "-". */
  mobile: string
}

export const listServiceHotlines = (communityId: string) =>
  requestList<HotlineGroup>({ url: '/app/communityServiceHotline/list', params: { communityId } })
