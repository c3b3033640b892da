import type { Connect, Plugin } from 'vite'
import { createSandbox as create } from './http.ts'
import { account } from './account.ts'
import { addresses } from './addresses.ts'
import { agreements } from './agreements.ts'
import { appointments } from './appointments.ts'
import { codes } from './codes.ts'
import { config } from './config.ts'
import { coupons } from './coupons.ts'
import { dictionary } from './dictionaries.ts'
import { catalogue } from './catalogue.ts'
import { homePage } from './homePage.ts'
import { community } from './community.ts'
import { houses } from './houses.ts'
import { mall } from './mall.ts'
import { mine } from './mine.ts'
import { map } from './map.ts'
import { navigation } from './navigation.ts'
import { healthyDiet } from './healthyDiet.ts'
import { oneClickLogin } from './oneClickLogin.ts'
import { knowledge } from './knowledge.ts'
import { messages } from './messages.ts'
import { oss } from './oss.ts'
import { partners } from './partners.ts'
import { payments } from './payments.ts'
import { pictures } from './pictures.ts'
import { recharge } from './recharge.ts'
import { cardPackages } from './servicePackages.ts'
import { serviceOrderChanges } from './serviceOrderChanges.ts'
import { serviceOrderHistory } from './serviceOrderHistory.ts'
import { serviceOrders } from './serviceOrders.ts'
import { signIn } from './signIn.ts'
import { tables } from './tables.ts'
import { videos } from './videos.ts'
import { wallet } from './wallet.ts'
import { webviewBridge } from './webviewBridge.ts'

/** A new world of its own. */
export const createSandbox = () => create([
  account,
  houses,
  addresses,
  homePage,
  navigation,
  oneClickLogin,
  webviewBridge,
  catalogue,
  coupons,
  serviceOrders,
  serviceOrderChanges,
  serviceOrderHistory,
  appointments,
  knowledge,
  community,
  mine,
  dictionary,
  pictures,
  map,
  videos,
  agreements,
  oss,
  config,
  codes,
  cardPackages,
  tables,
  messages,
  signIn,
  healthyDiet,
  wallet,
  recharge,
  payments,
  mall,
  partners,
])

/** The sandbox in the same process and port as the app. */
export function sandboxPlugin(sandbox = createSandbox()): Plugin {
  const serve = (server: { middlewares: Connect.Server }) => void server.middlewares.use(sandbox.handle)
  return { name: 'welmo-sandbox', configureServer: serve, configurePreviewServer: serve }
}
