import { nextTick } from 'vue'

/** Brings the first field into view that isn't right. */
export async function showMistake(form?: HTMLElement | null) {
  await nextTick()
  form?.querySelector('.van-field__error-message')?.closest('.van-field')?.scrollIntoView({ block: 'center', behavior: 'smooth' })
}
