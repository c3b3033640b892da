/** Returns false if the phone can't vibrate. */
export const vibrate = (ms: number) => Boolean(navigator.vibrate?.(ms))
