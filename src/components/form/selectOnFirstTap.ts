let newlyFocused: EventTarget | null = null

/** The first tap on a number selects it, so that the next key replaces it. Further taps move the cursor. */
export const selectOnFirstTap = {
  onFocusin({ target }: FocusEvent) {
    newlyFocused = target
  },
  onClick({ target }: MouseEvent) {
    if (target === newlyFocused && target instanceof HTMLInputElement) target.select()
    newlyFocused = null
  },
  /** A letter between the digits would clear the number, so a typed letter never gets there. */
  onBeforeinput(event: Event) {
    if (/^\p{L}$/u.test((event as InputEvent).data ?? '')) event.preventDefault()
  },
}
