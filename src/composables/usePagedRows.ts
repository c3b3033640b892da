import { ref, shallowRef } from 'vue'
import { loadAfterChange, hideFailure, userChanges, type ApiError, type PageRequest } from '@/api/request'
import { useIsPageVisible } from '@/platform/pages'
import { toComparable } from '@/utils/sameValue'
import { joinPages } from './joinPages'
import { useReloadIfUnchanged } from './useLoader'

/** One page of a list, or "refused" if nothing was loaded, for example because the user isn't signed in. */
export type PageAnswer<Row> = Row[] | { rows?: Row[], total?: number, isEnd?: boolean } | 'refused'
export type LoadPage<Row> = (page: PageRequest) => Promise<PageAnswer<Row>> | PageAnswer<Row>

/** The most rows that one call asks for, because many servers don't send more. */
const manyRows = 50

interface RunOptions {
  /** The rows load in the background, without a loading indicator. */
  silently?: boolean
  /** The user has asked for more rows. */
  isNextPage?: boolean
  /** The rows on the screen don't move. */
  keepsPlaces?: boolean
}

/** Manages a list that loads page by page. `idOf` returns the id of a row, if the row has one. */
export function usePagedRows<Row>(load: LoadPage<Row>, pageSize = 10, idOf: (row: Row) => unknown = () => undefined) {
  /** A row without an id is identified by all its fields. */
  const keyOf = (row: Row) => idOf(row) ?? toComparable(row)
  const rows = shallowRef<Row[]>([])
  /** The keys of rows that still show, but are no longer in the list. */
  const goneKeys = shallowRef(new Set<unknown>())
  /** True if the list has new rows above those on the screen. */
  const hasNews = ref(false)
  /** The number of rows in the whole list, if the server sends it. */
  const total = ref<number>()
  const status = ref<'loading' | 'more' | 'end' | 'failed' | 'refused'>('more')
  /** The error of the latest call, if it failed. */
  const error = shallowRef<Partial<ApiError>>()
  const isPageVisible = useIsPageVisible()
  /** The number of pages that are loaded, each with `pageSize` rows. */
  let pages = 0
  let latestCall = 0
  /** The options of the call in the background, while one is running. */
  let silentRun: RunOptions | undefined
  /** The number of changes that the user had made before the present rows were loaded. */
  let changesBeforeLoading = userChanges.made
  const refresh = () => reloadPages(pages, { silently: true })
  /** Loads the shown rows again. If the user is waiting for more rows, those are loaded too. */
  const askAgain = () => status.value === 'loading' ? reloadPages(pages + 1) : refresh()
  const reloadIfUnchanged = useReloadIfUnchanged(askAgain)
  let retry = () => run([1], [])

  /** Loads these pages and adds their rows below `before`. `times` makes each page longer: 3 means three times `pageSize`. */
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
      // The server may leave out rows, so after a short page `total` says whether more rows follow.
      const isEnd = isToldEnd ?? (!length || (length < size && !(count! > pageNums.at(-1)! * size)))
      const known = new Set(rows.value.map(keyOf))
      const isKnown = (row: Row) => known.has(keyOf(row))
      // All pages reload, because the new rows have nothing in common with the rows on the screen.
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
      // If loading in the background fails, the earlier rows stay.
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
    // Rows that are missing at the end may only have moved to the next page. They don't count as deleted.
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
    /** Returns whether a row on the screen has been deleted from the list. */
    isDeleted: (row: Row) => goneKeys.value.has(keyOf(row)),
    /** Returns whether the list has ever begun to load. */
    hasBegun: () => pages > 0 || status.value === 'loading' || status.value === 'failed',
    /** Loads the next page and reloads the page before, because rows may have moved between them. */
    loadMore: () => silentRun || !pages ? reloadPages(pages + 1, silentRun) : run([pages, pages + 1], rows.value, { isNextPage: true }),
    /** Repeats the call that has failed. */
    retry: () => retry(),
    /** Starts again from the first page. */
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
