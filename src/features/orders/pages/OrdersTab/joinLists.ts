import { maxPageSize, type PageRequest } from '@/api/request'

interface Row { id: string, createTime?: string }
type ListPage<Order> = (page: PageRequest) => Promise<{ rows: Order[] }>

async function listFirst<Order extends Row>(list: ListPage<Order>, count: number) {
  const pageSize = Math.min(count, maxPageSize)
  const pages = await Promise.all(Array.from({ length: Math.ceil(count / pageSize) }, (_, index) => list({ pageNum: index + 1, pageSize })))
  // Some servers send their last page again when asked for a later one.
  return [...new Map(pages.flatMap(({ rows }) => rows).map(row => [row.id, row])).values()]
}

const timeOf = ([next]: Row[]) => next?.createTime ?? ''

/** Returns one page of several lists together, the latest rows first. */
export async function joinLists<Order extends Row>(lists: ListPage<Order>[], { pageNum, pageSize }: PageRequest) {
  const end = pageNum * pageSize
  const left = (await Promise.all(lists.map(list => listFirst(list, end + 1)))).filter(({ length }) => length)
  const rows: Order[] = []
  // The rows of each list keep their order, so that all pages agree, however the server sorts them.
  while (rows.length <= end && left.some(({ length }) => length)) {
    rows.push(left.reduce((one, other) => !one.length || timeOf(other) > timeOf(one) ? other : one).shift()!)
  }
  return { rows: rows.slice(end - pageSize, end), isEnd: rows.length <= end }
}
