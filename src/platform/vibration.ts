/**
 * Vibrates, or returns false where the browser lacks this or refuses.
 */
export const vibrate = (ms: number) => Boolean(navigator.vibrate?.(ms))
