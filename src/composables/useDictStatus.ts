import { dictUtil } from '@/api/dictUtil'
import type { Status } from '@/utils/statusTable'

/**
 * Returns a function that finds the text and the colour of a record's status. The text comes from the server's dictionary, once that has
 * loaded. The colour is always the app's own.
 */
export function useDictStatus(type: string, statusOf: (code: unknown) => Status) {
  return (code?: string): Status => {
    const { text, color } = statusOf(code)
    return { text: dictUtil.findLabel(type, code) ?? text, color }
  }
}
