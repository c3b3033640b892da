/*
 * Connects the addresses of the news pages with their screens and titles. Neighbourhood news and
 * property news have separate lists and separate detail pages, and the addresses of the two groups
 * start differently.
 */
import type { FeatureRoutes } from '@/platform/pages'

export const news = {
  'pagesneighborhood/neighborhoodNews/list': { screen: 'neighbourhood/NeighbourhoodNews', title: '公告' },
  'pagesneighborhood/neighborhoodNews/detail': { screen: 'neighbourhood/NeighbourhoodArticle', title: '详情' },
  'pagesProperty/notice': { screen: 'PropertyNotices', title: '公告' },
  'pagesProperty/hotTopic': { screen: 'HotTopics', title: '社区热点' },
  'pagesProperty/detail/detail': { screen: 'HotTopic', title: '详情' },
  'pagespropertyServices/convenience-consulting/convenience-consulting': { screen: 'ConvenienceNews', title: '便民资讯' },
  'pagespropertyServices/public-welfare/public-welfare': { screen: 'PublicWelfare', title: '公益信息' },
} satisfies FeatureRoutes
