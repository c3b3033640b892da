import { onScopeDispose, ref, watch } from 'vue'
import { createEvents } from '@/platform/events'
import { lifecycle } from '@/platform/lifecycle'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { debounce } from '@/platform/timers'
import { store } from '@/store'
import { isSameValue } from '@/utils/sameValue'
import { asRecord } from '@/utils/shapes'

/** What a field was before somebody changed it, and what it is now. */
type Change = [before: unknown, now: unknown]

export type Draft = Pick<ReturnType<typeof useDraft>, 'restored' | 'drop'>

interface Kept {
  changes: Record<string, Change>
  /** It went out as it stands, and nobody knows whether it has arrived. */
  isSent?: boolean
}

interface DraftOptions {
  isPrivate?: (field: string) => boolean
  stored?: boolean
  reused?: boolean
}

/** Where open forms hear that what they have sent has arrived after all. Each answers whether it still says that. */
const open = createEvents<Record<string, () => boolean>>()

/** What went out from there has arrived, and leaves its form, unless somebody has changed it since. Answers whether it has left. */
export function endDraft(key = '') {
  const { isSent = false } = asRecord<Kept>(getStorage(key))
  const forms = open.emit(key)
  if (isSent) removeStorage(key)
  return forms.length ? forms.includes(true) : isSent
}

const copy = (value: unknown) => value === undefined ? value : JSON.parse(JSON.stringify(value)) as unknown
const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

/**
 * Keeps what somebody changes in a long form until it has been sent: over a failed send and a restart.
 * Everybody who uses the phone has drafts of their own. Fields that the form no longer knows stay away, and so do those too
 * private to lie open on a phone. In the form of a record that is `stored`, what others have changed since holds. A form that is
 * `reused` stays open after it has been sent, and is filled in again.
 */
export function useDraft<Form extends object>(
  name: string, form: Form, { isPrivate = () => false, stored = false, reused = false }: DraftOptions = {},
) {
  const key = `draft:${store.userInfo.userId ?? ''}:${name}`
  const initial = copy(form) as Record<string, unknown>
  const { changes = {}, isSent: wasSent = false } = asRecord<Kept>(getStorage(key))
  const kept = Object.entries(changes)
    .filter(([field, [before, now]]) => field in form && !isSame(now, initial[field]) && (!stored || isSameValue(before, initial[field])))
  Object.assign(form, Object.fromEntries(kept.map(([field, [, now]]) => [field, now])))

  const restored = ref(kept.length > 0)

  let isSent = wasSent
  const hasArrived = ref(false)
  const hearNoMore = open.on(key, () => (hasArrived.value = isSent))
  onScopeDispose(hearNoMore)

  let isKept = true
  function keep() {
    if (isKept) return
    isKept = true
    const changes = Object.entries(form)
      .filter(([field, now]) => !isPrivate(field) && !isSame(initial[field], now))
      .map(([field, now]) => [field, [initial[field], now]])
    if (changes.length) setStorage(key, { changes: Object.fromEntries(changes), isSent })
    else removeStorage(key)
  }
  const keepSoon = debounce(keep, 300)
  const { stop } = watch(() => form, () => {
    isKept = isSent = hasArrived.value = false
    keepSoon()
  }, { deep: true })
  // Who leaves right after the last letter finds that one too.
  onScopeDispose(keep)
  onScopeDispose(lifecycle.on('hide', keep))

  function markSent(now: boolean) {
    isKept = false
    isSent = now
    keep()
  }

  return {
    key,
    /** The entries go out as they stand. */
    send: () => markSent(true),
    /** The service has refused them, or the user didn't want them sent: they are the form's again. */
    takeBack: () => markSent(false),
    /** What stands in the form is known to have arrived, though its sending seemed to have failed. */
    hasArrived,
    /** Changes are in the form that nobody has made since it was opened. */
    get restored() {
      return restored.value
    },
    /** Gives them up. */
    drop() {
      Object.assign(form, Object.fromEntries(kept.map(([field]) => [field, copy(initial[field])])))
      restored.value = false
    },
    /** Once the form has been sent. Who has left it meanwhile may have opened it again, and must not send the same there. */
    forget() {
      if (!reused) {
        stop()
        hearNoMore()
      }
      restored.value = false
      isKept = true
      if (stored) Object.assign(initial, copy(form))
      if (isSent) endDraft(key)
      else removeStorage(key)
    },
  }
}
