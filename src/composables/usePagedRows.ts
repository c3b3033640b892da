import { ref, shallowRef } from 'vue'
import { askAfterChange, keepQuiet, userChanges, type ApiError, type PageRequest } from '@/api/request'
import { useIsSeen } from '@/platform/pages'
import { toMeaning } from '@/utils/sameValue'
import { joinPages } from './joinPages'
import { useLateList } from './useLoader'

/** A page's rows; "refused" when a check (no login, no position) kept the load from being sent. */
export type PageAnswer<Row> = Row[] | { rows?: Row[], total?: number, isEnd?: boolean } | 'refused'
export type LoadPage<Row> = (page: PageRequest) => Promise<PageAnswer<Row>> | PageAnswer<Row>

/** A long list loads again with this many rows a call: many services give no more. */
const manyRows = 50

interface How {
  /** The user isn't told that it loads. */
  silently?: boolean
  /** It loads further rows, not those that show. */
  goesOn?: boolean
  /** The rows that show stay where they are. */
  keepsPlaces?: boolean
}

/** The rows of a list that grows page by page. A rejected load is a failed one. */
export function usePagedRows<Row>(load: LoadPage<Row>, pageSize = 10, idOf: (row: Row) => unknown = () => undefined) {
  /** A row without an id is identified by all its fields. */
  const keyOf = (row: Row) => idOf(row) ?? toMeaning(row)
  const rows = shallowRef<Row[]>([])
  /** The keys of rows that still show, but are no longer in the list. */
  const over = shallowRef(new Set<unknown>())
  /** There is something new above the rows that show. */
  const hasNews = ref(false)
  /** How many there are with the service, if it says so. */
  const total = ref<number>()
  const status = ref<'loading' | 'more' | 'end' | 'failed' | 'refused'>('more')
  /** The reason why the latest load has failed, in the words of the service or the network. */
  const error = shallowRef<Partial<ApiError>>()
  const isSeen = useIsSeen()
  let pages = 0
  let latest = 0
  /** How the run that brings the rows up to date treats those that show. */
  let catchingUp: How | undefined
  let changesKnown = userChanges.made
  const refresh = () => show(pages, { silently: true })
  /** If the user is waiting for further rows, these are loaded too. */
  const askAgain = () => status.value === 'loading' ? show(pages + 1) : refresh()
  const expectMore = useLateList(askAgain)
  let retry = () => run([1], [])

  /**
   * Loads these pages, which may be so many times larger, to stand behind the rows `before`. Rows of an earlier run that answers late
   * are dropped.
   */
  async function run(pageNums: number[], before: Row[], { times = 1, ...how }: How & { times?: number } = {}): Promise<void> {
    const { silently, goesOn, keepsPlaces } = how
    const own = ++latest
    const size = pageSize * times
    const { made } = userChanges
    retry = () => run(pageNums, before, { times, goesOn, keepsPlaces })
    catchingUp = silently ? { keepsPlaces } : undefined
    if (!silently) status.value = 'loading'
    try {
      const { answer, mayBeLate } = askAfterChange(() => pageNums.map(pageNum => load({ pageNum, pageSize: size })))
      const answers = await Promise.all(answer)
      if (own !== latest) return
      error.value = undefined
      if (answers.includes('refused')) return void (status.value = 'refused')
      const lists = answers.map(answer => (Array.isArray(answer) ? answer : (answer as { rows?: Row[] }).rows) ?? [])
      const { length } = lists.at(-1)!
      const { total: count, isEnd: isToldEnd } = answers.at(-1) as { total?: number, isEnd?: boolean }
      // A page may be short because the service has left rows out of it: with more to come by its count, the list goes on.
      const isEnd = isToldEnd ?? (!length || (length < size && !(count! > pageNums.at(-1)! * size)))
      const known = new Set(rows.value.map(keyOf))
      const isKnown = (row: Row) => known.has(keyOf(row))
      // So many rows have left the list that the next ones have moved to earlier pages.
      if (before.length && pageNums[0] > 1 && !lists[0].some(isKnown)) return show(pages + 1, { before })
      const next = joinPages(before, lists, idOf)
      const isOld = goesOn && (before.length ? next.length === before.length : next.every(isKnown))
      // So many rows were added above that this whole page holds rows that show already.
      if (isOld && !isEnd && before.length) return show(pages + 1, { goesOn, keepsPlaces: true })
      if (!before.length) {
        if (mayBeLate) expectMore(rows.value, next)
        changesKnown = made
      }
      if (keepsPlaces && rows.value.some(row => idOf(row) !== undefined)) update(next, isEnd)
      else {
        rows.value = next
        if (!before.length) [over.value, hasNews.value] = [new Set(), false]
      }
      total.value = count
      pages = pageNums.at(-1)! * times
      // Some services answer their last page again for each one behind it.
      status.value = isEnd || isOld ? 'end' : 'more'
    } catch (reason) {
      if (own !== latest) return
      console.warn('load failed', reason)
      error.value = reason as Partial<ApiError>
      // After a silent run that fails, the earlier rows still show.
      if (status.value === 'loading') status.value = 'failed'
      else if (!isSeen()) keepQuiet(reason)
    } finally {
      if (own === latest) catchingUp = undefined
    }
  }

  /**
   * Updates the rows that show, each in its place, since a finger may be on its way to one of them. New rows above them aren't shown,
   * only `hasNews`. A row that has left the list stays, and `isOver`.
   */
  function update(next: Row[], isWhole: boolean) {
    const latest = new Map(next.map(row => [keyOf(row), row]))
    const known = new Set(rows.value.map(keyOf))
    const isNew = (row: Row) => !known.has(keyOf(row))
    const lastKnown = next.findLastIndex(row => !isNew(row))
    const lastLeft = rows.value.findLastIndex(row => latest.has(keyOf(row)))
    // Rows behind the last one that is left may only have moved to a further page.
    const gone = rows.value.filter((row, index) => !latest.has(keyOf(row)) && (isWhole || index < lastLeft))
    over.value = new Set(gone.map(keyOf))
    hasNews.value = next.slice(0, lastKnown < 0 ? undefined : lastKnown).some(isNew)
    rows.value = [...rows.value.map(row => latest.get(keyOf(row)) ?? row), ...lastKnown < 0 ? [] : next.slice(lastKnown + 1)]
  }

  /** Loads the first pages of the list again, in as few calls as possible. */
  function show(count: number, { before = [], ...how }: How & { before?: Row[] } = {}) {
    const calls = Math.ceil(count / (Math.floor(manyRows / pageSize) || 1)) || 1
    return run(Array.from({ length: calls }, (_, index) => index + 1), before, { times: Math.ceil(count / calls) || 1, ...how })
  }

  return {
    rows,
    total,
    status,
    error,
    hasNews,
    /** Whether a row that shows is no longer in the list. */
    isOver: (row: Row) => over.value.has(keyOf(row)),
    /** The list has begun to load, at some time. */
    isAsked: () => pages > 0 || status.value === 'loading' || status.value === 'failed',
    /**
     * Loads further rows. The last page loads again with them, since rows move there when earlier ones have left the list.
     */
    loadMore: () => catchingUp || !pages ? show(pages + 1, catchingUp) : run([pages, pages + 1], rows.value, { goesOn: true }),
    /** Repeats the load that has failed. */
    retry: () => retry(),
    /** Starts again from the first page. */
    reload: () => {
      pages = 0
      return run([1], [])
    },
    /** Loads the rows that show again, after the user has changed one of them. */
    refresh,
    /** Loads the rows that show again without the user's doing: they keep their places, unless the user has changed something. */
    catchUp: () => show(pages, { silently: true, keepsPlaces: userChanges.made === changesKnown }),
  }
}
