import { request } from './request'

/** Checks in a participant at an activity, after staff have scanned their code. `signUpCount` is the number of people who have come. */
export const scanSignUp = (data: { signupId?: string, signUpCount: number }) =>
  request({ url: '/app/communityActivity/scanSignUp', method: 'post', data })
