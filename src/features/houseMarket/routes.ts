/*
 * Maps the addresses of the house market pages to their screens. Renting and selling use the same
 * five screens, and the `familyName` in the props, a key of `homeFamilies`, decides which group of
 * listings a screen shows.
 */
import type { FeatureRoutes } from '@/platform/pages'

/**
 * Each key is the `folder` of a family without its leading slash, followed by the page, so a
 * change to one needs the same change in the other. `satisfies` checks the entries but keeps their
 * exact keys in the type.
 */
export const houseMarket = {
  'pagesneighborhood/propertyRent/list': { screen: 'HomeBrowser', props: { familyName: 'renting' }, title: '出租/求租', customNavBar: true },
  'pagesneighborhood/propertyRent/publish': {
    screen: 'PublishHome', props: { familyName: 'renting' }, title: '发布出租/求租', customNavBar: true,
  },
  'pagesneighborhood/propertyRent/myList': { screen: 'OwnHomes', props: { familyName: 'renting' }, title: '我的' },
  'pagesneighborhood/propertyRent/detail': { screen: 'HomeDetail', props: { familyName: 'renting' }, title: '详情' },
  'pagesneighborhood/propertyRent/manageList': { screen: 'ManagedHomes', props: { familyName: 'renting' }, title: '出租/求租' },
  'pagesneighborhood/propertyBuySell/list': { screen: 'HomeBrowser', props: { familyName: 'selling' }, title: '卖房/买房', customNavBar: true },
  'pagesneighborhood/propertyBuySell/publish': {
    screen: 'PublishHome', props: { familyName: 'selling' }, title: '发布卖房/买房', customNavBar: true,
  },
  'pagesneighborhood/propertyBuySell/myList': { screen: 'OwnHomes', props: { familyName: 'selling' }, title: '我的' },
  'pagesneighborhood/propertyBuySell/detail': { screen: 'HomeDetail', props: { familyName: 'selling' }, title: '详情' },
  'pagesneighborhood/propertyBuySell/manageList': { screen: 'ManagedHomes', props: { familyName: 'selling' }, title: '管理卖房/买房' },
} satisfies FeatureRoutes
