import { dictUtil } from '@/api/dictUtil'
import type { Status } from '@/utils/statusTable'

/** Returns a function that finds the text and the colour of a status. If the server's dictionary has loaded, the text comes from there. */
export function useDictStatus(type: string, statusOf: (code: unknown) => Status) {
  return (code?: string): Status => {
    const { text, color } = statusOf(code)
    return { text: dictUtil.findLabel(type, code) ?? text, color }
  }
}
