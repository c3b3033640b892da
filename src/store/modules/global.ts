import { defineStore } from 'pinia'
import { createContext } from './context'

export const useGlobalStore = defineStore('global', () => createContext())
