/** Anybody can make a QR code, so the app must check the content of each scanned code. */
import { isCancelledCall, type ApiError } from '@/api/failures'
import { jumpTypes } from '@/api/homePage'
import { scanSignUp } from '@/api/scanSignUp'
import { bindInviter } from '@/api/userInvite'
import { envConfig } from '@/envConfig'
import dayjs from '@/platform/dayjs'
import { pageDialogs, toast } from '@/platform/dialogs'
import { toQuery } from '@/platform/http'
import { now } from '@/platform/now'
import { originOf } from '@/platform/outsidePage/originOf'
import { push, queueModal } from '@/platform/pages'
import { loadModule } from '@/platform/release'
import { scanCode, type ScanFailure, type ScannedCode, type ScanOptions } from '@/platform/scanner'
import { store } from '@/store'
import { decryptRecord } from '@/utils/crypto/recordCipher'
import type { PersonalQrCode } from '@/utils/crypto/smCrypto'
import { parseJson } from '@/utils/parseJson'
import { showPromptModal } from '@/utils/showPromptModal'
import { getQueryValue } from '@/utils/urlQuery'
import { handleMenuJump, openRoute } from '../links/openMenu'
import { sendCode } from '../sendCode'
import { refreshHouses } from '../session/houses'
import { askGuestToSignIn, runAfterSignIn } from '../session/wantedPage'
import { parseVenueScene } from './venueCode'

interface ScanPayload {
  type?: string
  /** In most types of codes, this is the query of the page that opens. */
  params?: unknown
  id?: string
  communityId?: string
  code?: string
  /** The address of the page for ordering at a restaurant table. It may be encrypted. */
  requestUrl?: string
}

interface ScannedProduct {
  detailId?: string
  code?: string
}

export interface MallShareLink {
  type: 'groupBuy' | 'statusPage' | 'productShare'
  params: Record<string, string>
  origin: string
}

export interface ScanQrCodeOptions extends ScanOptions {
  scanDetailResult?: (product: ScannedProduct) => void
  scanGroupBuyResult?: (link: MallShareLink) => void
  /** This address is used if the code of a restaurant table contains none. */
  requestUrl?: string
  /** Receives the scanned code. Without this function, the app opens the page for the code. */
  success?: (code: ScannedCode) => unknown
  fail?: (failure: ScanFailure) => unknown
}

/**
 * Reports whether the account has a house in the community. If the list was loaded and contains
 * none, the offer to bind one isn't awaited, so the caller gets false while the dialog is still
 * open.
 */
async function hasHouseIn(communityId: unknown) {
  const { modal } = pageDialogs()
  async function offerHouseBinding() {
    const { confirm } = await modal({ title: '温馨提示', text: '您还未绑定该小区，是否前往绑定？' })
    if (confirm) void push('/pagesSub/house/addHouse')
  }
  // The code may contain the id as a number, so it's compared as text: 12 matches a house with
  // '12'.
  const isThere = () => store.houseList.some(house => house.communityId === String(communityId))
  // If the house isn't in the list, it may be new, so the app loads the list again.
  const findHouses = async () => {
    await store.ensureAccount()
    if (!isThere()) await refreshHouses()
  }
  // A failed load gives false here, so the app doesn't claim that a house is missing when it just
  // couldn't find out.
  const isKnown = await findHouses().then(() => true, () => false)
  if (isKnown && !isThere()) void offerHouseBinding()
  return isThere()
}

async function checkInParticipant({ id = '' }: ScanPayload) {
  const { confirm, content } = await showPromptModal({
    title: '提示',
    placeholder: '请输入签到人数',
    inputType: 'number',
    // Only digits pass: “12” is accepted, while an empty text, “1.5” and “-2” give the message.
    // `Number` below relies on this.
    validate: text => /^\d+$/.test(text) || '请输入正确的签到人数',
  })
  if (!confirm) return
  // The id is part of the name, so a refusal mentions an earlier unanswered try only if that try
  // was for the same id. Cancelled calls show no toast, and `sendCode` turns a 401 into one of
  // those.
  await sendCode(`signUp:${id}`, () => scanSignUp({ signupId: id, signUpCount: Number(content) }))
    .then(() => toast('签到成功'), (error: ApiError) => isCancelledCall(error) || toast({ text: error.msg, duration: 5000 }))
}

/**
 * `params` wins over `id`: a code with `params` 'a=1' and `id` '7' opens the route with '?a=1',
 * and the id is dropped.
 */
const openPage = (route: string) => async ({ params, id }: ScanPayload) =>
  void (params ? openRoute(`${route}?${params}`) : push(route, { id }))

/**
 * The key comes from the scanned text, so this is a Map: the type 'constructor' finds nothing
 * here, whereas a plain object would return an inherited member. `openOwnCode` handles three other
 * types before it looks here.
 */
