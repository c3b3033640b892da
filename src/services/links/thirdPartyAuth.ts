/*
 * Makes the tokens and addresses that sign the user in at outside sites. Partner and merchant
 * tokens are encrypted on the phone with AES-CBC, each with its own keys and a fresh time and
 * nonce, while a single sign-on address is requested from the server.
 */
import { cbc } from '@noble/ciphers/aes.js'
import { utf8ToBytes } from '@noble/hashes/utils.js'
import { ApiError } from '@/api/failures'
import { request } from '@/api/request'
import { cipherKeys, envConfig } from '@/envConfig'
import { now } from '@/platform/now'
import { toBase64 } from '@/utils/crypto/base64'
import { buildQueryString } from '@/utils/urlQuery'

/**
 * Returns Base64. Failures are logged and thrown again as an `ApiError`, so callers have one kind
 * of error to handle. Empty text is allowed, because the cipher pads it to a full block.
 */
export function aesCbcEncrypt(text: string, key: string, iv: string) {
  try {
    if (key.length !== 32) throw new Error(`密钥长度必须为32字节，当前为${key.length}字节`)
    if (iv.length !== 16) throw new Error(`IV长度必须为16字节，当前为${iv.length}字节`)
    return toBase64(cbc(utf8ToBytes(key), utf8ToBytes(iv)).encrypt(utf8ToBytes(text)))
  } catch (error) {
    const { message } = error as Error
    console.error('AES加密失败:', message)
    throw new ApiError({ msg: `加密失败：${message}` })
  }
}

/**
 * `slice(2, 11)` drops the leading "0." and keeps at most nine base-36 characters.
 */
const freshness = () => ({ timestamp: now(), nonce: Math.random().toString(36).slice(2, 11) })

export function encryptPhoneToken(phone: string) {
  const { key, iv, token } = cipherKeys.partner
  const { timestamp, nonce } = freshness()
  const values: Record<string, string> = { phone, time: String(timestamp), nonce }
  // `token` is a template: {phone}, {time} and {nonce} are filled in wherever they occur, and all
  // other text stays as it is.
  return aesCbcEncrypt(token.replace(/{(phone|time|nonce)}/g, (_, name: string) => values[name]), key, iv)
}

export const requestSsoAddress = (target: { appId: string, redirect: string }) =>
  request<string | undefined>({ url: envConfig.SSO_PATH, params: target, isReadOnly: true })

interface MerchantUser {
  /** The user's phone number. */
  uid?: string
  merchantCode?: string | number
  extras?: Record<string, unknown>
  [field: string]: unknown
}

export function generateMerchantToken({ uid, merchantCode, extras, ...others }: MerchantUser) {
  const { appId, key, iv } = cipherKeys.merchant
  const { timestamp, nonce } = freshness()
  // Later spreads win, so a field in `extras` or `others` replaces a standard one of the same
  // name, such as `timestamp`. Fields that are undefined vanish from the JSON.
  return aesCbcEncrypt(JSON.stringify({ uid, timestamp, appId, nonce, merchantCode, ...extras, ...others }), key, iv)
}

interface MallPage extends MerchantUser {
  baseUrl: string
  orderNo?: string
  payPrice?: string | number
}

/**
 * `orderNo` and `payPrice` are split off to stand readable in the query. Everything else except
 * `baseUrl` goes into the token.
 */
export function buildMerchantMallUrl({ baseUrl, orderNo, payPrice, ...user }: MallPage) {
  if (!user.uid) throw new ApiError({ msg: '用户未登录，无法获取用户标识' })
  if (!baseUrl) throw new ApiError({ msg: '商城平台URL未配置' })
  if (!user.merchantCode) throw new ApiError({ msg: '商户代码未配置，无法跳转多租户商城' })
  const query = buildQueryString([['orderNo', orderNo], ['payPrice', payPrice], ['token', generateMerchantToken(user)]])
  return `${baseUrl}${baseUrl.includes('?') ? '&' : '?'}${query}`
}
