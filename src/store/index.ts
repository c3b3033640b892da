import { createPinia } from 'pinia'
import { useGlobalStore } from './modules/global'

export const pinia = createPinia()

/** The session and the user's context, for components and modules alike. */
export const store = useGlobalStore(pinia)
