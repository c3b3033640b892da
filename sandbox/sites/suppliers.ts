/*
 * Answers `/suppliers` with a fixed list as JSON, wrapped in an object with the field `rows`; the
 * request itself is ignored.
 */
import type { Sandbox } from '../http.ts'

const suppliers = [
  { id: 301, label: '杭州诚达办公用品', goods: '办公' },
  { id: 302, label: '浙北五金建材', goods: '维修' },
  { id: 303, label: '绿源保洁物资', goods: '保洁' },
]

export function suppliersSite({ site }: Sandbox) {
  site('/suppliers', (_request, response) => {
    response.setHeader('Content-Type', 'application/json; charset=utf-8')
    response.end(JSON.stringify({ rows: suppliers }))
  })
}
