import { requestData, requestPage, type PageRequest } from '@/api/request'

interface Person {
  nickName?: string
  userName?: string
  /** The id of a file. */
  avatar?: string
}

/** The user's invitation code, and how many people have used it. */
export interface UserInviteInfo extends Person {
  inviteCode?: string
  /** The content of the QR code. */
  inviteQrContent?: string
  inviteUserCount?: number
  todayInviteUserCount?: number
  yesterdayInviteUserCount?: number
}

/** A person who has used the user's invitation code. */
export interface UserInvitee extends Person {
  userId: string
  inviteBindTime?: string
}

export const getInviteInfo = () => requestData<UserInviteInfo>({ url: '/app/userInvite/info' })
export const listInvitees = (params: PageRequest) => requestPage<UserInvitee>({ url: '/app/userInvite/page', params })
