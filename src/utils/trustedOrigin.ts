/**
 * Reduces an entry to a lower-case origin without closing slash or default port, and gives
 * undefined when the host or port is invalid.
 */
const isLabel = (text: string) => /^[a-z0-9-]{1,63}$/.test(text) && !/^-|-$/.test(text)

function isHostname(text: string) {
  if (/^\d{1,3}(\.\d{1,3}){3}$/.test(text)) return text.split('.').every(group => Number(group) <= 255)
  return text.length <= 253 && text.split('.').every(isLabel)
}

export const defaultPorts: Record<string, number> = { 'http://': 80, 'https://': 443 }

export function normalizeTrustedOrigin(entry: unknown) {
  const [, scheme = '', host, port, slash] =
    /^(https?:\/\/)?([a-z0-9.-]+)(?::(\d+))?(\/)?$/.exec(String(entry ?? '').trim().toLowerCase()) ?? []
  if (!host || !isHostname(host) || (slash && !scheme)) return undefined
  const number = Number(port)
  if (port && (number < 1 || number > 65535)) return undefined
  return scheme + host + (port && number !== defaultPorts[scheme] ? `:${number}` : '')
}
