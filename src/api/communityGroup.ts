/*
 * Reads the interest groups of a community and their topics, page by page, and sets or removes a
 * like on a topic.
 */
import type { PageRequest } from '@/composables/usePagedRows'
import { path, request, requestData, requestPage } from './request'

/** An interest group of a community. */
export interface CommunityGroup {
  id: string
  groupName: string
  coverImageUrl: string
}

/**
 * Only `id` has a known type. All other fields are `unknown`, so a page must check or convert them
 * before use.
 */
export interface GroupTopic {
  id: string
  [field: string]: unknown
}

const base = '/app/communityGroup'

export const queryGroupPageList = (params: PageRequest & { communityId: string | number }) =>
  requestPage<CommunityGroup>({ url: `${base}/queryGroupPageList`, params })
export const listGroupTopics = (params: PageRequest & {
  communityGroupId?: string
  communityId?: string | number
  myJoin?: string
  groupName?: string
}) => requestPage<GroupTopic>({ url: `${base}/list`, params })
export const getGroupInfo = (id: string) => requestData<CommunityGroup>({ url: path`/app/communityGroup/getGroupInfo/${id}` })
export const likeGroupTopic = (topicId: string) => request({ url: `${base}/like`, method: 'post', data: { topicId } })
/**
 * Takes the like back at the same address, but with the topic in the path, not in the body.
 */
export const unlikeGroupTopic = (topicId: string) => request({ url: path`/app/communityGroup/like/${topicId}`, method: 'delete' })