const scanRouteTable = new Map([
  ['visitor', openPage('/pagespropertyServices/visitorRegister/verifyqrcode')],
  ['invitation', openPage('/pagespropertyServices/visitorInvitation/myInvitation/verifyqrcode')],
  ['rentalBorrow', openPage('/pagespropertyServices/RentalBorrow/RentalBorrow')],
  ['renovation', openPage('/pagesProperty/renovation/voucher')],
  ['washCar', openPage('/pagesSub/washCar/index')],
  ['chargeServicePointPay', openPage('/pagesCharge/servicePoint/pay')],
  ['volunteer', checkInParticipant],
])

/** The inviter stays for good, and the user may not be the one who has scanned the code. */
async function offerInviteCode(inviteCode: string) {
  const answer = await queueModal(modal => modal({ title: '提示', text: '登录前扫描了邀请码，是否绑定邀请关系？', confirmText: '绑定' }))
  if (answer?.confirm) await bindInviteCode(inviteCode)
}

async function bindInviteCode(inviteCode?: string) {
  const { modal, showLoading } = pageDialogs()
  if (!inviteCode) return '二维码格式错误'
  if (!store.token) {
    const { confirm } = await modal({ title: '提示', text: '请先登录后再扫码绑定邀请关系', confirmText: '去登录' })
    if (!confirm) return
    runAfterSignIn(() => offerInviteCode(inviteCode))
    return void push('/pagesSub/login/login')
  }
  const hideLoading = showLoading('绑定中')
  const bound = await bindInviter({ inviteCode }).then(() => true, () => false).finally(hideLoading)
  if (!bound) return
  // The binding is already saved at this point, so a failed refresh is only logged and the success
  // message still appears.
  await store.RefreshUserInfo().catch(() => console.warn('刷新用户信息失败'))
  toast({ text: '绑定成功', icon: 'success' })
}

