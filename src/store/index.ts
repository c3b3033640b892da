import { createPinia } from 'pinia'
import { useGlobalStore } from './modules/global'

export const pinia = createPinia()

/** The session and the user's context, for all parts of the app. */
export const store = useGlobalStore(pinia)
