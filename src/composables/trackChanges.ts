import { deepClone } from '@/utils/shapes'

/**
 * Returns a function for a form that changes a stored record. It returns only the fields that the user has changed, because another phone
 * may have changed the others. The request must add these from the newest record. Call `trackChanges` before `useDraft`, which restores
 * earlier entries. If the record isn't written like the form, `toRecord` converts it.
 */
export function trackChanges<Form extends object, Sent extends object = Form>(
  form: Form, toRecord = (entries: Form) => entries as object as Sent,
) {
  const loaded = deepClone(form)
  /** Each try sends all these, because the server may have saved an earlier try. */
  const changed = new Set<string>()
  function findChanges() {
    const before = toRecord(loaded) as Record<string, unknown>
    const entries = Object.entries(toRecord(form))
    for (const [field, value] of entries) if (JSON.stringify(value) !== JSON.stringify(before[field])) changed.add(field)
    return Object.fromEntries(entries.filter(([field]) => changed.has(field))) as Partial<Sent>
  }
  // What `useDraft` has restored counts as changed, because the server may have received it before the user left the form.
  queueMicrotask(findChanges)
  return findChanges
}
