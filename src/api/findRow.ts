import type { PageRequest } from './request'

/** Many servers return at most this many rows in one answer. */
const pageSize = 50
/** The search ends after this many pages, since some servers send their last page again and again. */
const mostPages = 10

/** Finds a record that the server shows only in a list. */
export async function findRow<Row>(list: (page: PageRequest) => Promise<{ rows: Row[] }>, matches: (row: Row) => boolean) {
  for (let pageNum = 1; pageNum <= mostPages; pageNum++) {
    const { rows } = await list({ pageNum, pageSize })
    const found = rows.find(matches)
    if (found || rows.length < pageSize) return found
  }
}
