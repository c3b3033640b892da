/** The catering platform is a separate server whose address comes from our own server. */
import { getConfigKey } from '@/api/config'
import { ApiError, failureKinds } from '@/api/failures'
import { envConfig } from '@/envConfig'
import { http } from '@/platform/http'
import { store } from '@/store'
import { readJson } from '@/utils/readJson'
import { asList, asRecord, firstGiven } from '@/utils/shapes'
import { encryptPhoneToken } from '@/services/links/thirdPartyAuth'

interface CateringStall {
  stallId?: string
  stallName?: string
  name?: string
  canteenId?: string
  regionId?: string
  mealType?: string
  remark?: string
}

const successCodes = ['0', '200']

interface CateringAnswer {
  /** One of `successCodes` if the call has succeeded. It may be a number or a text. */
  code?: string
  msg?: string
  message?: string
  data?: unknown
}

/**
 * The request paths begin with a slash, so slashes at the end are removed here. An address without
 * a scheme gets plain http.
 */
function normalizeAddress(address: string) {
  const fullAddress = /^https?:\/\//i.test(address) ? address : `http://${address}`
  return fullAddress.replace(/\/+$/, '')
}

async function readCateringConfig() {
  // Both values are read together. If either read fails, both become empty, so the call ends with
  // the error about the address below, even if only the tenant couldn't be read.
  const [address, tenantId] = await Promise.all(['cy.jump.url', 'cy.tenant'].map(getConfigKey)).catch((error) => {
    console.warn('[餐饮第三方] 读取系统参数失败:', error)
    return ['', '']
  })
  if (!address) throw new Error('餐饮跳转路径未配置，请联系管理员配置 cy.jump.url')
  // An empty tenant alone is no error, because the app's own configuration fills it in.
  return { baseUrl: normalizeAddress(address), tenantId: tenantId || envConfig.CATERING_TENANT_ID }
}

async function cateringRequest(path: string, body: object) {
  const { baseUrl, tenantId } = await readCateringConfig()
  // `tenantId` comes after the body's fields, so a body can't override it. Any failure of the
  // transport, including the timeout of 20 seconds, becomes `unanswered`, which leaves open
  // whether the platform has acted.
  const { text } = await http({
    url: baseUrl + path, method: 'POST', headers: { 'content-type': 'application/json' }, data: { ...body, tenantId }, timeout: 20000,
  }).reply.catch(() => { throw new ApiError({ code: failureKinds.unanswered }) })
  const answer = readJson<CateringAnswer>(text)
  // A reply that isn't readable or has no code counts as unanswered too, not as a refusal.
  if (!answer || firstGiven(answer.code) === undefined) throw new ApiError({ code: failureKinds.unanswered, msg: '第三方接口无响应' })
  const { code, msg, message, data } = answer
  // The code is compared as a text, so 200 and "200" both succeed.
  if (!successCodes.includes(String(code))) throw new ApiError({ code, msg: msg || message || '第三方接口调用失败', data })
  return answer
}

/** The platform doesn't always put the stalls in the same field. */
function findStalls(data: unknown) {
  const { stalls, rows, list, data: inner } = asRecord<Record<string, unknown>>(data)
  // The first array wins, even an empty one: `{ rows: [], list: [stall] }` gives no stalls. The
  // order of the places therefore matters.
  const places = [data, stalls, rows, list, inner, asRecord<{ stalls: unknown }>(inner).stalls]
  return asList<CateringStall>(places.find(Array.isArray))
}

export async function listCateringStalls() {
  const { phonenumber, userId, userName } = store.userInfo
  // The token is made from the phone number if there is one, and otherwise from the next value
  // that is given.
  const user = firstGiven<string | number | undefined>(phonenumber, userId, userName)
  if (user === undefined) throw new Error('无法获取登录用户信息')
  const answer = await cateringRequest('/app/thirdPlatform/stallAdmin/stalls', { token: encryptPhoneToken(String(user)) })
  // Without `data`, the whole answer is searched, which finds stalls that stand next to `code`.
  return findStalls(answer.data || answer)
}

/** The platform takes the money from the customer's account. */
export async function verifyOnsiteOrder({ customerPhonenumber, orderAmount, stall }: {
  customerPhonenumber: string
  /** The amount in yuan. */
  orderAmount: number
  stall: CateringStall
}) {
  // These checks come before the request, so a wrong entry never reaches the platform.
  // `Number.isFinite` also rejects `NaN`, which a badly typed amount can become.
  if (!customerPhonenumber) throw new Error('顾客手机号不能为空')
  if (firstGiven(stall.stallId) === undefined) throw new Error('档口不能为空')
  if (!(Number.isFinite(orderAmount) && orderAmount > 0)) throw new Error('订单金额必须大于0')
  const { stallId, canteenId, regionId, mealType, remark } = stall
  // Optional fields without a value are left out of the body instead of being sent empty.
  const given = Object.entries({ canteenId, regionId, mealType, remark }).filter(([, value]) => firstGiven(value) !== undefined)
  return cateringRequest('/app/thirdPlatform/onsiteOrder/verify', {
    token: encryptPhoneToken(customerPhonenumber), orderAmount, stallId, ...Object.fromEntries(given),
  })
}
