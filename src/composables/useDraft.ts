import { onScopeDispose, ref, watch } from 'vue'
import { createEvents } from '@/platform/events'
import { lifecycle } from '@/platform/lifecycle'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { debounce } from '@/platform/timers'
import { store } from '@/store'
import { isSameValue } from '@/utils/sameValue'
import { asRecord } from '@/utils/shapes'

/** A field's value before the user changed it, and its value now. */
type Change = [before: unknown, now: unknown]

export type Draft = Pick<ReturnType<typeof useDraft>, 'restored' | 'drop'>

interface Kept {
  changes: Record<string, Change>
  /** The entries have been sent as they stand, and nobody knows yet whether they have arrived. */
  isSent?: boolean
}

interface DraftOptions {
  isPrivate?: (field: string) => boolean
  stored?: boolean
  reused?: boolean
}

/** Tells open forms that their entries have arrived. Each form returns whether it still holds these entries. */
const open = createEvents<Record<string, () => boolean>>()

/** Removes a draft that has arrived, unless its form has been changed since. Returns whether it is gone. */
export function endDraft(key = '') {
  const { isSent = false } = asRecord<Kept>(getStorage(key))
  const forms = open.emit(key)
  if (isSent) removeStorage(key)
  return forms.length ? forms.includes(true) : isSent
}

const copy = (value: unknown) => value === undefined ? value : JSON.parse(JSON.stringify(value)) as unknown
const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

/**
 * Stores the changes in a long form on the phone until they have been sent, so that they outlive a failure, an expired session and a
 * restart. Each user has their own drafts. Fields that are too private for that aren't stored. In the form of a `stored` record a
 * field that others have changed since shows their value. A `reused` form stays open after it has been sent, and is filled in again.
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
  // The user may leave right after the last letter.
  onScopeDispose(keep)
  onScopeDispose(lifecycle.on('hide', keep))

  function markSent(now: boolean) {
    isKept = false
    isSent = now
    keep()
  }

  return {
    key,
    /** The entries are being sent. */
    send: () => markSent(true),
    /** The entries haven't been sent after all: the service has refused them, or the user has changed their mind. */
    takeBack: () => markSent(false),
    /** The form's entries have arrived, though their sending seemed to fail. */
    hasArrived,
    /** The form holds changes from an earlier visit. */
    get restored() {
      return restored.value
    },
    /** Takes these changes back. */
    drop() {
      Object.assign(form, Object.fromEntries(kept.map(([field]) => [field, copy(initial[field])])))
      restored.value = false
    },
    /** The form has been sent. If the user has opened it again meanwhile, it tells them there that it has arrived. */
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
