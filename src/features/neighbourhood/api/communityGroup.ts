/*
 * Wraps the server calls for community groups, for the topics in them and for the comments on
 * those topics. A group's id leads to its topics as `communityGroupId`, and a topic's id leads to
 * its comments as `topicId`. Most lists are read page by page, but the list of joined groups takes
 * no page request. New topics and comments go through `requestAccepted`, while joining, leaving
 * and liking go through `request`. No state is kept here.
 */
import { path, request, requestAccepted, requestList, requestPage, requestRecord, type PageRequest } from '@/api/request'
import { approvalStates } from '@/api/states'
import { addMissingFields } from '@/utils/shapes'

export interface CommunityGroup {
  id: string
  groupName: string
  coverImageUrl: string
  memberCount?: number
  topicCount?: number
  /** True as soon as the user has asked to join. `approvalStatus` says whether the group has agreed. */
  isJoined?: boolean
  /** One of `approvalStates`. */
  approvalStatus?: string
}

export interface JoinedGroup {
  communityGroupId: string
  groupName: string
}

export interface GroupTopic {
  id: string
  communityGroupId: string
  groupName: string
  userName: string
  /** The author's picture. In lists of topics the field is `avatar`, in a single topic it is `avatarUrl`. */
  avatar?: string
  avatarUrl?: string
  createTime?: string
  content: string
  /** The pictures' addresses, joined by commas. */
  mediaFileUrl?: string
  isLiked?: boolean
  likeCount?: number
  commentCount?: number
}

/**
 * A new topic carries file ids in `mediaFile`, whereas `GroupTopic` holds addresses in
 * `mediaFileUrl`, so one can't be copied into the other.
 */
export interface NewTopic {
  communityGroupId: string
  groupName: string
  /** The ids of the pictures' files, joined by commas. */
  mediaFile: string
  content: string
  remark: string
}

export interface TopicComment {
  id: string
  topicId: string
  avatar?: string
  nickName: string
  createTime?: string
  content: string
  isLiked?: boolean
  likeCount?: number
}

/**
 * `id` belongs to the comment and `topicId` to its topic. The other `topic` fields describe that
 * topic, so a list can show it beside the comment without loading it.
 */
export interface OwnTopicComment extends TopicComment {
  /** One of `approvalStates`. */
  approvalStatus: string
  topicAvatar?: string
  topicNickName: string
  topicContent: string
}

/**
 * Having asked to join isn't enough: while `isJoined` is true but the group hasn't approved yet,
 * the result is false. A missing `isJoined` counts as false too.
 */
export const isMember = ({ isJoined, approvalStatus }: CommunityGroup) => Boolean(isJoined) && approvalStatus === approvalStates.approved

/**
 * The addresses tagged with `path` spell this prefix out, so a change here has to be made in them
 * as well.
 */
const base = '/app/communityGroup'

export const queryGroupPageList = (params: PageRequest & { communityId: string }) =>
  requestPage<CommunityGroup>({ url: `${base}/queryGroupPageList`, params })
export const listJoinedGroups = (communityId: string) =>
  requestList<JoinedGroup>({ url: `${base}/queryJoinGroupList`, params: { communityId } })
export const getGroupInfo = (id: string) => requestRecord<CommunityGroup>({ url: path`/app/communityGroup/getGroupInfo/${id}` })
export const joinGroup = (communityGroupId: string) =>
  request({ url: `${base}/joinCommunityGroup`, method: 'post', data: { communityGroupId } })
export const leaveGroup = (id: string) => request({ url: path`/app/communityGroup/deleteGroupDel/${id}`, method: 'delete' })

export const listGroupTopics = (params: PageRequest & {
  communityGroupId?: string
  communityId?: string
  myJoin?: boolean
  groupName?: string
}) => requestPage<GroupTopic>({ url: `${base}/list`, params })
export const listMyTopics = (params: PageRequest) =>
  requestPage<GroupTopic>({ url: `${base}/myTopicList`, params })
/**
 * The requested id is passed to `addMissingFields` together with the server's record, so the
 * record isn't returned just as it came.
 */
export const getTopic = async (id: string) =>
  addMissingFields({ id }, await requestRecord<GroupTopic>({ url: path`/app/communityGroup/${id}` }))
export const addTopic = (data: NewTopic) => requestAccepted({ url: base, method: 'post', data })
/**
 * A like has no id of its own here. The topic's id identifies it, in the body when it is set and
 * in the address when it is removed.
 */
export const likeGroupTopic = (topicId: string) => request({ url: `${base}/like`, method: 'post', data: { topicId } })
export const unlikeGroupTopic = (topicId: string) => request({ url: path`/app/communityGroup/like/${topicId}`, method: 'delete' })

export const listTopicComments = (params: PageRequest & { topicId: string }) =>
  requestPage<TopicComment>({ url: `${base}/comment/list`, params })
export const listMyComments = (params: PageRequest) =>
  requestPage<OwnTopicComment>({ url: `${base}/myCommentList`, params })
export const addComment = (topicId: string, content: string) =>
  requestAccepted({ url: `${base}/comment`, method: 'post', data: { topicId, content } })
export const likeComment = (commentId: string) => request({ url: `${base}/comment/like`, method: 'post', data: { commentId } })
export const unlikeComment = (commentId: string) =>
  request({ url: path`/app/communityGroup/comment/like/${commentId}`, method: 'delete' })
