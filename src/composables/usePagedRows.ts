import { ref, shallowRef } from 'vue'
import { hideFailure, keepQuiet, type ApiError } from '@/api/failures'
import { maxPageSize, type PageRequest } from '@/api/request'
import { loadAfterChange, userChanges } from '@/api/userChanges'
import { useIsPageVisible } from '@/platform/pages'
import { toComparable } from '@/utils/sameValue'
import { joinPages } from './joinPages'
import { useReloadIfUnchanged } from './useLoader'

/** "refused" means that nothing was loaded, for example because the user isn't signed in. */
export type PageAnswer<Row> = Row[] | { rows?: Row[], total?: number, isEnd?: boolean } | 'refused'
export type LoadPage<Row> = (page: PageRequest) => Promise<PageAnswer<Row>> | PageAnswer<Row>

/** No number of changes equals this one, so the next reload treats the list as changed by the user. */
const noCount = -1

interface RunOptions {
  /** If this is 3, each page has three times `pageSize` rows. */
  times?: number
  silently?: boolean
  isNextPage?: boolean
}

function readPages<Row>(answers: PageAnswer<Row>[], lastPage: number, size: number) {
  const lists = answers.map(answer => (Array.isArray(answer) ? answer : (answer as { rows?: Row[] }).rows) ?? [])
  const { length } = lists.at(-1)!
  const { total, isEnd } = answers.at(-1) as { total?: number, isEnd?: boolean }
  return { lists, total, isEnd: isEnd ?? (!length || (length < size && !(total! > lastPage * size))) }
}

/**
 * Loads a list page by page. Components use it through `paged-list`. In a ranked list, rows can move down without being changed, for
 * example because others get more likes.
 */
export function usePagedRows<Row>(
  load: LoadPage<Row>, pageSize = 10, idOf: (row: Row) => unknown = () => undefined, isRanked = () => false,
) {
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
  let isCatchingUp = false
  /** The user's changes that the rows on the screen already contain. */
  let shownChanges = { ...userChanges }
  const catchUp = () => reloadPages(pages, { silently: true })
  const reloadIfUnchanged = useReloadIfUnchanged(() => status.value === 'loading' ? reloadPages(pages + 1) : catchUp())
  let retry = () => run([1], [])

  async function run(pageNums: number[], before: Row[], how: RunOptions = {}): Promise<void> {
    const { times = 1, silently = false, isNextPage } = how
    const thisCall = ++latestCall
    const changes = { ...userChanges }
    const [lastPage, size] = [pageNums.at(-1)!, pageSize * times]
    retry = () => run(pageNums, before, { times, isNextPage })
    isCatchingUp = silently
    if (!silently) status.value = 'loading'
    try {
      const { answer, mayBeLate } = loadAfterChange(() => pageNums.map(pageNum => keepQuiet(() => load({ pageNum, pageSize: size }))))
      const answers = await Promise.all(answer)
      if (thisCall !== latestCall) return
      error.value = undefined
      if (answers.includes('refused')) return void (status.value = 'refused')

      const { lists, total: count, isEnd } = readPages(answers, lastPage, size)
      const known = new Set(rows.value.map(keyOf))
      const isKnown = (row: Row) => known.has(keyOf(row))
      if (before.length && pageNums[0] > 1 && !lists[0].some(isKnown)) return reloadPages(pages + 1, { before })
      const next = joinPages(before, lists, idOf)
      const hasNoNewRows = isNextPage && (before.length ? next.length === before.length : next.every(isKnown))
      // All pages reload, because many new rows above have pushed the shown rows onto the next page.
      if (hasNoNewRows && !isEnd && before.length) return reloadPages(pages + 1, { isNextPage })

      if (before.length) rows.value = next
      else showReloaded(next, isEnd, changes, mayBeLate)
      total.value = count
      pages = lastPage * times
      // Some servers return their last page again when asked for a later one.
      status.value = isEnd || hasNoNewRows ? 'end' : 'more'
    } catch (reason) {
      if (thisCall === latestCall) showError(reason)
    } finally {
      if (thisCall === latestCall) isCatchingUp = false
    }
  }

  function showError(reason: unknown) {
    console.warn('load failed', reason)
    error.value = reason as Partial<ApiError>
    if (status.value === 'loading') status.value = 'failed'
    else if (!isPageVisible()) hideFailure(reason)
  }

  function showReloaded(next: Row[], isWhole: boolean, changes: typeof userChanges, mayBeLate: boolean) {
    const before = rows.value
    const kept = findKeptRows(next, changes)
    if (kept.length) update(kept, next, isWhole)
    else [rows.value, goneKeys.value, hasNews.value] = [next, new Set(), false]
    if (!mayBeLate || !reloadIfUnchanged(before, rows.value)) shownChanges = changes
  }

  /** After the user has changed something, missing rows disappear at once. After the user has added a record, the list starts anew. */
  function findKeptRows(next: Row[], { made, added }: typeof userChanges) {
    if (!pages || added > shownChanges.added || rows.value.every(row => idOf(row) === undefined)) return []
    if (made === shownChanges.made) return rows.value
    const listed = new Set(next.map(keyOf))
    return rows.value.filter(row => listed.has(keyOf(row)))
  }

  /**
   * Updates the shown rows without moving them, because the user may be about to tap one. New rows at the top only set `hasNews`, and
   * rows that others have deleted stay visible.
   */
  function update(shown: Row[], next: Row[], isWhole: boolean) {
    const nextByKey = new Map(next.map(row => [keyOf(row), row]))
    const known = new Set(shown.map(keyOf))
    const isNew = (row: Row) => !known.has(keyOf(row))
    const lastKnown = next.findLastIndex(row => !isNew(row))
    const lastRemaining = isRanked() ? 0 : shown.findLastIndex(row => nextByKey.has(keyOf(row)))
    const gone = shown.filter((row, index) => !nextByKey.has(keyOf(row)) && (isWhole || index < lastRemaining))
    goneKeys.value = new Set(gone.map(keyOf))
    hasNews.value = next.slice(0, lastKnown < 0 ? undefined : lastKnown).some(isNew)
    rows.value = [...shown.map(row => nextByKey.get(keyOf(row)) ?? row), ...lastKnown < 0 ? [] : next.slice(lastKnown + 1)]
  }

  /** Loads the first pages of the list again, in as few calls as possible. */
  function reloadPages(count: number, { before = [], ...how }: Omit<RunOptions, 'times'> & { before?: Row[] } = {}) {
    const calls = Math.ceil(count / (Math.floor(maxPageSize / pageSize) || 1)) || 1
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
    loadMore: () => isCatchingUp || !pages ? reloadPages(pages + 1) : run([pages, pages + 1], rows.value, { isNextPage: true }),
    retry: () => retry(),
    reload: () => {
      pages = 0
      return run([1], [])
    },
    /** Loads the shown rows again in the background. Call this after the user has changed one of them. */
    refresh: () => {
      // Missing rows disappear at once, because the user may just have read why. New rows are from others, so they wait.
      shownChanges = { ...userChanges, made: noCount }
      return catchUp()
    },
    /** Loads the shown rows again in the background. */
    catchUp,
  }
}
