import { maxPageSize as pageSize, type PageRequest } from './request'

/** The search ends after this many pages, since some servers send their last page again and again. */
const maxPages = 10

/** Searches all pages of a list for one record. Use this if the server can't send the record alone. */
export async function findRow<Row>(list: (page: PageRequest) => Promise<{ rows: Row[] }>, matches: (row: Row) => boolean) {
  for (let pageNum = 1; pageNum <= maxPages; pageNum++) {
    const { rows } = await list({ pageNum, pageSize })
    const found = rows.find(matches)
    if (found || rows.length < pageSize) return found
  }
}
