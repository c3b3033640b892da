import { store } from '@/store'
import type { SnapshotReport } from './api/snapshot'

/** Authors may change their report until the property takes it up. */
export const isEditable = (report?: SnapshotReport) =>
  !report || (report.userId === store.userInfo.userId && report.status === '0')
