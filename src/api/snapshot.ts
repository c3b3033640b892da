import type { PageRequest } from '@/composables/usePagedRows'
import { path, request, requestPage, requestRecord, type Quietly } from './request'

/** What a resident says about a problem. */
export interface SnapshotDraft {
  /** Pictures: the ids of their files joined by commas. */
  mediaFile?: string
  description?: string
  communityId?: string | number
  communityName?: string
}

/** Something that a resident has photographed for the property to see to. */
export interface SnapshotReport extends SnapshotDraft {
  id: string | number
  userId: string | number
  /** The pictures' addresses, joined by commas. */
  mediaFileUrl?: string
  createTime?: string
  /** A value of the dictionary "snapshot_status"; "0" waits for the property. */
  status: string
  /** The property's answer: what it said first, its pictures, and what came of it. */
  solution?: string
  handlingId?: string
  handlingSituation?: string
}

const url = '/app/userCommunitySnapshot'

/** Everybody's reports in a community. */
export const listCommunitySnapshots = (params: PageRequest & { communityId: string | number }) =>
  requestPage<SnapshotReport>({ url: `${url}/communityList`, params })
export const listMySnapshots = (params: PageRequest, quietly?: Quietly) =>
  requestPage<SnapshotReport>({ url: `${url}/list`, params, ...quietly })
export const getSnapshot = (id: string | number) => requestRecord<SnapshotReport>({ url: path`/app/userCommunitySnapshot/${id}` })

export const createSnapshot = (data: SnapshotDraft) => request({ url, method: 'post', data: { id: null, ...data } })
export const updateSnapshot = (data: SnapshotReport) => request({ url, method: 'put', data })
export const deleteSnapshot = (id: string | number) => request({ url: path`/app/userCommunitySnapshot/${id}`, method: 'delete' })
