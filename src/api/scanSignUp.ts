import { request } from './request'

/** Signs in a participant of an activity, with the number of people who came along. */
export const scanSignUp = (data: { signupId?: string, signUpCount: number }) =>
  request({ url: '/app/communityActivity/scanSignUp', method: 'post', data })
