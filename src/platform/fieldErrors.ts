/**
 * Links a mistake's message to the control of its field through ARIA attributes, so that screen
 * readers can announce it, and removes the link once the field is valid.
 */
const controls = 'input.van-field__control, textarea, .choose-field, [role=group], [role=radiogroup], input, [tabindex="0"], button'

export const controlOf = (field: Element) =>
  field.matches('[role=button]') ? field as HTMLElement : field.querySelector<HTMLElement>(`.van-field__value :is(${controls})`)

let count = 0

export function markFieldInvalid(message: Element) {
  // An id that the message already has stays, because other elements may refer to it.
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
