import type { PageRequest } from './request'

/** Many services give no more rows at once. */
const pageSize = 50
/** Some answer their last page again for each one behind it. */
const mostPages = 10

/** One record of which the service tells only in a list. */
export async function findRow<Row>(list: (page: PageRequest) => Promise<{ rows: Row[] }>, isIt: (row: Row) => boolean) {
  for (let pageNum = 1; pageNum <= mostPages; pageNum++) {
    const { rows } = await list({ pageNum, pageSize })
    const found = rows.find(isIt)
    if (found || rows.length < pageSize) return found
  }
}
