import { shallowRef, watch, type Ref } from 'vue'
import { ApiError, quietly } from '@/api/request'
import { toast } from '@/platform/dialogs'
import { isSameValue } from '@/utils/sameValue'
import { deepClone } from '@/utils/shapes'
import { isListed } from './openRecord'

/** Says for each field of a record whether a decision depends on it, or on which part of it. */
export type Grounds<Seen> = Record<keyof Seen, boolean | ((record: Seen) => unknown)>
/** The class of each line whose field has changed since the user read it. */
export type Changes<Seen> = { readonly [Field in keyof Seen]?: 'changed' }

interface Decision<Seen> {
  grounds: Grounds<Seen>
  /** Reads the record again. */
  reload: (record: Seen) => Promise<Seen>
  /** Returns the message about a change. If there is none, the user reads of the change only when they try to decide. */
  describeChange?: (latest: Seen) => string | undefined
  /** What the user has entered. If the record now has these values, the change is their own and isn't marked. */
  ownEntries?: () => Partial<Seen>[]
  /** Takes back the user's choice after a change. `before` holds what stood in each changed field. */
  onChange?: (latest: Seen, before: Map<keyof Seen, unknown>) => unknown
}

/** In ms. After a change the user needs this time to read it, and can't decide before. */
const readingTime = 1000

/** True if nothing was sent because the record has changed. The user has been told. */
export const isChanged = (error: unknown) => (error as Partial<ApiError>).code === 'CHANGED'

const idOf = (record: object | undefined) => (record as { id?: string } | undefined)?.id

/**
 * For a decision about a record that others can change. `check` reads the record again right before the decision is sent. If a field
 * has changed on which the decision rests, nothing is sent: the new record shows, with marks on the changed fields. After a moment to
 * read it, the next tap decides.
 */
export function useDecision<Seen extends object>(
  record: Ref<Seen | undefined>,
  { grounds, reload, describeChange = () => '内容有变化，请核对后再操作', ownEntries = () => [], onChange }: Decision<Seen>,
) {
  const changes = shallowRef<Changes<Seen>>({})
  const fields = (Object.keys(grounds) as (keyof Seen)[]).filter(field => grounds[field])
  /** Copies the fields on which the decision depends, since the user may type into the record itself. */
  const copyGrounds = (record: Seen) => new Map(fields.map((field) => {
    const ground = grounds[field]
    return [field, deepClone<unknown>(typeof ground === 'function' ? ground(record) : record[field])]
  }))

  /**
   * The versions that the user has seen: the one that shows, and the one from the last time they opened the record. Both count, since
   * a list may write the same values in another way.
   */
  let seenVersions = record.value ? [copyGrounds(record.value)] : []
  /** The user's latest change. It may be in the record even if its answer got lost, and isn't marked there. */
  let sent: Partial<Seen> = {}
  /** Before this time the user can't have read the latest change. */
  let readAt = 0

  /** Finds the fields that hold something new to the user, each with what stood there before. */
  function newsIn(latest: ReturnType<typeof copyGrounds>) {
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

  /** Marks what is new in the latest version, and tells the user. Returns whether there was anything new. */
  function markChanges(latest: Seen, showNews = showChange) {
    const now = copyGrounds(latest)
    const news = newsIn(now)
    seenVersions = [now]
    if (!news.size) return false
    readAt = performance.now() + readingTime
    changes.value = Object.fromEntries([...news.keys()].map(field => [field, 'changed'])) as Changes<Seen>
    showNews(latest)
    onChange?.(latest, news)
    return true
  }

  watch(record, (latest, before) => {
    // The first version has nothing to mark. Nor has the full record that replaces the one from a list.
    if (!before || isListed(before)) seenVersions = []
    if (latest) markChanges(latest)
  }, { flush: 'sync' })

  return {
    changes,
    /** The user opens this record from a list. */
    open(wanted: Seen) {
      const isSame = idOf(record.value) === idOf(wanted)
      if (!isSame) readAt = 0
      if (performance.now() >= readAt) changes.value = {}
      const told = isSame ? seenVersions.slice(-1) : []
      seenVersions = []
      record.value = wanted
      seenVersions = [copyGrounds(wanted), ...told]
    },
    /** Replaces the list's record by the full one. Differences are marked, but no message shows. */
    async look() {
      const listed = record.value!
      const latest = await quietly(() => reload(listed)).catch(() => undefined)
      if (!latest || record.value !== listed) return
      markChanges(latest, () => {})
      record.value = latest
    },
    /**
     * Returns the latest record. If it differs from the one that the user saw, it tells them and rejects. `sending` is the change that
     * is sent next.
     */
    async check(sending?: Partial<Seen>) {
      const decidedAt = performance.now()
      const latest = await reload(record.value!)
      if (markChanges(latest, showRefusal)) record.value = latest
      else if (decidedAt >= readAt) {
        sent = sending ?? {}
        return latest
      } else showRefusal(latest)
      throw new ApiError({ code: 'CHANGED', msg: 'the record has changed meanwhile' })
    },
  }
}
