/** Returns the label of the tapped field. The picker of the field shows this label as its title. */
export const fieldLabel = ({ currentTarget }: Event) =>
  (currentTarget as Element).closest('.van-field')?.querySelector('.van-field__label')?.textContent ?? ''
