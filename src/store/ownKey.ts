import { store } from './'

/** The key under which the phone keeps something of the signed-in user's: the next one who signs in has their own. */
export const ownKey = (name: string) => store.userInfo.userId ? `user:${store.userInfo.userId}:${name}` : name
