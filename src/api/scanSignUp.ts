import { request } from './request'

const base = '/app/communityActivity'

/** Signs a participant in, who brought so many people. */
export const scanSignUp = (data: { signupId?: string, signUpCount: number }) =>
  request({ url: `${base}/scanSignUp`, method: 'post', data })
