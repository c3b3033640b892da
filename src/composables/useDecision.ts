import { shallowRef, watch, type Ref } from 'vue'
import { ApiError, quietly } from '@/api/request'
import { toast } from '@/platform/dialogs'
import { isSameValue } from '@/utils/sameValue'
import { deepClone } from '@/utils/shapes'
import { isListed } from './openRecord'

/** For each field of a record, whether a decision about it rests on what stands there, or what of it counts. */
export type Grounds<Seen> = Record<keyof Seen, boolean | ((record: Seen) => unknown)>
/** The class of each line that shows something else than what the user has read there. */
export type Changes<Seen> = { readonly [Field in keyof Seen]?: 'changed' }

interface Decision<Seen> {
  grounds: Grounds<Seen>
  /** Reads the record again. */
  ask: (record: Seen) => Promise<Seen>
  /** What the user reads when it has changed; nothing where they can't decide any more. Who has tried to hears that all the same. */
  says?: (latest: Seen) => string | undefined
  /** What they have entered or sent themselves is no news to them. */
  own?: () => Partial<Seen>[]
  /** Takes back what they have chosen about it as it was: `before` tells what stood in each changed field. */
  anew?: (latest: Seen, before: Map<keyof Seen, unknown>) => unknown
}

/** So long, in ms, it takes to read what has just changed before one's eyes. */
const reading = 1000

/** Why nothing was sent: the user has been told. */
export const isChanged = (error: unknown) => (error as Partial<ApiError>).code === 'CHANGED'

const idOf = (record: object | undefined) => (record as { id?: string } | undefined)?.id

/**
 * For whoever decides about a record that others can change: what they decide is what they saw. `check` reads it again right
 * before the decision goes out. If something has changed that it rests on, nothing is sent: the record shows as it stands now,
 * with marks on what is different, and once there was time to read that, the next tap decides.
 */
export function useDecision<Seen extends object>(
  record: Ref<Seen | undefined>, { grounds, ask, says = () => '内容有变化，请核对后再操作', own = () => [], anew }: Decision<Seen>,
) {
  const changes = shallowRef<Changes<Seen>>({})
  const fields = (Object.keys(grounds) as (keyof Seen)[]).filter(field => grounds[field])
  /** Copied: what the user types into a record says nothing about what others have changed. */
  const read = (record: Seen) => new Map(fields.map((field) => {
    const ground = grounds[field]
    return [field, deepClone<unknown>(typeof ground === 'function' ? ground(record) : record[field])]
  }))

  /**
   * What the user knows of it: as it shows, and also as its own record told it when they had it open before. A list may write the
   * same in another way, which is no news.
   */
  let known = record.value ? [read(record.value)] : []
  /** What the user has sent: it may have arrived though its answer got lost, and is no news to them. */
  let sent: Partial<Seen> = {}
  /** From when on they can have read what is new in it. */
  let readAt = 0

  /** Each field that holds something new to the user, with what stood there before. */
  function newsIn(latest: ReturnType<typeof read>) {
    const isKnown = (field: keyof Seen) => known.some(seen => isSameValue(seen.get(field), latest.get(field)))
    const entered = [...own(), sent]
    const isOwn = (field: keyof Seen) => entered.some(record => field in record && isSameValue(record[field], latest.get(field)))
    const [shown] = known
    return new Map(shown && fields.filter(field => !isKnown(field) && !isOwn(field)).map(field => [field, shown.get(field)]))
  }

  function tell(latest: Seen) {
    const text = says(latest)
    if (text) toast(text)
  }
  const tellDecider = (latest: Seen) => toast(says(latest) ?? '情况有变化，本次操作未提交')

  /** From now on the user knows it like this. Answers whether there was anything new in it, which is marked and told. */
  function learn(latest: Seen, tellNews = tell) {
    const now = read(latest)
    const news = newsIn(now)
    known = [now]
    if (!news.size) return false
    readAt = performance.now() + reading
    changes.value = Object.fromEntries([...news.keys()].map(field => [field, 'changed'])) as Changes<Seen>
    tellNews(latest)
    anew?.(latest, news)
    return true
  }

  watch(record, (latest, before) => {
    // At first sight nothing is new. What a list knew of it wasn't all, and gives way before anybody has decided.
    if (!before || isListed(before)) known = []
    if (latest) learn(latest)
  }, { flush: 'sync' })

  return {
    changes,
    /** The user begins to look at this one, as it stands in a list. */
    open(wanted: Seen) {
      const isSame = idOf(record.value) === idOf(wanted)
      if (!isSame) readAt = 0
      if (performance.now() >= readAt) changes.value = {}
      const told = isSame ? known.slice(-1) : []
      known = []
      record.value = wanted
      known = [read(wanted), ...told]
    },
    /** Reads the record itself, of which a list has told so far. What differs there need not be new to anybody but the user. */
    async look() {
      const listed = record.value!
      const latest = await quietly(() => ask(listed)).catch(() => undefined)
      if (!latest || record.value !== listed) return
      learn(latest, () => {})
      record.value = latest
    },
    /**
     * Answers the record as it is now, and rejects when that isn't what the user saw; by then they know. `sending` is what goes into
     * the record next.
     */
    async check(sending?: Partial<Seen>) {
      const decidedAt = performance.now()
      const latest = await ask(record.value!)
      if (learn(latest, tellDecider)) record.value = latest
      else if (decidedAt >= readAt) {
        sent = sending ?? {}
        return latest
      } else tellDecider(latest)
      throw new ApiError({ code: 'CHANGED', msg: 'the record has changed meanwhile' })
    },
  }
}
