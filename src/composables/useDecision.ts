import { shallowRef, watch, type Ref } from 'vue'
import { ApiError, failureKinds, quietly } from '@/api/failures'
import { toast } from '@/platform/dialogs'
import { isSameValue } from '@/utils/sameValue'
import { deepClone } from '@/utils/shapes'
import { isFromList } from './openRecord'

/** If only a part of a field matters, a function returns that part. */
export type DecisiveFields<Seen> = Record<keyof Seen, boolean | ((record: Seen) => unknown)>
export type Changes<Seen> = { readonly [Field in keyof Seen]?: 'changed' }

interface Decision<Seen> {
  decisiveFields: DecisiveFields<Seen>
  reload: (record: Seen) => Promise<Seen>
  /** The message that appears when somebody else has changed the record. */
  describeChange?: (latest: Seen) => string | undefined
  /** The fields that the user has changed. The page doesn't show them as changes by somebody else. */
  ownEntries?: () => Partial<Seen>[]
  onChange?: (latest: Seen, before: Map<keyof Seen, unknown>) => unknown
}

/** The time in ms that the user needs to read a change. */
const readingTime = 1000

const idOf = (record: object | undefined) => (record as { id?: string } | undefined)?.id

/**
 * For decisions about a record that other users can change. `check` loads the record again before the decision is sent.
 * If a decisive field has changed, nothing is sent. The page marks the field, and the user can decide again after a moment.
 */
export function useDecision<Seen extends object>(
  record: Ref<Seen | undefined>,
  { decisiveFields, reload, describeChange = () => '内容有变化，请核对后再操作', ownEntries = () => [], onChange }: Decision<Seen>,
) {
  const changes = shallowRef<Changes<Seen>>({})
  const fields = (Object.keys(decisiveFields) as (keyof Seen)[]).filter(field => decisiveFields[field])
  /** Copies the values, because the record itself may change while the user types. */
  const copyDecisiveFields = (record: Seen) => new Map(fields.map((field) => {
    const decisive = decisiveFields[field]
    return [field, deepClone<unknown>(typeof decisive === 'function' ? decisive(record) : record[field])]
  }))

  let seenVersions = record.value ? [copyDecisiveFields(record.value)] : []
  /** The change that the user has sent. The page doesn't mark it as another user's change. */
  let sent: Partial<Seen> = {}
  let readingEndsAt = 0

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
    // A record from a list may lack fields, so the full record isn't compared with it.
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
    async loadFull() {
      const listed = record.value!
      const latest = await quietly(() => reload(listed)).catch(() => undefined)
      if (!latest || record.value !== listed) return
      markChanges(latest, () => {})
      record.value = latest
    },
    /** Rejects if the user hasn't had time to read the latest changes. */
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
      throw new ApiError({ code: failureKinds.recordChanged, msg: 'the record has changed meanwhile' })
    },
  }
}
