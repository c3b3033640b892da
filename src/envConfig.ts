const env = import.meta.env
const server: string = env.VITE_SERVER || location.origin

function readPosition(text: string) {
  const [longitude, latitude] = text.split(',').map(Number)
  return { longitude, latitude }
}

const ownAddress = new URL(import.meta.env.BASE_URL, location.href).href

const atServer = (address: string) => address.startsWith('/') ? server + address : address

export const envConfig = {
  TOKEN_NAME: 'Authorization',
  TOKEN_PREFIX: 'Bearer ',
  BASE_URL: `${server}/app-api/`,
  UPLOAD_URL: `${server}/app-api/app/oss/upload`,
  SITE_URL: (env.VITE_SITE_URL || ownAddress).replace(/\/$/, ''),
  AI_URL: atServer(env.VITE_AI_URL || '/ai'),
  MAX_KB_URL: atServer(env.VITE_KNOWLEDGE_URL || `/chat/${env.VITE_KNOWLEDGE_TOKEN}`),
  /** The link that opens the partner's assistant app. */
  PLATFORM_APP_URL: env.VITE_PLATFORM_APP_URL as string,
  APP_STORE_PAGE_URL: env.VITE_APP_STORE_PAGE_URL as string,
  APP_MARKET_PAGE_URL: env.VITE_APP_MARKET_PAGE_URL as string,
  ONE_CLICK_LOGIN_URL: atServer(env.VITE_ONE_CLICK_LOGIN_URL || '/cloud/one-click-login'),
  PRIVACY_POLICY_URL: atServer(env.VITE_PRIVACY_POLICY_URL || '/agreement?agreementKey=privacy_policy'),
  JG_JPUSH_KEY: env.VITE_PUSH_KEY as string,
  IMAGE_PRE_URL: atServer(env.VITE_IMAGE_URL || '/cdn/'),
  MALL_IMAGE_PRE_URL: atServer(env.VITE_MALL_IMAGE_URL || '/cdn/mall/'),
  /** Addresses that begin with one of these lead to uploaded files. */
  FILE_URLS: [`${server}/app-api/wflow/res/`, ...(env.VITE_FILES_URL || '/oss/,/cdn/').split(',').map(atServer)] as string[],
  MALL_URL: atServer(env.VITE_MALL_URL || '/mall'),
  MALL_ORDER_DETAIL_URL: '/pages/goods/order_details/index',
  MALL_ORDER_PAY_URL: '/pages/goods/order_payment/index',
  MALL_MERCHANT_CODE: Number(env.VITE_MALL_MERCHANT_CODE),
  WEBVIEW_BRIDGE_TRUSTED_ORIGINS: (env.VITE_TRUSTED_ORIGINS || server).split(',') as string[],
  WEBVIEW_BRIDGE_APP_CODE: 'wlm',
  WEBVIEW_BRIDGE_APP_NAME: 'Welmo',
  WEBVIEW_BRIDGE_ENABLE_ALLINPAY_PAY: env.VITE_ALLINPAY_PAY !== 'false',
  ALLINPAY_WX_MINI_PROGRAM_ID: env.VITE_ALLINPAY_WX_MINI_PROGRAM_ID as string,
  ALLINPAY_ALIPAY_APP_ID: env.VITE_ALLINPAY_ALIPAY_APP_ID as string,
  /** The map must use GCJ-02 coordinates, like all positions in the app. */
  MAP_TILE_URL: atServer(env.VITE_MAP_TILE_URL),
  MAP_CREDIT: env.VITE_MAP_CREDIT as string,
  MAP_SEARCH_URL: atServer(env.VITE_MAP_SEARCH_URL),
  MAP_SEARCH_KEY: env.VITE_MAP_SEARCH_KEY as string,
  MAP_ROUTE_URL: env.VITE_MAP_ROUTE_URL as string,
  addressDefaultCentre: readPosition(env.VITE_ADDRESS_CENTRE),
  SERVICE_HOTLINE: env.VITE_SERVICE_HOTLINE as string,
  AI_SERVICE_HOTLINE: (env.VITE_AI_HOTLINE || env.VITE_SERVICE_HOTLINE) as string,
  SERVICE_CITY: env.VITE_SERVICE_CITY as string,
  DEFAULT_REGION: env.VITE_DEFAULT_REGION as string,
  DEMO_SERVICE_HOTLINE: (env.VITE_DEMO_HOTLINE || env.VITE_SERVICE_HOTLINE) as string,
  DEMO_COVER_IMAGE_URL: atServer(env.VITE_DEMO_COVER_URL || '/cdn/photo/broom.jpg?seed=demo&size=800x450'),
  DEMO_VIDEO_URL: atServer(env.VITE_DEMO_VIDEO_URL || '/cdn/video/garden.mp4'),
  SERVICE_CHAT: { corpId: env.VITE_SERVICE_CORP_ID as string, url: env.VITE_SERVICE_CHAT_URL as string },
  /** The community's id on the canteens' platform. */
  CATERING_TENANT_ID: env.VITE_CATERING_TENANT as string,
  /** The path of the call that returns a link to a partner's page. */
  SSO_PATH: env.VITE_SSO_PATH as string,
  /** If the path is empty, the page with all orders has no tab for prepaid cards. */
  CARD_ORDERS_PATH: (env.VITE_CARD_ORDERS_PATH ?? '') as string,
  /** The page for ordering at a restaurant table. */
  RMS_TABLE_URL: env.VITE_TABLE_URL ? new URL(env.VITE_TABLE_URL, server).href : '',
}

export const cipherKeys = {
  record: { key: env.VITE_RECORD_KEY as string, iv: env.VITE_RECORD_IV as string },
  sm2: {
    publicKey: env.VITE_SM2_PUBLIC_KEY as string,
    privateKey: env.VITE_SM2_PRIVATE_KEY as string,
    /** Set this to "04" if the server expects these characters before the encrypted text. */
    pointMark: env.VITE_SM2_POINT_MARK as string,
  },
  sm4: { key: env.VITE_SM4_KEY as string, iv: env.VITE_SM4_IV as string },
  /** If `plain` is true, the app also reads codes that aren't encrypted. */
  personalCode: { key: env.VITE_QR_KEY as string, iv: env.VITE_QR_IV as string, plain: env.VITE_QR_PLAIN !== 'false' },
  /** In `token`, the app replaces "{phone}" with the user's phone number. */
  partner: { key: env.VITE_PARTNER_KEY as string, iv: env.VITE_PARTNER_IV as string, token: env.VITE_PARTNER_TOKEN as string },
  merchant: { appId: env.VITE_MALL_APP_ID as string, key: env.VITE_MALL_KEY as string, iv: env.VITE_MALL_IV as string },
}

/** `id` is what WeChat calls the original id of a mini-program, such as "gh_sandbox01". */
interface MiniProgram { appid: string, id: string, path: string }
export const miniPrograms: MiniProgram[] = JSON.parse(env.VITE_MINI_PROGRAMS || '[]')
