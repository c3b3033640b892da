import type { Status } from '@/utils/statusTable'
import { useDictLabels } from './useDictLabels'

/** How something stands: in the service's words, as soon as they are here, and in the colour of our own table. */
export function useDictStatus(type: string, statusOf: (code: unknown) => Status) {
  const labelOf = useDictLabels(type)
  return (code?: string): Status => {
    const { text, color } = statusOf(code)
    return { text: labelOf(code) ?? text, color }
  }
}
