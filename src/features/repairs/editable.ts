import { store } from '@/store'
import type { SnapshotReport } from './api/snapshot'

/** Residents can change their own report until the property office begins to handle it. */
export const isEditable = (report?: SnapshotReport) =>
  !report || (report.userId === store.userInfo.userId && report.status === '0')
