import { onScopeDispose, ref, watch } from 'vue'
import { lifecycle } from '@/platform/lifecycle'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { debounce } from '@/platform/timers'
import { store } from '@/store'
import { asRecord } from '@/utils/shapes'

/** What a field was before somebody changed it, and what it is now. */
type Change = [before: unknown, now: unknown]

export type Draft = Pick<ReturnType<typeof useDraft>, 'restored' | 'drop'>

const copy = (value: unknown) => value === undefined ? value : JSON.parse(JSON.stringify(value)) as unknown
const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

/**
 * Keeps what somebody changes in a long form until it has been sent: over a failed send, an expired session, a restart.
 * Everybody who uses the phone has drafts of their own. Fields that the form no longer knows stay away, and so do those too
 * private to lie open on a phone. In the form of a record that is `stored`, what others have changed since holds.
 */
export function useDraft<Form extends object>(
  name: string, form: Form, { isPrivate = () => false, stored = false }: { isPrivate?: (field: string) => boolean, stored?: boolean } = {},
) {
  const key = `draft:${store.userInfo.userId ?? ''}:${name}`
  const initial = copy(form) as Record<string, unknown>
  const kept = Object.entries(asRecord<{ changes: Record<string, Change> }>(getStorage(key)).changes ?? {})
    .filter(([field, [before, now]]) => field in form && !isSame(now, initial[field]) && (!stored || isSame(before, initial[field])))
  Object.assign(form, Object.fromEntries(kept.map(([field, [, now]]) => [field, now])))

  const restored = ref(kept.length > 0)

  let isKept = true
  function keep() {
    if (isKept) return
    isKept = true
    const changes = Object.entries(form)
      .filter(([field, now]) => !isPrivate(field) && !isSame(initial[field], now))
      .map(([field, now]) => [field, [initial[field], now]])
    if (changes.length) setStorage(key, { changes: Object.fromEntries(changes) })
    else removeStorage(key)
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
    /** Changes are in the form that nobody has made since it was opened. */
    get restored() {
      return restored.value
    },
    /** Gives them up. */
    drop() {
      Object.assign(form, Object.fromEntries(kept.map(([field]) => [field, copy(initial[field])])))
      restored.value = false
    },
    /** Once the form has been sent. */
    forget() {
      stop()
      restored.value = false
      isKept = true
      removeStorage(key)
    },
  }
}
