/** Answers false where the phone offers none. */
export const vibrate = (ms: number) => Boolean(navigator.vibrate?.(ms))
