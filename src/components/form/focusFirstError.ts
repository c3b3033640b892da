/*
 * Scrolls to the first field with an error message and focuses its control, or the first button of
 * a group. It waits a tick first, so that Vue has rendered the messages.
 */
import { nextTick } from 'vue'
import { controlOf } from '@/platform/fieldErrors'

export async function focusFirstError(form: Element | null = document.querySelector('.page.top')) {
  await nextTick()
  const field = form?.querySelector('.van-field__error-message')?.closest('.van-field')
  if (!field) return
  const control = controlOf(field)
  const place = control?.matches('[role=group]') ? control.querySelector('button') : control
  // Without `preventScroll` the browser would jump to the control at once, and the smooth scroll
  // would be lost.
  place?.focus({ preventScroll: true })
  field.scrollIntoView({ block: 'center', behavior: 'smooth' })
}
