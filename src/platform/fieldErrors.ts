/** Connects a field with the error message below it, so that screen readers read the message out. */

/** The elements in which the user fills in a field. */
const controls = 'input.van-field__control, textarea, .choose-field, [role=group], [role=radiogroup], input, [tabindex="0"], button'

/** Returns the element in which a field is filled in. A field that opens a list is a button as a whole. */
export const controlOf = (field: Element) =>
  field.matches('[role=button]') ? field as HTMLElement : field.querySelector<HTMLElement>(`.van-field__value :is(${controls})`)

let count = 0

export function markFieldInvalid(message: Element) {
  message.id ||= `mistake-${++count}`
  const field = message.closest('.van-field')
  const control = field && controlOf(field) // the field may have been removed since
  control?.setAttribute('aria-invalid', 'true')
  control?.setAttribute('aria-describedby', message.id)
}

export function markFieldValid(field: Element) {
  const control = controlOf(field)
  control?.removeAttribute('aria-invalid')
  control?.removeAttribute('aria-describedby')
}
