import { store } from './'

/** Returns the storage key for data of the signed-in user. Each user has their own. */
export const userKey = (name: string) => store.userInfo.userId ? `user:${store.userInfo.userId}:${name}` : name
