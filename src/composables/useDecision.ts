import { shallowRef, watch, type Ref } from 'vue'
import { ApiError } from '@/api/request'
import { toast } from '@/platform/dialogs'
import { isListed } from './openRecord'

/** For each field of a record, whether a decision about it rests on what stands there, or what of it counts. */
export type Grounds<Seen> = Record<keyof Seen, boolean | ((record: Seen) => unknown)>
/** The class of each line that shows something else than what the user has read there. */
export type Changes<Seen> = { readonly [Field in keyof Seen]?: 'changed' }

interface Decision<Seen> {
  grounds: Grounds<Seen>
  /** Reads the record again. */
  ask: (record: Seen) => Promise<Seen>
  /** What the user reads when it has changed; nothing where they don't decide any more. */
  says?: (latest: Seen) => string | undefined
  /** What they have entered or sent themselves is no news to them. */
  own?: () => Partial<Seen>[]
  /** Takes back what they have chosen about it as it was: `before` tells what stood in each changed field. */
  anew?: (latest: Seen, before: Map<keyof Seen, string>) => unknown
}

/** So long, in ms, it takes to read what has just changed before one's eyes. */
const reading = 1000

/** Why nothing was sent: the user has been told. */
export const isChanged = (error: unknown) => (error as Partial<ApiError>).code === 'CHANGED'

const toText = (value: unknown) => Object(value) === value ? JSON.stringify(value) : String(value ?? '')

/**
 * For whoever decides about a record that others can change: what they decide is what they saw. `check` reads it again right
 * before the decision goes out. If something has changed that it rests on, nothing is sent: the record shows as it stands now,
 * with marks on what is different.
 */
export function useDecision<Seen extends object>(
  record: Ref<Seen | undefined>, { grounds, ask, says = () => '内容有变化，请核对后再操作', own = () => [], anew }: Decision<Seen>,
) {
  const changes = shallowRef<Changes<Seen>>({})
  const fields = (Object.keys(grounds) as (keyof Seen)[]).filter(field => grounds[field])
  /** Kept as texts: what the user types into a record says nothing about what others have changed. */
  const read = (record?: Seen) => record && new Map(fields.map((field) => {
    const ground = grounds[field]
    return [field, toText(typeof ground === 'function' ? ground(record) : record[field])]
  }))
  /** The record as it showed last, and when the user has read it. */
  let seen = read(record.value)
  let readAt = 0
  function tell(latest: Seen) {
    const text = says(latest)
    if (text) toast(text)
  }

  /** Answers whether there is anything new in it. */
  function tellNews(latest: Seen) {
    if (!seen) return false
    const now = read(latest)!
    const isOwn = (field: keyof Seen) => own().some(entered => field in entered && toText(entered[field]) === now.get(field))
    const before = new Map([...seen].filter(([field, text]) => now.get(field) !== text && !isOwn(field)))
    if (!before.size) return false
    changes.value = Object.fromEntries([...before.keys()].map(field => [field, 'changed'])) as Changes<Seen>
    tell(latest)
    anew?.(latest, before)
    return true
  }

  watch(record, (latest, before) => {
    // What a list knew of it wasn't all, and gives way before anybody has decided.
    if (latest && before && !isListed(before) && tellNews(latest)) readAt = performance.now() + reading
    seen = read(latest)
  }, { flush: 'sync' })

  return {
    changes,
    /** The user begins to look at this one, as it stands in a list. */
    open(wanted: Seen) {
      changes.value = {}
      readAt = 0
      seen = read(wanted)
      record.value = wanted
    },
    /** Rejects when the record isn't what the user saw; by then they know. */
    async check() {
      const decidedAt = performance.now()
      const latest = await ask(record.value!)
      const isNew = tellNews(latest)
      seen = read(latest)
      if (isNew) record.value = latest
      else if (decidedAt >= readAt) return
      else tell(latest)
      throw new ApiError({ code: 'CHANGED', msg: 'the record has changed meanwhile' })
    },
  }
}
