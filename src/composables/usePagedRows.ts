import { ref, shallowRef } from 'vue'
import { askAfterChange, type ApiError, type PageRequest } from '@/api/request'
import { toMeaning } from '@/utils/sameValue'
import { useLateList } from './useLoader'

/** A page's rows; "refused" when a check (no login, no position) kept the load from being sent. */
export type PageAnswer<Row> = Row[] | { rows?: Row[], total?: number, isEnd?: boolean } | 'refused'
export type LoadPage<Row> = (page: PageRequest) => Promise<PageAnswer<Row>> | PageAnswer<Row>

/** A long list is loaded again by so many rows at once: many services give no more. */
const manyRows = 50

/** The rows of a list that grows page by page. A rejected load is a failed one. */
export function usePagedRows<Row>(load: LoadPage<Row>, pageSize = 10, idOf: (row: Row) => unknown = () => undefined) {
  /** A row without an id is known by all that it says. */
  const keyOf = (row: Row) => idOf(row) ?? toMeaning(row)
  /** While somebody scrolls, others add rows, and those already shown move to the next page. */
  function join(shown: Row[], list: Row[]) {
    const known = new Set(shown.map(keyOf))
    const keys = list.map(keyOf)
    if (new Set(keys).size < keys.length) console.error('rows that nobody can tell apart', list)
    const isTwin = (row: Row, index: number) => Boolean(idOf(row)) && keys.indexOf(keys[index]) < index
    return [...shown, ...list.filter((row, index) => !known.has(keys[index]) && !isTwin(row, index))]
  }
  const rows = shallowRef<Row[]>([])
  /** How many there are with the service, if it says so. */
  const total = ref<number>()
  const status = ref<'loading' | 'more' | 'end' | 'failed' | 'refused'>('more')
  /** Why the latest load has failed, as the service or the network says it. */
  const error = shallowRef<Partial<ApiError>>()
  let pages = 0
  let latest = 0
  let isCatchingUp = false
  const refresh = () => show(pages, { silently: true })
  /** Further rows that somebody waits for come along. */
  const askAgain = () => status.value === 'loading' ? show(pages + 1) : refresh()
  const expectMore = useLateList(askAgain)
  let retry = () => run([1], [])

  /** Loads these pages, which may be so many times larger; rows of an earlier run that answers late are dropped. */
  async function run(pageNums: number[], before: Row[], { times = 1, silently = false, goesOn = false } = {}): Promise<void> {
    const own = ++latest
    const size = pageSize * times
    retry = () => run(pageNums, before, { times, goesOn })
    isCatchingUp = silently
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
      if (before.length) {
        const last = lists[0].findLastIndex(row => known.has(keyOf(row)))
        // So many rows have left that those between are on earlier pages by now.
        if (last < 0 && pageNums[0] > 1) return show(pages + 1, { before })
        lists[0] = lists[0].slice(last + 1)
      }
      const next = lists.reduce(join, before)
      if (mayBeLate && !before.length) expectMore(rows.value, next)
      const isOld = goesOn && next.every(row => known.has(keyOf(row)))
      // Others may have added so many rows above that a whole page of known ones has moved here.
      if (isOld && !isEnd && before.length) return show(pages + 1, { goesOn })
      rows.value = next
      total.value = count
      pages = pageNums.at(-1)! * times
      // Some services answer their last page again for each one behind it.
      status.value = isEnd || isOld ? 'end' : 'more'
    } catch (reason) {
      if (own !== latest) return
      console.warn('load failed', reason)
      error.value = reason as Partial<ApiError>
      // What a silent run doesn't get still shows as it was.
      if (status.value === 'loading') status.value = 'failed'
    } finally {
      if (own === latest) isCatchingUp = false
    }
  }

  /** Loads so many pages anew, by a few calls. */
  function show(count: number, { before = [] as Row[], ...how }: { before?: Row[], silently?: boolean, goesOn?: boolean } = {}) {
    const calls = Math.ceil(count / (Math.floor(manyRows / pageSize) || 1)) || 1
    return run(Array.from({ length: calls }, (_, index) => index + 1), before, { times: Math.ceil(count / calls) || 1, ...how })
  }

  return {
    rows,
    total,
    status,
    error,
    /** Somebody has asked for rows. */
    isAsked: () => pages > 0 || status.value === 'loading' || status.value === 'failed',
    /**
     * Rows that are being brought up to date aren't continued by those of before. The last page comes along: when others have
     * finished what stood in the list, what followed it has moved there.
     */
    loadMore: () => isCatchingUp || !pages ? show(pages + 1) : run([pages, pages + 1], rows.value, { goesOn: true }),
    /** Does again what failed. */
    retry: () => retry(),
    /** Starts again from the first page. */
    reload: () => {
      pages = 0
      return run([1], [])
    },
    /** Loads what is already shown, or hasn't come yet, again and leaves the reader where they are. */
    refresh,
  }
}
