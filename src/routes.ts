/*
 * Joins the route tables of the features into one map from path to route, and lists the tabs. The
 * map is filled while the module loads, in an order that matters: first the features' pages, then
 * the mark on the tabs, then the older login paths, because the later steps look up what the first
 * has put in. `allRoutes` gives the result without duplicates, and the types of the feature tables
 * are merged into `AppPages`.
 */
import { account } from './features/account/routes'
import { activities } from './features/activities/routes'
import { assistant } from './features/assistant/routes'
import { borrowing } from './features/borrowing/routes'
import { care } from './features/care/routes'
import { cars } from './features/cars/routes'
import { catalogue } from './features/catalogue/routes'
import { childcare } from './features/childcare/routes'
import { fees } from './features/fees/routes'
import { health } from './features/health/routes'
import { home } from './features/home/routes'
import { housekeeping } from './features/housekeeping/routes'
import { houseMarket } from './features/houseMarket/routes'
import { houses } from './features/houses/routes'
import { laundry } from './features/laundry/routes'
import { login } from './features/login/routes'
import { monitoring } from './features/monitoring/routes'
import { neighbourhood } from './features/neighbourhood/routes'
import { news } from './features/news/routes'
import { orders } from './features/orders/routes'
import { outsidePages } from './features/outsidePages/routes'
import { payment } from './features/payment/routes'
import { points } from './features/points/routes'
import { property } from './features/property/routes'
import { renovation } from './features/renovation/routes'
import { repairs } from './features/repairs/routes'
import { serviceOrders } from './features/serviceOrders/routes'
import { servicePoint } from './features/servicePoint/routes'
import { venues } from './features/venues/routes'
import { visitors } from './features/visitors/routes'
import { votes } from './features/votes/routes'
import { washCar } from './features/washCar/routes'
import { wedding } from './features/wedding/routes'
import { workflow } from './features/workflow/routes'
import { homePath } from './platform/pages/address'
import type { FeatureRoutes, Route, Tab } from './platform/pages/routes'

export const tabBar = [
  { path: homePath, text: '首页', icon: 'home' },
  { path: 'pages/video/monitor', text: '监控', icon: 'video' },
  { path: 'pages/car/order', text: '订单', icon: 'order' },
  { path: 'pages/mime/mime', text: '我的', icon: 'mine' },
] satisfies Tab[]

/**
 * Each key is also the name of the feature's folder, because the loop below builds file paths from
 * it.
 */
const features = {
  account, activities, assistant, borrowing, care, cars, catalogue, childcare, fees, health, home, housekeeping,
  houseMarket, houses, laundry, login, monitoring, neighbourhood, news, orders, outsidePages, payment, points,
  property, renovation, repairs, serviceOrders, servicePoint, venues, visitors, votes, washCar, wedding, workflow,
}

export const routes = new Map<string, Route>()
for (const [feature, pages] of Object.entries<FeatureRoutes>(features)) {
  for (const [path, { screen, ...settings }] of Object.entries(pages)) {
    // In `home`, a `screen` of 'HomePage' becomes `/src/features/home/pages/HomePage.vue`. If two
    // features have the same path, the later one wins.
    routes.set(path, { path, file: `/src/features/${feature}/pages/${screen}.vue`, ...settings })
  }
}
// A tab whose path no feature has throws here, while the module loads.
for (const { path } of tabBar) routes.get(path)!.tab = true

// Old links, old menus and the server's lists of pages may still contain these earlier routes.
for (const page of ['login', 'register', 'bindPhone', 'forgetPassword', 'harmonyPrivacy']) {
  // Both keys lead to one object, so its `path` stays the newer one under `pagesSub`.
  routes.set(`pages/login/${page}`, routes.get(`pagesSub/login/${page}`)!)
}

type Features = typeof features
declare module './platform/pages/routes' {
  interface AppPages extends Features {}
}

/**
 * The set drops the second mention of a route that has two paths.
 */
export const allRoutes = () => [...new Set(routes.values())]
