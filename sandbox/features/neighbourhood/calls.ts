import type { Calls } from '../../listen.ts'

const resaleGoods = {
  id: 'id', userId: 'id', neighborhoodId: 'id', categoryId: 'id', categoryName: 'text', title: 'text', description: 'text',
  contactPerson: 'text', contactPhone: 'text', goodsImages: 'text', goodsImagesUrl: 'text', goodsTags: 'text', goodsTagsTemp: 'text',
  price: 'number', remark: 'text', goodsStatus: 'text', approvalStatus: 'text',
} as const

export const calls: Calls = {
  'GET /app/resaleGoods/queryGoodsCategoryList': {},
  'GET /app/resaleGoods/list': {
    query: { pageNum: 'number', pageSize: 'number', categoryId: 'id', title: 'text', goodsStatus: 'text', neighborhoodId: 'id' },
  },
  'GET /app/resaleGoods/myList': { query: { pageNum: 'number', pageSize: 'number', categoryId: 'id', title: 'text' } },
  'GET /app/resaleGoods/:id': {},
  'POST /app/resaleGoods': { body: resaleGoods },
  'PUT /app/resaleGoods': { body: resaleGoods, whole: true },
}
