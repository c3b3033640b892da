/**
 * Finds the label of the field around the element that handles the event, without a colon at its
 * end. Call it during the event, since `currentTarget` is null afterwards.
 */
export const fieldLabel = ({ currentTarget }: Event) =>
  (currentTarget as Element).closest('.van-field')?.querySelector('.van-field__label')?.textContent?.replace(/:$/, '') ?? ''
