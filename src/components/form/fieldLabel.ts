/** What the field around a tapped element asks for; the picker that it opens says so too. */
export const fieldLabel = ({ currentTarget }: Event) =>
  (currentTarget as Element).closest('.van-field')?.querySelector('.van-field__label')?.textContent ?? ''
