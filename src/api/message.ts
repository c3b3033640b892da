import { requestData } from './request'

/** A notice to the user. */
export interface UserMessage {
  id: string
  title?: string
  content?: string
  createTime: string
  /** "0" unread, "1" read. */
  readStatus: string
  /** The page of the app, the web address or the single sign-on that the message opens. */
  path?: string
  /** The outside site's id for a single sign-on. */
  appId?: string
}

export async function getUnreadCount() {
  const data = await requestData<{ unreadCount?: number }>({ url: '/app/userMessage/unreadCount' })
  return data?.unreadCount ?? 0
}
