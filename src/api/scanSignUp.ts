import { request } from './request'

/** Checks people in at an activity. `signUpCount` is the number of people who have come. */
export const scanSignUp = (data: { signupId?: string, signUpCount: number }) =>
  request({ url: '/app/communityActivity/scanSignUp', method: 'post', data })
