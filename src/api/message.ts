import { requestData } from './request'

/** A notice to the user. */
export interface UserMessage {
  id: string
  title?: string
  content?: string
  createTime: string
  /** "0" unread, "1" read. */
  readStatus: string
  /** The message leads to a page of the app, a web address or a single sign-on. */
  path?: string
  /** The outside application of a single sign-on. */
  appId?: string
}

export async function getUnreadCount() {
  const data = await requestData<{ unreadCount?: number }>({ url: '/app/userMessage/unreadCount' })
  return data?.unreadCount ?? 0
}
