import { requestData } from './request'

export const readStates = { unread: '0', read: '1' }

export interface UserMessage {
  id: string
  title?: string
  content?: string
  createTime: string
  /** One of `readStates`. */
  readStatus: string
  /** A page of the app, or a web address. */
  path?: string
  /** The id of the outside site that signs the user in. */
  appId?: string
}

export async function getUnreadCount() {
  const data = await requestData<{ unreadCount?: number }>({ url: '/app/userMessage/unreadCount' })
  return data?.unreadCount ?? 0
}
