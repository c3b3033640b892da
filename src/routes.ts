/** Every page of the app by its address, as menus, messages and codes name it. Each feature names its own. */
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

/** How a page shows. */
interface PageSettings {
  title: string
  /** The screen draws its own navigation bar; otherwise the page shows the title over it. */
  ownBar?: boolean
  pullDown?: boolean
  /** How near the end, in px, the bottom counts as reached. */
  reachBottom?: number
  /** The page itself doesn't scroll. */
  fixed?: boolean
  /** A black bar with a white title. */
  dark?: boolean
  transparent?: boolean
  /**
   * It needs what only the app itself can tell, such as a sum, or another app that hands somebody over, or a site that the service
   * trusts. So no link opens it: links only say what to show.
   */
  toldBy?: 'app' | 'otherApp' | 'trustedSite'
}

/** The pages of a feature by their addresses, each with its screen's file below the feature's `pages/`. */
export type Pages = Record<string, PageSettings & { screen: string }>

export interface Route extends PageSettings {
  path: string
  tab?: boolean
  /** The screen's file. */
  file: string
}

export const homePath = 'pages/home/home'

export const tabBar = [
  { path: homePath, text: '首页', icon: 'home' },
  { path: 'pages/video/monitor', text: '监控', icon: 'video' },
  { path: 'pages/car/order', text: '订单', icon: 'order' },
  { path: 'pages/mime/mime', text: '我的', icon: 'mine' },
] as const

const features = {
  account, activities, assistant, borrowing, care, cars, catalogue, childcare, fees, health, home, housekeeping,
  houseMarket, houses, laundry, login, monitoring, neighbourhood, news, orders, outsidePages, payment, points,
  property, renovation, repairs, serviceOrders, servicePoint, venues, visitors, votes, washCar, wedding, workflow,
}

const routes = new Map<string, Route>()
for (const [feature, pages] of Object.entries<Pages>(features)) {
  for (const [path, { screen, ...settings }] of Object.entries(pages)) {
    routes.set(path, { path, file: `/src/features/${feature}/pages/${screen}.vue`, ...settings })
  }
}
for (const { path } of tabBar) routes.get(path)!.tab = true

type Features = typeof features
export type PagePath = { [Feature in keyof Features]: `/${keyof Features[Feature] & string}` }[keyof Features]

/** An address written in the code must name a page; one that comes from elsewhere is found out when it opens. */
export type PageAddress<Text extends string> = Text extends `${infer Path}?${string}` ? [PageAddress<Path>] extends [never] ? never : Text
  : string extends Text ? Text
  : Text extends PagePath ? Text
  : [Extract<PagePath, Text>] extends [never] ? never : Text

/** Pages that had another route once: old links, menus and rules still name it. */
export const formerPaths = new Map(['login', 'register', 'bindPhone', 'forgetPassword', 'harmonyPrivacy'].map(page =>
  [`pages/login/${page}`, `pagesSub/login/${page}`]))

export const findRoute = (path: string) => routes.get(formerPaths.get(path) ?? path)
export const allRoutes = () => [...routes.values()]
