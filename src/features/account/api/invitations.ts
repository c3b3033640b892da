import { requestData, requestPage, type PageRequest } from '@/api/request'

interface Invited {
  nickName?: string
  userName?: string
  /** A file, by its id. */
  avatar?: string
}

/** Whom the user has brought in so far, and the code that does it. */
export interface UserInviteInfo extends Invited {
  inviteCode?: string
  /** What the code's picture says. */
  inviteQrContent?: string
  inviteUserCount?: number
  todayInviteUserCount?: number
  yesterdayInviteUserCount?: number
}

/** Somebody who has come by the user's code. */
export interface UserInvitee extends Invited {
  userId: string
  inviteBindTime?: string
}

export const getInviteInfo = () => requestData<UserInviteInfo>({ url: '/app/userInvite/info' })
export const listInvitees = (params: PageRequest) => requestPage<UserInvitee>({ url: '/app/userInvite/page', params })
