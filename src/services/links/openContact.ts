import { dial } from '@/platform/phone'
import { decodeText, parseUrl } from '@/utils/urlQuery'

/** Opens a phone number or an e-mail address. Returns false if the text is neither. */
export function openContact(target: string) {
  const { protocol = '', pathname = '', href = '' } = parseUrl(target) ?? {}
  if (protocol === 'tel:') void dial(decodeText(pathname))
  else if (/^(mailto|sms):$/.test(protocol)) location.href = href
  else return false
  return true
}
