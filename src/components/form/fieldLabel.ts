/** The label of the field around a tapped element. The picker that opens has it as its title. */
export const fieldLabel = ({ currentTarget }: Event) =>
  (currentTarget as Element).closest('.van-field')?.querySelector('.van-field__label')?.textContent ?? ''
