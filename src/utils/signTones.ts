/**
 * Lists the colour tones of signs, each with the same four shades. `SignTone` is derived from the
 * keys, so a tone added here becomes a valid name at once, and a removed one fails the type check
 * where it is used.
 */
export const signTones = {
  blue: { light: '#7cc4ff', deep: '#1c7fd6', soft: '#cfe7ff', tint: '#e9f4ff' },
  orange: { light: '#ffb36b', deep: '#e06c00', soft: '#ffe0c2', tint: '#fff1e3' },
  rose: { light: '#ff9fa8', deep: '#dc4a62', soft: '#ffdade', tint: '#ffeef0' },
  green: { light: '#66d6b3', deep: '#0b9774', soft: '#c6eee0', tint: '#e5f8f1' },
  violet: { light: '#b9a9ff', deep: '#7257dd', soft: '#e1dbff', tint: '#f2efff' },
  yellow: { light: '#ffd36e', deep: '#e08e00', soft: '#ffe8b3', tint: '#fff6df' },
  grey: { light: '#b7c0d0', deep: '#6c788c', soft: '#e2e6ee', tint: '#f0f2f6' },
}
export type SignTone = keyof typeof signTones
