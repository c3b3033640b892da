import { request } from './request'

/** Signs a participant in, who brought so many people. */
export const scanSignUp = (data: { signupId?: string, signUpCount: number }) =>
  request({ url: '/app/communityActivity/scanSignUp', method: 'post', data })
