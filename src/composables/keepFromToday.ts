import { computed } from 'vue'
import { useToday } from './useToday'

/**
 * Sets the day in a form to today until the user chooses another one. If the chosen day is over, it becomes today: a draft may be old, and
 * a form may stay open over midnight.
 */
export function keepFromToday<Name extends string>(form: Record<Name, string>, name: Name) {
  const today = useToday()
  return computed({ get: () => form[name] > today.value ? form[name] : today.value, set: day => void (form[name] = day) })
}
