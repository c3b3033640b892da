import { store } from './'

/** Whether the user is signed in and the app knows who they are. Right after a sign-in, it only has the token. */
export const isSignedIn = () => Boolean(store.token) && Object.keys(store.userInfo).length > 0
