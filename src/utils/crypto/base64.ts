export const toBase64 = (bytes: Uint8Array) => btoa(Array.from(bytes, byte => String.fromCharCode(byte)).join(''))

/** Reads the alphabet of web addresses too, with or without padding; fails on what can't be Base64. */
export function fromBase64(text: string) {
  const letters = text.trim().replaceAll('-', '+').replaceAll('_', '/').replace(/=+$/, '')
  const binary = atob(letters)
  const bytes = new Uint8Array(binary.length)
  // A picture would take seconds by a function that is called for each letter.
  for (let place = 0; place < bytes.length; place++) bytes[place] = binary.charCodeAt(place)
  return bytes
}
