/*
 * Lists the user's messages page by page, filtered by `readStatus`, and marks either one message
 * or all of them as read.
 */
import type { UserMessage } from '@/api/message'
import { path, request, requestPage, type PageRequest } from '@/api/request'

export const listUserMessage = (query: PageRequest & { readStatus: string }) =>
  requestPage<UserMessage>({ url: '/app/userMessage/list', params: query })

export const readMessage = (id: string) => request({ url: path`/app/userMessage/read/${id}`, method: 'post' })
export const readAllMessages = () => request({ url: '/app/userMessage/readAll', method: 'post' })
