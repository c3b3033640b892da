import { maxPageSize, type ListPage } from '@/api/findRow'

/** Loads the rows from `start` to `end` in as few calls as possible, by the page size that fits them best. */
async function listRange<Row>(list: ListPage<Row>, start: number, end: number) {
  const countPages = (size: number) => Math.ceil(end / size) - Math.floor(start / size)
  const sizes = Array.from({ length: maxPageSize }, (_, index) => index + 1)
  const pageSize = sizes.reduce((best, size) => countPages(size) < countPages(best) ? size : best)
  const first = Math.floor(start / pageSize)
  const pageNums = Array.from({ length: countPages(pageSize) }, (_, index) => first + index + 1)
  const pages = await Promise.all(pageNums.map(pageNum => list({ pageNum, pageSize })))
  return pages.flatMap(({ rows }) => rows).slice(start - first * pageSize, end - first * pageSize)
}

/** So many rows that are already on the screen load again, because rows may have moved since. */
const overlap = 5

interface Row { id: string, createTime?: string }
interface JoinedList<Order> {
  list: ListPage<Order>
  /** The rows of this list that are already on the screen. */
  shown: Order[]
}

/**
 * Returns the next rows of several lists as one list, the latest first. The rows of each list keep their order, so that none is left out,
 * however the server sorts them.
 */
export async function joinLists<Order extends Row>(lists: JoinedList<Order>[], count: number) {
  const known = new Set(lists.flatMap(({ shown }) => shown.map(({ id }) => id)))
  const isNew = ({ id }: Order) => !known.has(id)
  const next = await Promise.all(lists.map(async ({ list, shown }) => {
    const start = Math.max(0, shown.length - overlap)
    const end = shown.length + count
    // Some servers send their last page again when asked for a later one.
    const left = [...new Map((await listRange(list, start, end)).map(row => [row.id, row])).values()]
    return { left, isWhole: left.length < end - start || !left.some(isNew) }
  }))
  const rows: Order[] = []
  while (rows.filter(isNew).length < count) {
    const filled = next.filter(({ left }) => left.length)
    // The next row of a list that has more rows may be later than those of the other lists.
    if (!filled.length || next.some(({ left, isWhole }) => !left.length && !isWhole)) break
    const timeOf = ({ left: [row] }: typeof filled[0]) => row.createTime ?? ''
    rows.push(filled.reduce((one, other) => timeOf(other) > timeOf(one) ? other : one).left.shift()!)
  }
  return { rows, isEnd: next.every(({ left, isWhole }) => isWhole && !left.length) }
}
