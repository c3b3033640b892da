import { onScopeDispose, watch } from 'vue'
import { lifecycle } from '@/platform/lifecycle'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { debounce } from '@/platform/timers'
import { store } from '@/store'

/**
 * Keeps what somebody types into a long form until it has been sent: over a failed send, an expired session, a restart.
 * Everybody who uses the phone has drafts of their own. Fields that the form no longer knows stay away, and so do those too
 * private to lie open on a phone.
 */
export function useDraft<Form extends object>(name: string, form: Form, isPrivate = (_field: string) => false) {
  const key = `draft:${store.userInfo.userId ?? ''}:${name}`
  const kept = getStorage<Partial<Form>>(key) || {}
  const known = Object.entries(kept).filter(([field]) => field in form)
  Object.assign(form, Object.fromEntries(known))

  let isKept = true
  function keep() {
    if (!isKept) setStorage(key, Object.fromEntries(Object.entries(form).filter(([field]) => !isPrivate(field))))
    isKept = true
  }
  const keepSoon = debounce(keep, 300)
  const { stop } = watch(() => form, () => {
    isKept = false
    keepSoon()
  }, { deep: true })
  // Who leaves right after the last letter finds that one too.
  onScopeDispose(keep)
  onScopeDispose(lifecycle.on('hide', keep))

  return {
    restored: known.length > 0,
    /** Once the form has been sent. */
    forget() {
      stop()
      isKept = true
      removeStorage(key)
    },
  }
}
