import type { Pages } from '@/routes'

export const news = {
  'pagesneighborhood/neighborhoodNews/list': { screen: 'neighbourhood/NeighbourhoodNews', title: '社区公告', ownBar: true },
  'pagesneighborhood/neighborhoodNews/detail': { screen: 'neighbourhood/NeighbourhoodArticle', title: '公告详情', ownBar: true },
  'pagesProperty/notice': { screen: 'PropertyNotices', title: '小区公告', ownBar: true },
  'pagesProperty/hotTopic': { screen: 'HotTopics', title: '社区热点', ownBar: true },
  'pagesProperty/detail/detail': { screen: 'HotTopic', title: '社区热点详情', ownBar: true },
  'pagespropertyServices/convenience-consulting/convenience-consulting': { screen: 'ConvenienceNews', title: '便民资讯', ownBar: true },
  'pagespropertyServices/public-welfare/public-welfare': { screen: 'PublicWelfare', title: '公益信息', ownBar: true },
} satisfies Pages
