import { nextTick } from 'vue'
import { controlOf } from '@/platform/fieldErrors'

/** Scrolls to the first field with a mistake and focuses it, so that a screen reader reads the message. */
export async function focusFirstError(form: Element | null = document.querySelector('.page.top')) {
  await nextTick()
  const field = form?.querySelector('.van-field__error-message')?.closest('.van-field')
  if (!field) return
  const control = controlOf(field)
  // If the field is a group of options, the first option gets the focus.
  const place = control?.matches('[role=group]') ? control.querySelector('button') : control
  place?.focus({ preventScroll: true })
  field.scrollIntoView({ block: 'center', behavior: 'smooth' })
}
