/*
 * Prefers the dictionary's label as the text of a status; `statusOf` supplies the colour and the
 * fallback text.
 */
import { dictUtil } from '@/api/dictUtil'
import type { Status } from '@/utils/statusTable'

export function useDictStatus(type: string, statusOf: (code: unknown) => Status) {
  return (code?: string): Status => {
    const { text, color } = statusOf(code)
    return { text: dictUtil.findLabel(type, code) ?? text, color }
  }
}
