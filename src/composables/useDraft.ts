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

interface StoredDraft {
  changes: Record<string, Change>
  /** These entries have been sent, and the app doesn't know yet whether they have arrived. */
  isSent?: boolean
}

interface DraftOptions {
  isPrivate?: (field: string) => boolean
  stored?: boolean
  reused?: boolean
}

/** Tells open forms that their entries have arrived. Each form returns whether it still holds these entries. */
const openForms = createEvents<Record<string, () => boolean>>()

/** Removes a draft that has arrived, unless its form has been changed since. Returns whether it is gone. */
export function endDraft(key = '') {
  const { isSent = false } = asRecord<StoredDraft>(getStorage(key))
  const forms = openForms.emit(key)
  if (isSent) removeStorage(key)
  return forms.length ? forms.includes(true) : isSent
}

const copy = (value: unknown) => value === undefined ? value : JSON.parse(JSON.stringify(value)) as unknown
const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

/**
 * Stores the changes in a long form on the phone until they have been sent, so that they outlive a failure, an expired session and a
 * restart. Each user has their own drafts. Private fields aren't stored. `stored` means that the form changes an existing
 * record: if others have changed a field since, the form shows their value. A `reused` form stays open after it has been sent, and is
 * filled in again.
 */
export function useDraft<Form extends object>(
  name: string, form: Form, { isPrivate = () => false, stored = false, reused = false }: DraftOptions = {},
) {
  const key = `draft:${store.userInfo.userId ?? ''}:${name}`
  const initial = copy(form) as Record<string, unknown>
  const { changes = {}, isSent: wasSent = false } = asRecord<StoredDraft>(getStorage(key))
  const restoredFields = Object.entries(changes)
    .filter(([field, [before, now]]) => field in form && !isSame(now, initial[field]) && (!stored || isSameValue(before, initial[field])))
  Object.assign(form, Object.fromEntries(restoredFields.map(([field, [, now]]) => [field, now])))

  const restored = ref(restoredFields.length > 0)

  let isSent = wasSent
  const hasArrived = ref(false)
  const stopListening = openForms.on(key, () => (hasArrived.value = isSent))
  onScopeDispose(stopListening)

  let isStored = true
  function storeChanges() {
    if (isStored) return
    isStored = true
    const changes = Object.entries(form)
      .filter(([field, now]) => !isPrivate(field) && !isSame(initial[field], now))
      .map(([field, now]) => [field, [initial[field], now]])
    if (changes.length) setStorage(key, { changes: Object.fromEntries(changes), isSent })
    else removeStorage(key)
  }
  const storeSoon = debounce(storeChanges, 300)
  const { stop } = watch(() => form, () => {
    isStored = isSent = hasArrived.value = false
    storeSoon()
  }, { deep: true })
  // The user may leave right after the last letter.
  onScopeDispose(storeChanges)
  onScopeDispose(lifecycle.on('hide', storeChanges))

  function markSent(now: boolean) {
    isStored = false
    isSent = now
    storeChanges()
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
    /** Removes the restored changes from the form. */
    drop() {
      Object.assign(form, Object.fromEntries(restoredFields.map(([field]) => [field, copy(initial[field])])))
      restored.value = false
    },
    /** Removes the draft, since the form has been sent. If the user has opened the form again, it says there that it has arrived. */
    forget() {
      if (!reused) {
        stop()
        stopListening()
      }
      restored.value = false
      isStored = true
      if (stored) Object.assign(initial, copy(form))
      if (isSent) endDraft(key)
      else removeStorage(key)
    },
  }
}
