import { decodeText, parseQueryString } from '@/utils/urlQuery'

/** Reads a voucher's code from a typed or scanned text. It is the text itself, or stands in the query of a link. */
export function readVerifyCode(text = '') {
  const code = decodeText(text.trim()).trim()
  if (!code.includes('?')) return code
  const query = [...parseQueryString(code.split('?')[1])]
  return query.find(([key]) => key === 'verifyCode' || key === 'code')?.[1] ?? ''
}
