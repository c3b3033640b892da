/*
 * Combines the context's data and the session's actions into one Pinia store.
 */
import { defineStore } from 'pinia'
import { createContext } from './context'
import { createSession } from './session'

export const useGlobalStore = defineStore('global', () => {
  const context = createContext()
  return { ...context, ...createSession(context) }
})
