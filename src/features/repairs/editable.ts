import { store } from '@/store'
import type { SnapshotReport } from './api/snapshot'

/** A report is its author's to change until the property takes it up; a new one always is. */
export const isEditable = (report?: SnapshotReport) =>
  !report || (report.userId === store.userInfo.userId && report.status === '0')
