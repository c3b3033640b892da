/*
 * Gets the verification code out of scanned or typed text, which may be the bare code or a URL.
 */
import { decodeText, parseQueryString } from '@/utils/urlQuery'

export function readVerifyCode(text = '') {
  const code = decodeText(text.trim()).trim()
  if (!code.includes('?')) return code
  const query = [...parseQueryString(code.split('?')[1])]
  // The first matching key in the query wins; a URL without one gives an empty string.
  return query.find(([key]) => key === 'verifyCode' || key === 'code')?.[1] ?? ''
}
