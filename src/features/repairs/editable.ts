/*
 * Lets a form be edited without a report, or with the user's own at status '0'.
 */
import { store } from '@/store'
import type { SnapshotReport } from './api/snapshot'

export const isEditable = (report?: SnapshotReport) =>
  !report || (report.userId === store.userInfo.userId && report.status === '0')
