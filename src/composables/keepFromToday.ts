import { computed } from 'vue'
import { useToday } from './useToday'

/**
 * The day that a form asks for: today, until the user chooses another. That one stays unless it lies behind: a draft may have
 * waited, and a form may stay open over midnight.
 */
export function keepFromToday<Name extends string>(form: Record<Name, string>, name: Name) {
  const today = useToday()
  return computed({ get: () => form[name] > today.value ? form[name] : today.value, set: day => void (form[name] = day) })
}
