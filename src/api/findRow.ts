import type { PageRequest } from './request'

/** Many servers return at most this many rows in one answer. */
export const maxPageSize = 50
/** Some servers don't count their rows, and send their last page again and again. */
const maxPages = 20

export type ListPage<Row> = (page: PageRequest) => Promise<{ rows: Row[], total?: number }>

/** Loads all rows of a list. If `isMeant` accepts a row of the first page, this page is enough. Otherwise the others load at once. */
export async function listRows<Row>(list: ListPage<Row>, isMeant: (row: Row) => boolean = () => false) {
  const { rows, total = 0 } = await list({ pageNum: 1, pageSize: maxPageSize })
  const isWhole = !rows.length || (rows.length < maxPageSize && total <= rows.length)
  if (isWhole || rows.some(isMeant)) return rows
  const pageCount = total ? Math.min(maxPages, Math.ceil(total / rows.length)) : maxPages
  const others = await Promise.all(Array.from({ length: pageCount - 1 }, (_, index) => list({ pageNum: index + 2, pageSize: maxPageSize })))
  return [...rows, ...others.flatMap(({ rows }) => rows)]
}

/** Searches all pages of a list for one record. Use this if the server can't send the record alone. */
export const findRow = async <Row>(list: ListPage<Row>, matches: (row: Row) => boolean) => (await listRows(list, matches)).find(matches)
