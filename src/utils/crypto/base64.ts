export const toBase64 = (bytes: Uint8Array) => btoa(Array.from(bytes, byte => String.fromCharCode(byte)).join(''))

export function fromBase64(text: string) {
  const letters = text.trim().replaceAll('-', '+').replaceAll('_', '/').replace(/=+$/, '')
  const binary = atob(letters)
  const bytes = new Uint8Array(binary.length)
  // A callback for each letter would take seconds for a picture.
  for (let place = 0; place < bytes.length; place++) bytes[place] = binary.charCodeAt(place)
  return bytes
}
