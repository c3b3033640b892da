import type { Calls } from '../../listen.ts'

const page = { pageNum: 'number', pageSize: 'number' } as const

export const calls: Calls = {
  'GET /app/ecommerce/mall/goods/recommend': { query: page },
  'GET /app/ecommerce/mall/order/list': { query: { ...page, status: 'text' } },
}
