/*
 * Fetches the user's own invitation code and counts in one call, and the people they invited page
 * by page. Names and pictures are optional in both answers, so a caller must cope without them.
 */
import { requestData, requestPage, type PageRequest } from '@/api/request'

interface Person {
  nickName?: string
  userName?: string
  /** The id of a file. */
  avatar?: string
}

export interface UserInviteInfo extends Person {
  inviteCode?: string
  inviteQrContent?: string
  inviteUserCount?: number
  todayInviteUserCount?: number
  yesterdayInviteUserCount?: number
}

export interface UserInvitee extends Person {
  userId: string
  inviteBindTime?: string
}

export const getInviteInfo = () => requestData<UserInviteInfo>({ url: '/app/userInvite/info' })
export const listInvitees = (params: PageRequest) => requestPage<UserInvitee>({ url: '/app/userInvite/page', params })
