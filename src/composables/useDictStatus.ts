import { dictUtil } from '@/api/dictUtil'
import type { Status } from '@/utils/statusTable'

/** The status of a record: its colour from our own table, and its text from the service's dictionary once that is loaded. */
export function useDictStatus(type: string, statusOf: (code: unknown) => Status) {
  return (code?: string): Status => {
    const { text, color } = statusOf(code)
    return { text: dictUtil.findLabel(type, code) ?? text, color }
  }
}
