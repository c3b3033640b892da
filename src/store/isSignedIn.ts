import { store } from './'

/** Whether there is a session and its user is loaded. Right after a sign-in only the token is there. */
export const isSignedIn = () => Boolean(store.token) && Object.keys(store.userInfo).length > 0
