import type { PageRequest } from '@/composables/usePagedRows'
import { requestPage } from './request'

/** Something that a resident has photographed for the property to see to. */
export interface SnapshotReport {
  id: string | number
  description?: string
  /** Addresses joined by commas. */
  mediaFileUrl?: string
  createTime?: string
  /** A value of the dictionary "snapshot_status". */
  status: string
}

/** Everybody's reports in a community. */
export const listCommunitySnapshots = (params: PageRequest & { communityId: string | number }) =>
  requestPage<SnapshotReport>({ url: '/app/userCommunitySnapshot/communityList', params })
