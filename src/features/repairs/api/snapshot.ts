import { path, request, requestPage, requestRecord, type PageRequest } from '@/api/request'
import { writeBack } from '@/utils/answer'

/** The property office hasn't begun to handle a report that is `waiting`. */
export const snapshotStates = { waiting: '0', inProgress: '1', done: '2' }

interface SnapshotDraft {
  /** The ids of the pictures' files, joined by commas. */
  mediaFile?: string
  description?: string
  communityId?: string
  communityName?: string
}

export interface SnapshotReport extends SnapshotDraft {
  id: string
  userId: string
  /** The pictures' addresses, joined by commas. */
  mediaFileUrl?: string
  createTime?: string
  /** One of `snapshotStates`. */
  status: string
  /** What the property office is going to do. */
  solution?: string
  /** The ids of the pictures that show the finished work, joined by commas. */
  handlingId?: string
  /** What the property office has done. */
  handlingSituation?: string
}

const url = '/app/userCommunitySnapshot'

export const listCommunitySnapshots = (params: PageRequest & { communityId: string }) =>
  requestPage<SnapshotReport>({ url: `${url}/communityList`, params })
export const listMySnapshots = (params: PageRequest) =>
  requestPage<SnapshotReport>({ url: `${url}/list`, params })
export const getSnapshot = (id: string) => requestRecord<SnapshotReport>({ url: path`/app/userCommunitySnapshot/${id}` })

export const createSnapshot = (data: SnapshotDraft) => request({ url, method: 'post', data: { id: null, ...data } })
export const updateSnapshot = (data: SnapshotReport) => request({ url, method: 'put', data: writeBack(data) })
export const deleteSnapshot = (id: string) => request({ url: path`/app/userCommunitySnapshot/${id}`, method: 'delete' })
