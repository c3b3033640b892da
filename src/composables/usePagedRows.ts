import { ref, shallowRef } from 'vue'
import { loadAfterChange, hideFailure, userChanges, type ApiError, type PageRequest } from '@/api/request'
import { useIsPageVisible } from '@/platform/pages'
import { toComparable } from '@/utils/sameValue'
import { joinPages } from './joinPages'
import { useReloadIfUnchanged } from './useLoader'

/** "refused" means that nothing was loaded, for example because the user isn't signed in. */
export type PageAnswer<Row> = Row[] | { rows?: Row[], total?: number, isEnd?: boolean } | 'refused'
export type LoadPage<Row> = (page: PageRequest) => Promise<PageAnswer<Row>> | PageAnswer<Row>

/** Many servers send at most this many rows in one answer. */
const manyRows = 50

interface RunOptions {
  silently?: boolean
  isNextPage?: boolean
  keepsPlaces?: boolean
}

/** Loads a list page by page. Components use it through `paged-list`. */
export function usePagedRows<Row>(load: LoadPage<Row>, pageSize = 10, idOf: (row: Row) => unknown = () => undefined) {
  const keyOf = (row: Row) => idOf(row) ?? toComparable(row)
  const rows = shallowRef<Row[]>([])
  /** The keys of rows that are on the screen but have been deleted on the server. */
  const goneKeys = shallowRef(new Set<unknown>())
  /** True if the list has new rows above those on the screen. */
  const hasNews = ref(false)
  const total = ref<number>()
  const status = ref<'loading' | 'more' | 'end' | 'failed' | 'refused'>('more')
  const error = shallowRef<Partial<ApiError>>()
  const isPageVisible = useIsPageVisible()
  let pages = 0
  let latestCall = 0
  let silentRun: RunOptions | undefined
  let changesBeforeLoading = userChanges.made
  const refresh = () => reloadPages(pages, { silently: true })
  const askAgain = () => status.value === 'loading' ? reloadPages(pages + 1) : refresh()
  const reloadIfUnchanged = useReloadIfUnchanged(askAgain)
  let retry = () => run([1], [])

  /** If `times` is 3, each page has three times `pageSize` rows. */
  async function run(pageNums: number[], before: Row[], { times = 1, ...how }: RunOptions & { times?: number } = {}): Promise<void> {
    const { silently, isNextPage, keepsPlaces } = how
    const thisCall = ++latestCall
    const size = pageSize * times
    const { made } = userChanges
    retry = () => run(pageNums, before, { times, isNextPage, keepsPlaces })
    silentRun = silently ? { keepsPlaces } : undefined
    if (!silently) status.value = 'loading'
    try {
      const { answer, mayBeLate } = loadAfterChange(() => pageNums.map(pageNum => load({ pageNum, pageSize: size })))
      const answers = await Promise.all(answer)
      if (thisCall !== latestCall) return
      error.value = undefined
      if (answers.includes('refused')) return void (status.value = 'refused')
      const lists = answers.map(answer => (Array.isArray(answer) ? answer : (answer as { rows?: Row[] }).rows) ?? [])
      const { length } = lists.at(-1)!
      const { total: count, isEnd: isToldEnd } = answers.at(-1) as { total?: number, isEnd?: boolean }
      const isEnd = isToldEnd ?? (!length || (length < size && !(count! > pageNums.at(-1)! * size)))
      const known = new Set(rows.value.map(keyOf))
      const isKnown = (row: Row) => known.has(keyOf(row))
      if (before.length && pageNums[0] > 1 && !lists[0].some(isKnown)) return reloadPages(pages + 1, { before })
      const next = joinPages(before, lists, idOf)
      const hasNoNewRows = isNextPage && (before.length ? next.length === before.length : next.every(isKnown))
      // All pages reload, because many new rows above have pushed the shown rows onto the next page.
      if (hasNoNewRows && !isEnd && before.length) return reloadPages(pages + 1, { isNextPage, keepsPlaces: true })
      if (!before.length) {
        if (mayBeLate) reloadIfUnchanged(rows.value, next)
        changesBeforeLoading = made
      }
      if (keepsPlaces && rows.value.some(row => idOf(row) !== undefined)) update(next, isEnd)
      else {
        rows.value = next
        if (!before.length) [goneKeys.value, hasNews.value] = [new Set(), false]
      }
      total.value = count
      pages = pageNums.at(-1)! * times
      // Some servers return their last page again when asked for a later one.
      status.value = isEnd || hasNoNewRows ? 'end' : 'more'
    } catch (reason) {
      if (thisCall !== latestCall) return
      console.warn('load failed', reason)
      error.value = reason as Partial<ApiError>
      if (status.value === 'loading') status.value = 'failed'
      else if (!isPageVisible()) hideFailure(reason)
    } finally {
      if (thisCall === latestCall) silentRun = undefined
    }
  }

  /**
   * Updates the shown rows without moving them, because the user may be about to tap one. New rows at the top only set `hasNews`, and
   * deleted rows stay visible.
   */
  function update(next: Row[], isWhole: boolean) {
    const nextByKey = new Map(next.map(row => [keyOf(row), row]))
    const known = new Set(rows.value.map(keyOf))
    const isNew = (row: Row) => !known.has(keyOf(row))
    const lastKnown = next.findLastIndex(row => !isNew(row))
    const lastRemaining = rows.value.findLastIndex(row => nextByKey.has(keyOf(row)))
    const gone = rows.value.filter((row, index) => !nextByKey.has(keyOf(row)) && (isWhole || index < lastRemaining))
    goneKeys.value = new Set(gone.map(keyOf))
    hasNews.value = next.slice(0, lastKnown < 0 ? undefined : lastKnown).some(isNew)
    rows.value = [...rows.value.map(row => nextByKey.get(keyOf(row)) ?? row), ...lastKnown < 0 ? [] : next.slice(lastKnown + 1)]
  }

  /** Loads the first pages of the list again, in as few calls as possible. */
  function reloadPages(count: number, { before = [], ...how }: RunOptions & { before?: Row[] } = {}) {
    const calls = Math.ceil(count / (Math.floor(manyRows / pageSize) || 1)) || 1
    return run(Array.from({ length: calls }, (_, index) => index + 1), before, { times: Math.ceil(count / calls) || 1, ...how })
  }

  return {
    rows,
    total,
    status,
    error,
    hasNews,
    isDeleted: (row: Row) => goneKeys.value.has(keyOf(row)),
    hasBegun: () => pages > 0 || status.value === 'loading' || status.value === 'failed',
    /** Loads the next page and reloads the page before, because rows may have moved between them. */
    loadMore: () => silentRun || !pages ? reloadPages(pages + 1, silentRun) : run([pages, pages + 1], rows.value, { isNextPage: true }),
    retry: () => retry(),
    reload: () => {
      pages = 0
      return run([1], [])
    },
    /** Loads the shown rows again in the background. Call this after the user has changed one of them. */
    refresh,
    /** Reloads the shown rows in the background. The rows keep their places, unless the user has changed something. */
    catchUp: () => reloadPages(pages, { silently: true, keepsPlaces: userChanges.made === changesBeforeLoading }),
  }
}
