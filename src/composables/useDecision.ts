import { shallowRef, watch, type Ref } from 'vue'
import { ApiError, quietly } from '@/api/request'
import { toast } from '@/platform/dialogs'
import { isSameValue } from '@/utils/sameValue'
import { deepClone } from '@/utils/shapes'
import { isFromList } from './openRecord'

/** Says for each field whether the decision depends on it. If only a part of the value matters, a function returns that part. */
export type DecisiveFields<Seen> = Record<keyof Seen, boolean | ((record: Seen) => unknown)>
/** The CSS class for each field that has changed since the user read it. */
export type Changes<Seen> = { readonly [Field in keyof Seen]?: 'changed' }

interface Decision<Seen> {
  decisiveFields: DecisiveFields<Seen>
  /** Loads the record again. */
  reload: (record: Seen) => Promise<Seen>
  /** Returns a message that tells the user about a change. Without a message, they learn of the change only when they try to decide. */
  describeChange?: (latest: Seen) => string | undefined
  /** Returns the user's own entries. If the record now has these values, the user has made the change, and it isn't marked. */
  ownEntries?: () => Partial<Seen>[]
  /** Resets the user's choice after a change. `before` has the old values of the changed fields. */
  onChange?: (latest: Seen, before: Map<keyof Seen, unknown>) => unknown
}

/** The time in ms that the user needs to read a change. Until then they can't decide. */
const readingTime = 1000

/** Returns whether this error means that the record has changed, so nothing was sent. The user has already seen a message about it. */
export const isRecordChangedError = (error: unknown) => (error as Partial<ApiError>).code === 'CHANGED'

const idOf = (record: object | undefined) => (record as { id?: string } | undefined)?.id

/**
 * Protects a decision about a record that other users can change. `check` loads the record again right before the decision is sent. If an
 * important field has changed, nothing is sent: the page shows the new record and marks the changed fields. The user has a moment to read
 * it. After that, the next tap sends the decision.
 */
export function useDecision<Seen extends object>(
  record: Ref<Seen | undefined>,
  { decisiveFields, reload, describeChange = () => '内容有变化，请核对后再操作', ownEntries = () => [], onChange }: Decision<Seen>,
) {
  const changes = shallowRef<Changes<Seen>>({})
  const fields = (Object.keys(decisiveFields) as (keyof Seen)[]).filter(field => decisiveFields[field])
  /** Copies the fields on which the decision depends. The record itself may change while the user types. */
  const copyDecisiveFields = (record: Seen) => new Map(fields.map((field) => {
    const decisive = decisiveFields[field]
    return [field, deepClone<unknown>(typeof decisive === 'function' ? decisive(record) : record[field])]
  }))

  /**
   * What the user has seen: the record on the screen, and the same record from the last time they opened it. A value is new only if it is
   * in neither. Both are needed, since a list may write the same value differently than the record's own page.
   */
  let seenVersions = record.value ? [copyDecisiveFields(record.value)] : []
  /** The change that the user sent last. If it shows up in the record, it isn't marked as new, even if its answer got lost. */
  let sent: Partial<Seen> = {}
  /** Until this time, the user is still reading the latest change, and can't decide. */
  let readingEndsAt = 0

  /** Finds the fields whose new value the user hasn't seen yet. Returns them with their old values. */
  function findNews(latest: ReturnType<typeof copyDecisiveFields>) {
    const isKnown = (field: keyof Seen) => seenVersions.some(seen => isSameValue(seen.get(field), latest.get(field)))
    const entered = [...ownEntries(), sent]
    const isOwn = (field: keyof Seen) => entered.some(record => field in record && isSameValue(record[field], latest.get(field)))
    const [shown] = seenVersions
    return new Map(shown && fields.filter(field => !isKnown(field) && !isOwn(field)).map(field => [field, shown.get(field)]))
  }

  function showChange(latest: Seen) {
    const text = describeChange(latest)
    if (text) toast(text)
  }
  const showRefusal = (latest: Seen) => toast(describeChange(latest) ?? '情况有变化，本次操作未提交')

  /** Marks the changed fields and tells the user about them. Returns whether there were any. */
  function markChanges(latest: Seen, showNews = showChange) {
    const now = copyDecisiveFields(latest)
    const news = findNews(now)
    seenVersions = [now]
    if (!news.size) return false
    readingEndsAt = performance.now() + readingTime
    changes.value = Object.fromEntries([...news.keys()].map(field => [field, 'changed'])) as Changes<Seen>
    showNews(latest)
    onChange?.(latest, news)
    return true
  }

  watch(record, (latest, before) => {
    // Nothing is marked when the record first arrives, or when it replaces the one that `openRecord` took from a list.
    if (!before || isFromList(before)) seenVersions = []
    if (latest) markChanges(latest)
  }, { flush: 'sync' })

  return {
    changes,
    /** Call this when the user opens a record in a list. */
    open(listed: Seen) {
      const isSame = idOf(record.value) === idOf(listed)
      if (!isSame) readingEndsAt = 0
      if (performance.now() >= readingEndsAt) changes.value = {}
      const seenBefore = isSame ? seenVersions.slice(-1) : []
      seenVersions = []
      record.value = listed
      seenVersions = [copyDecisiveFields(listed), ...seenBefore]
    },
    /** Loads the full record in place of the list's shorter one. Differences are marked, but no message shows. */
    async loadFull() {
      const listed = record.value!
      const latest = await quietly(() => reload(listed)).catch(() => undefined)
      if (!latest || record.value !== listed) return
      markChanges(latest, () => {})
      record.value = latest
    },
    /**
     * Loads the latest record and returns it. If the user hasn't had time to read its changes, they see a message, and the call rejects.
     * `sending` is the change that the user is about to send.
     */
    async check(sending?: Partial<Seen>) {
      const decidedAt = performance.now()
      const latest = await reload(record.value!)
      const hasChanged = markChanges(latest, showRefusal)
      if (!hasChanged && decidedAt >= readingEndsAt) {
        sent = sending ?? {}
        return latest
      }
      if (hasChanged) record.value = latest
      else showRefusal(latest)
      throw new ApiError({ code: 'CHANGED', msg: 'the record has changed meanwhile' })
    },
  }
}
