/*
 * Keeps users' stored data apart, as in "user:2:searchHistory"; guests share the bare name.
 */
import { store } from './'

export const userKey = (name: string) => store.userInfo.userId ? `user:${store.userInfo.userId}:${name}` : name
