/*
 * Connects the addresses of the neighbourhood pages with their screens and titles: the market,
 * interest groups, help between neighbours, corner shops, and the choice of a neighbourhood. It is
 * plain data without logic of its own.
 */
import type { FeatureRoutes } from '@/platform/pages'

/**
 * The keys have no slash at the start, while callers push the same path with one, such as
 * '/pagesneighborhood/cornerShop/list'. Callers write these addresses out, so a changed key must
 * be changed there too. `satisfies` checks the entries against FeatureRoutes but keeps the exact
 * keys in the type.
 */
export const neighbourhood = {
  'pagesneighborhood/usedMarket/list': { screen: 'market/MarketList', title: '跳蚤市场' },
  'pagesneighborhood/usedMarket/myList': { screen: 'market/MyGoods', title: '我的发布' },
  'pagesneighborhood/interest-community/index': { screen: 'groups/GroupsHome', title: '兴趣社区', customNavBar: true },
  'pagesneighborhood/interest-community/detail': { screen: 'groups/GroupDetail', title: '兴趣社群' },
  'pagesneighborhood/interest-community/post': { screen: 'groups/TopicForm', title: '发帖', onlyFrom: 'app' },
  'pagesneighborhood/interest-community/myList': { screen: 'groups/MyTopics', title: '我的动态' },
  'pagesneighborhood/interest-community/topic': { screen: 'groups/TopicDetail', title: '帖子详情' },
  'pagesneighborhood/neighborhoodHelp/list': { screen: 'help/HelpList', title: '邻居帮忙' },
  'pagesneighborhood/neighborhoodHelp/postHelp': { screen: 'help/HelpForm', title: '发起帮忙' },
  'pagesneighborhood/neighborhoodHelp/myList': { screen: 'help/MyHelp', title: '我的动态' },
  'pagesneighborhood/neighborhoodHelp/detail': { screen: 'help/HelpDetail', title: '动态详情' },
  'pagesneighborhood/cornerShop/list': { screen: 'shops/ShopList', title: '街角好店', customNavBar: true },
  'pagesneighborhood/cornerShop/detail': { screen: 'shops/ShopDetail', title: '好店详情' },
  'pagesneighborhood/cornerShop/publish': { screen: 'shops/ShopReview', title: '发布评价' },
  'pagesneighborhood/cornerShop/myList': { screen: 'shops/MyShopReviews', title: '我的评价' },
  'pagesneighborhood/selectNeighborhood/list': { screen: 'JoinNeighbourhood', title: '请选择社区' },
  'pagesneighborhood/usedMarket/publish': { screen: 'market/GoodsForm', title: '发布闲置' },
  'pagesneighborhood/usedMarket/detail': { screen: 'market/GoodsDetail', title: '闲置转卖详情' },
} satisfies FeatureRoutes
