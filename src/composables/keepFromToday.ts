import { computed } from 'vue'
import { useToday } from './useToday'

/**
 * Returns the day that a form shows: the day that the user has chosen, or today. If the chosen day is over, it is also today, since a draft
 * may be old, and a form may stay open after midnight.
 */
export function keepFromToday<Name extends string>(form: Record<Name, string>, name: Name) {
  const today = useToday()
  return computed({ get: () => form[name] > today.value ? form[name] : today.value, set: day => void (form[name] = day) })
}
