import { createPinia } from 'pinia'
import { useGlobalStore } from './modules/global'

export const pinia = createPinia()

/** The signed-in user with their houses, communities and menus. All parts of the app use it. */
export const store = useGlobalStore(pinia)
