/*
 * Shows the later of today and the stored day, without writing today into the form.
 */
import { computed } from 'vue'
import { useToday } from './useToday'

/**
 * The comparison is one of texts, so the field must be empty or written like `today`, with the
 * year first.
 */
export function keepFromToday<Name extends string>(form: Record<Name, string>, name: Name) {
  const today = useToday()
  return computed({ get: () => form[name] > today.value ? form[name] : today.value, set: day => void (form[name] = day) })
}
