/*
 * Passes tel:, mailto: and sms: targets on to the phone, and returns false for others so that
 * callers can open them differently.
 */
import { dial } from '@/platform/phone'
import { decodeText, parseUrl } from '@/utils/urlQuery'

export function openContact(target: string) {
  const { protocol = '', pathname = '', href = '' } = parseUrl(target) ?? {}
  if (protocol === 'tel:') void dial(decodeText(pathname))
  else if (/^(mailto|sms):$/.test(protocol)) location.href = href
  else return false
  return true
}
