import { watch } from 'vue'
import { useToday } from './useToday'

/** A day that a form asks for never lies behind: a draft may have waited, and a form may stay open over midnight. */
export function keepFromToday<Name extends string>(form: Record<Name, string>, name: Name) {
  watch(useToday(), (today) => {
    if (form[name] < today) form[name] = today
  }, { immediate: true })
}
