import { dial } from '@/platform/phone'
import { decodeText, parseUrl } from '@/utils/urlQuery'

/** Opens a link to a phone number, a text message or an e-mail. Returns false if it is another link. */
export function openContact(target: string) {
  const { protocol = '', pathname = '', href = '' } = parseUrl(target) ?? {}
  if (protocol === 'tel:') void dial(decodeText(pathname))
  else if (/^(mailto|sms):$/.test(protocol)) location.href = href
  else return false
  return true
}
