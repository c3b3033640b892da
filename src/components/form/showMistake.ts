import { nextTick } from 'vue'
import { controlOf } from '@/platform/mistakes'

/** Leads to the first field that isn't right: it comes into view and takes the focus, which tells those who listen what is wrong. */
export async function showMistake(form: Element | null = document.querySelector('.page.top')) {
  await nextTick()
  const field = form?.querySelector('.van-field__error-message')?.closest('.van-field')
  if (!field) return
  const control = controlOf(field)
  // Of several choices the first one.
  const place = control?.matches('[role=group]') ? control.querySelector('button') : control
  place?.focus({ preventScroll: true })
  field.scrollIntoView({ block: 'center', behavior: 'smooth' })
}
