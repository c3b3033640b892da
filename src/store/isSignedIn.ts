import { store } from './'

/** Whether there is a session and its user is known; right after a sign-in only the token is. */
export const isSignedIn = () => Boolean(store.token) && Object.keys(store.userInfo).length > 0
