import { dictUtil } from '@/api/dictUtil'
import type { Status } from '@/utils/statusTable'

/** How something stands: in the service's words, as soon as they are here, and in the colour of our own table. */
export function useDictStatus(type: string, statusOf: (code: unknown) => Status) {
  return (code?: string): Status => {
    const { text, color } = statusOf(code)
    return { text: dictUtil.findLabel(type, code) ?? text, color }
  }
}
