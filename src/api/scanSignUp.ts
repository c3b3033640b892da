import { request } from './request'

/** Reports that a participant of an activity has arrived. `signUpCount` is the number of people who came. */
export const scanSignUp = (data: { signupId?: string, signUpCount: number }) =>
  request({ url: '/app/communityActivity/scanSignUp', method: 'post', data })
