import { createPinia } from 'pinia'
import { useGlobalStore } from './modules/global'

export const pinia = createPinia()

export const store = useGlobalStore(pinia)
