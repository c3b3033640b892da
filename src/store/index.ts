import { createPinia } from 'pinia'
import { useGlobalStore } from './modules/global'

export const pinia = createPinia()

/**
 * The user, and the house and community that they have chosen. Functions that begin with a word in capitals, such as `SET_userInfo`, change
 * only the data on the phone. So `LOGOUT` only makes the phone forget the user, and `LogOut` also signs them out on the server.
 */
export const store = useGlobalStore(pinia)
