import { store } from './'

/** Right after a sign-in, the app has only the token, so this returns false until the user's data has loaded. */
export const isSignedIn = () => Boolean(store.token) && Object.keys(store.userInfo).length > 0
