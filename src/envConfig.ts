/** Settings of the deployment, fixed when the app is built. `.env` names those that have a default, `.env.sandbox` the others. */
const env = import.meta.env
const server: string = env.VITE_SERVER || location.origin

function readPosition(text: string) {
  const [longitude, latitude] = text.split(',').map(Number)
  return { longitude, latitude }
}

/** The app's own address, also if it lies below another path. */
const ownAddress = new URL(import.meta.env.BASE_URL, location.href).href

/** Any address may be a path of the service. */
const atServer = (address: string) => address.startsWith('/') ? server + address : address

export const envConfig = {
  TOKEN_NAME: 'Authorization',
  TOKEN_PREFIX: 'Bearer ',
  BASE_URL: `${server}/app-api/`,
  UPLOAD_URL: `${server}/app-api/app/oss/upload`,
  /** The address in links that people share. */
  SITE_URL: (env.VITE_SITE_URL || ownAddress).replace(/\/$/, ''),
  AI_URL: atServer(env.VITE_AI_URL || '/ai'),
  MAX_KB_URL: atServer(env.VITE_KNOWLEDGE_URL || `/chat/${env.VITE_KNOWLEDGE_TOKEN}`),
  /** The platform's own app, and its pages in the stores of iPhones and of other phones. */
  PLATFORM_APP_URL: env.VITE_PLATFORM_APP_URL as string,
  APP_STORE_PAGE_URL: env.VITE_APP_STORE_PAGE_URL as string,
  APP_MARKET_PAGE_URL: env.VITE_APP_MARKET_PAGE_URL as string,
  /** The cloud function that turns the carrier's authorisation into a session. */
  ONE_CLICK_LOGIN_URL: atServer(env.VITE_ONE_CLICK_LOGIN_URL || '/cloud/one-click-login'),
  PRIVACY_POLICY_URL: atServer(env.VITE_PRIVACY_POLICY_URL || '/agreement?agreementKey=privacy_policy'),
  JG_JPUSH_KEY: env.VITE_PUSH_KEY as string,
  IMAGE_PRE_URL: atServer(env.VITE_IMAGE_URL || '/cdn/'),
  MALL_IMAGE_PRE_URL: atServer(env.VITE_MALL_IMAGE_URL || '/cdn/mall/'),
  /** The places of uploaded files. */
  FILE_URLS: [`${server}/app-api/wflow/res/`, ...(env.VITE_FILES_URL || '/oss/,/cdn/').split(',').map(atServer)] as string[],
  MALL_URL: atServer(env.VITE_MALL_URL || '/mall'),
  MALL_ORDER_DETAIL_URL: '/pages/goods/order_details/index',
  MALL_ORDER_PAY_URL: '/pages/goods/order_payment/index',
  MALL_MERCHANT_CODE: Number(env.VITE_MALL_MERCHANT_CODE),
  WEBVIEW_BRIDGE_TRUSTED_ORIGINS: (env.VITE_TRUSTED_ORIGINS || server).split(',') as string[],
  WEBVIEW_BRIDGE_APP_CODE: 'wlm',
  WEBVIEW_BRIDGE_APP_NAME: 'Welmo',
  WEBVIEW_BRIDGE_ENABLE_ALLINPAY_PAY: env.VITE_ALLINPAY_PAY !== 'false',
  /** The payment provider's mini-programs. */
  ALLINPAY_WX_MINI_PROGRAM_ID: env.VITE_ALLINPAY_WX_MINI_PROGRAM_ID as string,
  ALLINPAY_ALIPAY_APP_ID: env.VITE_ALLINPAY_ALIPAY_APP_ID as string,
  /** Map tiles, in GCJ-02 as every position in the app. */
  MAP_TILE_URL: atServer(env.VITE_MAP_TILE_URL),
  /** The tiles' copyright line. */
  MAP_CREDIT: env.VITE_MAP_CREDIT as string,
  MAP_SEARCH_URL: atServer(env.VITE_MAP_SEARCH_URL),
  MAP_SEARCH_KEY: env.VITE_MAP_SEARCH_KEY as string,
  /** Opens the user's own map app with the way to a place. */
  MAP_ROUTE_URL: env.VITE_MAP_ROUTE_URL as string,
  /** The centre of the map for a new address, if the position isn't known. */
  addressDefaultCentre: readPosition(env.VITE_ADDRESS_CENTRE),
  /** Customer service's number until the service names another one. */
  SERVICE_HOTLINE: env.VITE_SERVICE_HOTLINE as string,
  /** The city that the app serves, and in which service cards can be used. */
  SERVICE_CITY: env.VITE_SERVICE_CITY as string,
  /** Province, city and district with which choosing a region begins. */
  DEFAULT_REGION: env.VITE_DEFAULT_REGION as string,
  /** For the pages with sample orders and cameras. */
  DEMO_SERVICE_HOTLINE: (env.VITE_DEMO_HOTLINE || env.VITE_SERVICE_HOTLINE) as string,
  DEMO_COVER_IMAGE_URL: atServer(env.VITE_DEMO_COVER_URL || '/cdn/photo/broom.jpg?seed=demo&size=800x450'),
  DEMO_VIDEO_URL: atServer(env.VITE_DEMO_VIDEO_URL || '/cdn/video/garden.mp4'),
  /** Customer service's chat in WeCom. */
  SERVICE_CHAT: { corpId: env.VITE_SERVICE_CORP_ID as string, url: env.VITE_SERVICE_CHAT_URL as string },
  /** The community's number at the canteens' platform, until the service names another one. */
  CATERING_TENANT_ID: env.VITE_CATERING_TENANT as string,
  /** The call that answers an address at which the user is signed in to a partner's page. */
  SSO_PATH: env.VITE_SSO_PATH as string,
  /** The list of the user's orders of service cards; without it, the tab of all orders has no place for them. */
  CARD_ORDERS_PATH: (env.VITE_CARD_ORDERS_PATH ?? '') as string,
  /** The table-ordering page; without it, its codes open nothing. */
  RMS_TABLE_URL: env.VITE_TABLE_URL ? new URL(env.VITE_TABLE_URL, server).href : '',
}

/** Keys of the ciphers. */
export const cipherKeys = {
  record: { key: env.VITE_RECORD_KEY as string, iv: env.VITE_RECORD_IV as string },
  sm2: {
    publicKey: env.VITE_SM2_PUBLIC_KEY as string,
    privateKey: env.VITE_SM2_PRIVATE_KEY as string,
    /** "04" for a server that wants the first point marked. */
    pointMark: env.VITE_SM2_POINT_MARK as string,
  },
  sm4: { key: env.VITE_SM4_KEY as string, iv: env.VITE_SM4_IV as string },
  personalCode: { key: env.VITE_QR_KEY as string, iv: env.VITE_QR_IV as string, plain: env.VITE_QR_PLAIN !== 'false' },
  /** `token` is agreed with the partners. */
  partner: { key: env.VITE_PARTNER_KEY as string, iv: env.VITE_PARTNER_IV as string, token: env.VITE_PARTNER_TOKEN as string },
  merchant: { appId: env.VITE_MALL_APP_ID as string, key: env.VITE_MALL_KEY as string, iv: env.VITE_MALL_IV as string },
}

/** An outside WeChat mini-program: its app id, its original id and the page it opens with. */
interface MiniProgram { appid: string, id: string, path: string }
export const miniPrograms: MiniProgram[] = JSON.parse(env.VITE_MINI_PROGRAMS || '[]')