/** The page gets the user's token, so it must belong to the site in the app's settings. */
function resolveTableOrderingUrl(address?: string) {
  const configured = envConfig.RMS_TABLE_URL
  const text = typeof address === 'string' ? address.trim() : ''
  if (!text) return configured
  const { href } = new URL(/^https?:\/\//i.test(text) ? text : decryptRecord(text))
  if (originOf(href) !== new URL(configured).origin) throw new Error('a table-ordering page of another site')
  return href
}

function openTableOrdering({ type, params, requestUrl }: ScanPayload) {
  // This check must come before the address is resolved. With an empty setting, `new
  // URL(configured)` could throw, and the user would read that the code is malformed instead of
  // that ordering is closed.
  if (!envConfig.RMS_TABLE_URL) return '扫码点餐暂未开放'
  const address = resolveTableOrderingUrl(requestUrl)
  const menuRoute = `${address}${address.includes('?') ? '&' : '?'}${toQuery({ type, params })}`
  void handleMenuJump({ jumpType: jumpTypes.outsidePage, menuRoute })
}

async function openOwnCode(code: ScanPayload, options: ScanQrCodeOptions): Promise<string | void> {
  const { type = '', params, communityId } = code
  const { scanDetailResult, requestUrl } = options
  // The code's own address wins over the caller's. Without `params`, a code of this type goes on
  // to the table, which has no entry for it, and ends as an unknown type.
  if (type === 'rms_table' && params) return openTableOrdering({ ...code, requestUrl: code.requestUrl || requestUrl })
  if (type === 'invite') return bindInviteCode(code.code)
  if (type === 'scanDetail') return params && scanDetailResult ? void scanDetailResult(params) : '二维码无效'
  const open = scanRouteTable.get(type)
  if (!open) return '未知的二维码类型'
  // The type is looked up first, so a guest isn't asked to sign in for an unknown code. After
  // signing in, the whole function runs again and reaches the house check.
  if (communityId && !store.token) return askGuestToSignIn(() => openOwnCode(code, options))
  if (!communityId || await hasHouseIn(communityId)) return open(code)
}

function parseMallShareLink(text: string): MallShareLink | undefined {
  const [origin = ''] = /^https?:\/\/[^/]+/i.exec(text) ?? []
  const [gt, pt, rd, sd, orderNo, id, mt, gd] =
    ['gt', 'pt', 'rd', 'sd', 'orderNo', 'id', 'mt', 'gd'].map(key => getQueryValue(text, key))
  if (text.includes('/pages/activity/status/index')) {
    // A group purchase needs both values. A link with `gt=1&rd=5` lacks `pt`, so the next line
    // makes it a status page.
    if (gt && pt) return { type: 'groupBuy', params: { gt, pt, rd, sd }, origin }
    if (rd || orderNo) return { type: 'statusPage', params: { orderNo, rd }, origin }
  } else if (text.includes('/pages/goods/goods_details/index') && id && (mt === '2' || gd)) {
    return { type: 'productShare', params: { id, sd, mt, gd }, origin }
  }
}

/**
 * Tries three readings in turn: a venue scene, the app's own JSON, and a mall link. A mall link
 * isn't JSON, so it first produces the format message, which is dropped if `scanGroupBuyResult`
 * takes the link.
 */
async function openCode(text: string, options: ScanQrCodeOptions) {
  if (parseVenueScene({ q: text }).ok) return void push('/pagesProperty/venueRent/scanBridge', { q: text })
  // The async wrapper turns an exception from `parseJson` into a rejection, so one `catch` covers
  // both parsing and opening.
  const read = async () => openOwnCode(parseJson(text), options)
  const problem = await read().catch(() => {
    console.warn('解析二维码结果失败')
    return '二维码格式错误'
  })
  if (!problem) return
  const link = parseMallShareLink(text)
  if (link && options.scanGroupBuyResult) options.scanGroupBuyResult(link)
  else toast(problem)
}

function wasCancelled(failure: unknown) {
  const { errMsg, message } = Object(failure)
  if (String(errMsg ?? message).includes('cancel')) return true
  console.warn('扫码失败', errMsg ?? message)
  toast('扫码失败')
  return false
}

export async function scanQrCode(
  { scanType = ['qrCode'], onlyFromCamera = true, success, fail = wasCancelled, ...options }: ScanQrCodeOptions = {},
) {
  // As the second argument of `then`, `fail` receives only failures of the scanner, not errors
  // thrown by `success`.
  await scanCode({ scanType, onlyFromCamera }).then(success ?? (({ result }) => openCode(result, options)), fail)
}

interface ScanPersonalCodeOptions extends ScanOptions {
  onPersonalQrCode?: (code: PersonalQrCode) => void
  onCancel?: () => void
  /** Called after the user has seen the error message. */
  onInvalid?: (problem: string) => void
}

function findProblem({ type, phonenumber, startTime, endTime }: PersonalQrCode) {
  if (!['personalQrCode', 'personalQRCode'].includes(type)) return '请扫描顾客个人码'
  if (!phonenumber || !startTime || !endTime) return '个人码信息不完整'
  const [now, start, end] = [dayjs(), dayjs(startTime), dayjs(endTime)]
  if (!start.isValid() || !end.isValid()) return '个人码时间无效'
  if (now.isBefore(start)) return '个人码尚未生效'
  // Both limits belong to the valid time: a code for 10:00 to 10:05 still passes at exactly
  // 10:05:00.000 and has expired a millisecond later.
  if (now.isAfter(end)) return '个人码已过期，请让顾客刷新'
}

async function readPersonalCode(text: string): Promise<PersonalQrCode | string> {
  try {
    const { smCrypto } = await loadModule(() => import('@/utils/crypto/smCrypto'))
    const code = smCrypto.parsePersonalQrCode(text)
    return findProblem(code) ?? code
  } catch (error) {
    const { message } = error as Error
    return message === '个人码解密失败' ? message : '二维码格式错误'
  }
}

type Customer = Pick<PersonalQrCode, 'phonenumber' | 'endTime'>
/**
 * Kept only in memory, so it's empty after a restart. The key joins the phone number and the end
 * time, so a code with a new end time must be scanned before `scanTimeOf` knows it.
 */
const scanTimes = new Map<string, number>()
const textOf = ({ phonenumber, endTime }: Customer) => `${phonenumber} ${endTime}`
/** Returns undefined if the customer's code wasn't scanned on this phone. Then the customer must not be charged. */
export const scanTimeOf = (customer: Customer) => scanTimes.get(textOf(customer))

function openCashier(code: PersonalQrCode) {
  scanTimes.set(textOf(code), now())
  const { phonenumber, startTime, endTime } = code
  void push('/pagesCharge/servicePoint/collect', { phonenumber, startTime, endTime })
}

export async function scanPersonalCode(
  { scanType = ['qrCode'], onlyFromCamera = true, onPersonalQrCode = openCashier, onCancel, onInvalid }: ScanPersonalCodeOptions = {},
) {
  const scanned = await scanCode({ scanType, onlyFromCamera }).catch((failure) => {
    // For a real failure `wasCancelled` has already shown the toast, so only the callback is left.
    // Both branches leave `scanned` undefined, which ends the function below.
    if (wasCancelled(failure)) onCancel?.()
    else onInvalid?.('扫码失败')
  })
  if (!scanned) return
  const code = await readPersonalCode(scanned.result)
  if (typeof code !== 'string') return onPersonalQrCode(code)
  toast(code)
  onInvalid?.(code)
}
