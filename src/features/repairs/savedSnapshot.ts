/*
 * Guards changes to a saved snapshot report by loading it afresh and refusing once it is no longer
 * the user's to edit.
 */
import { refuseChange } from '@/api/failures'
import { toast } from '@/platform/dialogs'
import { store } from '@/store'
import { getSnapshot, snapshotStates, updateSnapshot, type SnapshotReport } from './api/snapshot'

/** Residents can change and delete their own report until the property office begins to handle it. */
export const isEditable = ({ userId, status }: SnapshotReport) => userId === store.userInfo.userId && status === snapshotStates.waiting

/**
 * Asks the server again, because a page's own copy may predate the office's first step.
 */
export async function loadEditable(id: string) {
  const latest = await getSnapshot(id)
  return isEditable(latest) ? latest : refuseChange('物业已受理，无法修改')
}

/**
 * The changes are spread last and win; fields they leave out keep the server's latest values.
 */
export const changeSnapshot = async (changes: Pick<SnapshotReport, 'id'> & Partial<SnapshotReport>) =>
  updateSnapshot({ ...await loadEditable(changes.id), ...changes })

export function isDescribed(description: string) {
  const isLongEnough = description.trim().length >= 3
  if (!isLongEnough) toast('问题描述不能少于3个字')
  return isLongEnough
}
