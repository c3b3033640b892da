import { store } from './'

/** Right after a sign-in, the app only has the token. */
export const isSignedIn = () => Boolean(store.token) && Object.keys(store.userInfo).length > 0
