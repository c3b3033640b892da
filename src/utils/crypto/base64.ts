export const toBase64 = (bytes: Uint8Array) => btoa(Array.from(bytes, byte => String.fromCharCode(byte)).join(''))

/** Reads the alphabet of web addresses too, with or without padding; fails on what can't be Base64. */
export function fromBase64(text: string) {
  const letters = text.trim().replaceAll('-', '+').replaceAll('_', '/').replace(/=+$/, '')
  return Uint8Array.from(atob(letters), letter => letter.charCodeAt(0))
}
