import { nextTick, onScopeDispose, ref, watch } from 'vue'
import { createEvents } from '@/platform/events'
import { lifecycle } from '@/platform/lifecycle'
import { now } from '@/platform/now'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { debounce } from '@/platform/timers'
import { sentDraftTime } from '@/services/unanswered'
import { store } from '@/store'
import { isSameValue } from '@/utils/sameValue'
import { asRecord } from '@/utils/shapes'

type Change = [before: unknown, now: unknown]

export type Draft = Pick<ReturnType<typeof useDraft>, 'restored' | 'tellsUser' | 'discard'>

interface StoredDraft {
  changes: Record<string, Change>
  /** The entries were sent, but the app doesn't know yet if they have arrived. */
  isSent?: boolean
  /** When the draft was stored. Earlier releases didn't store it, so make this field required in March 2027. */
  time?: number
}

interface DraftOptions {
  /** Returns true for a field that isn't stored in the draft, such as the number of an identity card. */
  isExcluded?: (field: string) => boolean
  /** True if the form edits a stored record. If a field has changed on the server since the draft, the draft's value is ignored. */
  editsRecord?: boolean
  /** Whether the user reads that the form contains restored entries. By default, they do if the form edits a stored record. */
  tellsUser?: boolean
  /** The form stays open after it was sent. */
  staysOpen?: boolean
}

const openForms = createEvents<Record<string, () => boolean>>()

/** The draft stays if the user has typed more since sending. */
export function removeArrivedDraft(key = '') {
  const { isSent = false } = asRecord<StoredDraft>(getStorage(key))
  const forms = openForms.emit(key)
  if (isSent) removeStorage(key)
  return forms.length ? forms.includes(true) : isSent
}

function readDraft(key: string): Partial<StoredDraft> {
  const draft = asRecord<StoredDraft>(getStorage(key))
  if (!draft.isSent || !draft.time || now() - draft.time < sentDraftTime) return draft
  removeStorage(key)
  return {}
}

const copy = (value: unknown) => value === undefined ? value : JSON.parse(JSON.stringify(value)) as unknown
const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

/** Stores the user's unsent entries in a form, until the form has been sent. */
export function useDraft<Form extends object>(
  name: string, form: Form,
  { isExcluded = () => false, editsRecord = false, tellsUser = editsRecord, staysOpen = false }: DraftOptions = {},
) {
  const key = `draft:${store.userInfo.userId ?? ''}:${name}`
  const initial = copy(form) as Record<string, unknown>
  const { changes = {}, isSent: wasSent = false } = readDraft(key)
  const isChanged = (field: string, now: unknown) => field in form && !isSame(now, initial[field])
  const restoredFields = Object.entries(changes)
    .filter(([field, [before, now]]) => isChanged(field, now) && (!editsRecord || isSameValue(before, initial[field])))
  Object.assign(form, Object.fromEntries(restoredFields.map(([field, [, now]]) => [field, now])))

  /** The excluded fields that `keepOverReload` has restored right after this function. The user may type in the others meanwhile. */
  let keptFields: string[] = []
  void nextTick(() => (keptFields = Object.keys(form).filter(field => isExcluded(field) && isChanged(field, form[field as keyof Form]))))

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
      .filter(([field, now]) => !isExcluded(field) && !isSame(initial[field], now))
      .map(([field, now]) => [field, [initial[field], now]])
    if (changes.length) setStorage(key, { changes: Object.fromEntries(changes), isSent, time: now() })
    else removeStorage(key)
  }
  const storeSoon = debounce(storeChanges, 300)
  const { stop: stopWatching } = watch(() => form, () => {
    isStored = isSent = hasArrived.value = false
    storeSoon()
  }, { deep: true })
  // The user may leave the page right after typing, before `storeSoon` has run.
  onScopeDispose(storeChanges)
  onScopeDispose(lifecycle.on('hide', storeChanges))

  function markSent(now: boolean) {
    isStored = false
    isSent = now
    storeChanges()
  }

  return {
    key,
    markSent: () => markSent(true),
    /** Call this if the server has refused the entries, or if they weren't sent after all. */
    markNotSent: () => markSent(false),
    /** True if the entries have arrived, although sending them seemed to fail. */
    hasArrived,
    tellsUser,
    get restored() {
      return restored.value
    },
    discard() {
      const fields = [...restoredFields.map(([field]) => field), ...keptFields]
      Object.assign(form, Object.fromEntries(fields.map(field => [field, copy(initial[field])])))
      restored.value = false
    },
    finish() {
      if (!staysOpen) {
        stopWatching()
        stopListening()
      }
      restored.value = false
      isStored = true
      if (editsRecord) Object.assign(initial, copy(form))
      if (isSent) removeArrivedDraft(key)
      else removeStorage(key)
    },
  }
}
