import type { Calls } from '../../listen.ts'

const page = { pageNum: 'number', pageSize: 'number' } as const
const resaleGoods = {
  id: 'id', userId: 'id', neighborhoodId: 'id', categoryId: 'id', categoryName: 'text', title: 'text', description: 'text',
  contactPerson: 'text', contactPhone: 'text', goodsImages: 'text', goodsImagesUrl: 'text', goodsTags: 'text', goodsTagsTemp: 'text',
  price: 'number', remark: 'text', goodsStatus: 'text', approvalStatus: 'text',
} as const

export const calls: Calls = {
  'GET /app/resaleGoods/queryGoodsCategoryList': {},
  'GET /app/resaleGoods/list': {
    query: { ...page, categoryId: 'id', title: 'text', goodsStatus: 'text', neighborhoodId: 'id' },
  },
  'GET /app/resaleGoods/myList': { query: { ...page, categoryId: 'id', title: 'text' } },
  'GET /app/resaleGoods/:id': {},
  'POST /app/resaleGoods': { body: resaleGoods },
  'PUT /app/resaleGoods': { body: resaleGoods, whole: true },

  'GET /app/neighborhoodHelp/list': { query: { ...page, neighborhoodId: 'id', content: 'text', orderByLike: 'flag' } },
  'GET /app/neighborhoodHelp/myList': { query: { ...page, helpStatus: 'text' } },
  'GET /app/neighborhoodHelp/myHelpList': { query: page },
  'GET /app/neighborhoodHelp/myCollectList': { query: page },
  'GET /app/neighborhoodHelp/myCommentList': { query: page },
  'GET /app/neighborhoodHelp/comment/list': { query: { ...page, helpId: 'id' } },
  'GET /app/neighborhoodHelp/:id': {},
  'POST /app/neighborhoodHelp': {
    body: { content: 'text', mediaFile: 'text', rewardIntegral: 'text', phone: 'text', secretInfo: 'text', neighborhoodId: 'id' },
  },
  'POST /app/neighborhoodHelp/like': { body: { helpId: 'id' } },
  'DELETE /app/neighborhoodHelp/like/:id': {},
  'POST /app/neighborhoodHelp/collect': { body: { helpId: 'id' } },
  'DELETE /app/neighborhoodHelp/collect/:id': {},
  'POST /app/neighborhoodHelp/accept/:id': {},
  'POST /app/neighborhoodHelp/complete/:id': {},
  'POST /app/neighborhoodHelp/cancelByPublisher/:id': { body: { cancelReason: 'text' } },
  'POST /app/neighborhoodHelp/cancelByHelper/:id': { body: { cancelReason: 'text' } },
  'POST /app/neighborhoodHelp/deleteByUser/:id': {},

  'GET /app/communityGroup/queryGroupPageList': { query: { ...page, communityId: 'id' } },
  'GET /app/communityGroup/getGroupInfo/:id': {},
  'GET /app/communityGroup/queryJoinGroupList': { query: { communityId: 'id' } },
  'POST /app/communityGroup/joinCommunityGroup': { body: { communityGroupId: 'id' } },
  'DELETE /app/communityGroup/deleteGroupDel/:id': {},
  'GET /app/communityGroup/list': { query: { ...page, communityId: 'id', communityGroupId: 'id', myJoin: 'flag', groupName: 'text' } },
  'GET /app/communityGroup/myTopicList': { query: page },
  'GET /app/communityGroup/myCommentList': { query: page },
  'GET /app/communityGroup/comment/list': { query: { ...page, topicId: 'id' } },
  'GET /app/communityGroup/:id': {},
  'POST /app/communityGroup': { body: { communityGroupId: 'text', groupName: 'text', mediaFile: 'text', content: 'text', remark: 'text' } },
  'POST /app/communityGroup/like': { body: { topicId: 'id' } },
  'DELETE /app/communityGroup/like/:id': {},
  'POST /app/communityGroup/comment': { body: { topicId: 'id', content: 'text' } },
  'POST /app/communityGroup/comment/like': { body: { commentId: 'id' } },
  'DELETE /app/communityGroup/comment/like/:id': {},

  'GET /app/neighborhoodCornerShop/list': {
    query: { ...page, longitude: 'any', latitude: 'any', areaCode: 'text', shopName: 'text', categoryId: 'id' },
  },
  'GET /app/neighborhoodCornerShop/category/list': { query: { longitude: 'any', latitude: 'any', enabled: 'text' } },
  'GET /app/neighborhoodCornerShop/rating/list': { query: { ...page, shopId: 'id' } },
  'GET /app/neighborhoodCornerShop/rating/myList': { query: page },
  'GET /app/neighborhoodCornerShop/:id': {},
  'POST /app/neighborhoodCornerShop/rating': { body: { rating: 'number', content: 'text', mediaFile: 'text', shopId: 'id' } },
  'DELETE /app/neighborhoodCornerShop/rating/:id': {},

  'GET /app/userNeighborhood/list': {},
  'GET /app/userNeighborhood/getNeighborhoodsByDistance': { query: { longitude: 'number', latitude: 'number', areaCode: 'text' } },
  'POST /app/userNeighborhood/bind/:id': {},
  'DELETE /app/userNeighborhood/unbind/:id': {},
}
