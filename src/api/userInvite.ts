/*
 * Posts an invite code to the server through the shared request function.
 */
import { request } from './request'

export const bindInviter = (data: { inviteCode: string }) => request({ url: '/app/userInvite/bind', method: 'post', data })
