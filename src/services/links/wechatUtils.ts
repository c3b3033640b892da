/** What the app does with WeChat, and the codes that lead to bookable venues. */
import dayjs from 'dayjs'
import { miniPrograms } from '@/envConfig'
import { modal, toast } from '@/platform/dialogs'
import { wechat, type MiniProgramLaunch, type WechatShare } from '@/platform/wechat'
import { fromBase64 } from '@/utils/crypto/base64'
import { buildQueryString, decodeText, getQueryValue } from '@/utils/urlQuery'

function refuse(text: string): never {
  toast(text)
  throw new Error(text)
}

export interface ShareRequest extends Partial<WechatShare> {
  onSuccess?: (result: unknown) => void
  /** Takes over telling the user. */
  onFail?: (error: unknown) => void
}

/**
 * Runs on content whose gaps are already filled with '', so an absent field and an empty one are
 * refused alike.
 */
function checkShare({ type, href, imageUrl, summary }: WechatShare) {
  if (type === 0 && !(href && imageUrl)) refuse('图文分享必须提供href和imageUrl参数')
  if (type === 1 && !summary) refuse('文字分享必须提供分享内容的摘要')
  if (type === 2 && !imageUrl) refuse('图片分享必须提供imageUrl参数')
}

const shareFailures = { wechat: '微信未安装或版本过低', network: '网络异常，请检查网络设置', permission: '没有分享权限' }

function tellShareFailure(error: unknown) {
  const cause = String(Object(error).errMsg).toLowerCase()
  // A cancelled share, such as 'share:fail cancel', isn't reported. This must come before the
  // lookup, or the default text would show.
  if (cause.includes('cancel')) return
  const [, text = '分享失败'] = Object.entries(shareFailures).find(([word]) => cause.includes(word)) ?? []
  toast({ text, duration: 3000 })
}

export async function shareToWechat(request?: ShareRequest) {
  if (!request) return refuse('分享参数不能为空')
  const {
    provider = 'weixin', scene = 'WXSceneSession', type = 0, title = '', summary = '', href = '', imageUrl = '',
    onSuccess, onFail = tellShareFailure,
  } = request
  // Leaves out the callbacks, so they don't go to WeChat with the content.
  const content = { provider, scene, type, title, summary, href, imageUrl }
  checkShare(content)
  // The `catch` also covers a service that doesn't load. It tells the user first and then throws
  // the same error on, so a caller with its own `onFail` must still handle the rejection.
  const result = await wechat().then(service => service.share(content)).catch((error) => {
    console.warn('at services/links/wechatUtils: 分享失败:', JSON.stringify(error))
    onFail(error)
    throw error
  })
  console.info('at services/links/wechatUtils: 分享成功:', JSON.stringify(result))
  onSuccess?.(result)
  return result
}

export const shareToWechatSession = (request?: ShareRequest) =>
  shareToWechat(request && { ...request, scene: 'WXSceneSession' })

/**
 * Keeps its errors to itself, because `launchMiniProgram` doesn't wait and couldn't pass them on.
 */
async function launch(target: MiniProgramLaunch) {
  try {
    const service = await wechat()
    if (await service.installed()) await service.launchMiniProgram(target)
    else toast('请安装微信')
  } catch (error) {
    console.warn('at services/links/wechatUtils: 跳转失败', error)
  }
}

/** Opens a mini-program in WeChat, without waiting for it; what is missing comes from the table of known ones. */
export async function launchMiniProgram({ appId, id, path }: { appId?: string, id?: string, path?: string }) {
  if (!appId) refuse('小程序配置不存在')
  const known = miniPrograms.find(({ appid }) => appid === appId)
  console.info('at services/links/wechatUtils: 打开小程序:', known)
  void launch({ id: id || known?.id, path: path || known?.path, type: 0 })
}

function refuseChat(text: string, error: unknown): never {
  void modal({ title: '提示', text, showCancel: false })
  throw error
}

/** Opens a company's customer service. */
export async function openWecomService({ corpId, url }: { corpId?: string, url?: string }) {
  if (!corpId || !url) return refuseChat('暂无客服', new Error('暂无客服'))
  const service = await wechat()
  if (!await service.installed()) refuseChat('当前环境不支持微信操作，请确认手机已安装微信。', new Error('未安装微信'))
  // The `catch` belongs to this call alone, so the refusal above for a missing WeChat doesn't
  // bring a second dialog.
  await service.openCustomerServiceChat({ corpid: corpId, url }).catch((error) => {
    console.warn('at services/links/wechatUtils: 打开客服失败', error)
    refuseChat('未能打开客服，请检查是否已安装微信或参数配置有误。', error)
  })
  toast('即将跳转至微信客服')
}

/** What a venue's printed code says. */
interface VenueQrScene {
  /** The format's version. */
  v: number
  /**
   * In lower case; one of the keys of `venuePages` once the scene is accepted.
   */
  biz: string
  cid: string
  vid: string
  /**
   * Becomes `type` in the route; may be empty, unlike `cid` and `vid`.
   */
  t: string
}

/**
 * The keys are in lower case, so a look-up must lower the case first. In a Map, inherited names
 * such as 'constructor' aren't found, as they would be in a plain object.
 */
const venuePages = new Map([
  ['activity', '/pagesProperty/venueRent/activityVenue/activityVenueApply'],
  ['catering', '/pagesProperty/venueRent/cateringVenue/cateringVenueApply'],
  ['fitness', '/pagesProperty/venueRent/fitnessVenue/fitnessVenueApply'],
])

/**
 * Null and undefined become '', but 0 becomes '0' and so counts as a given id.
 */
const toText = (value: unknown) => String(value ?? '').trim()

/**
 * Bytes that aren't UTF-8 turn into replacement characters instead of throwing, so they don't
 * cause a PARSE_ERROR by themselves.
 */
const decodeBase64UrlText = (text?: string) => new TextDecoder().decode(fromBase64(text ?? ''))

type VenueSceneResult =
  | { ok: true, code: 'OK', data: VenueQrScene }
  | { ok: false, code: 'EMPTY_SCENE' | 'INVALID_SCENE' | 'PARSE_ERROR', message: string }

const invalid = (code: 'EMPTY_SCENE' | 'INVALID_SCENE' | 'PARSE_ERROR'): VenueSceneResult =>
  ({ ok: false, code, message: '二维码无效' })

/** Reads a booking scene, given by itself or in the query of a scanned link. */
export function parseVenueScene({ scene, q }: { scene?: unknown, q?: unknown }): VenueSceneResult {
  // A scene of blanks counts as none, and then the link is read.
  const text = toText(scene) || getQueryValue(decodeText(toText(q)), 'scene')
  if (!text) return invalid('EMPTY_SCENE')
  let content: Record<string, unknown>
  try {
    // `Object` turns null into an empty object, so a scene of 'null' ends as INVALID_SCENE below
    // instead of throwing at `content.v`.
    content = Object(JSON.parse(decodeBase64UrlText(text)))
  } catch {
    return invalid('PARSE_ERROR')
  }
  // A version of '2' becomes 2; a missing, zero or unreadable one becomes 1.
  const data = {
    v: Number(content.v) || 1,
    biz: toText(content.biz).toLowerCase(),
    cid: toText(content.cid),
    vid: toText(content.vid),
    t: toText(content.t),
  }
  return venuePages.has(data.biz) && data.cid && data.vid ? { ok: true, code: 'OK', data } : invalid('INVALID_SCENE')
}

/** The page that books a venue for today; the empty text when its kind has none. */
export function buildVenueSceneRoute({ biz, cid, vid, t }: Pick<VenueQrScene, 'biz' | 'cid' | 'vid'> & { t?: string }) {
  // Normalises the kind again, because a caller may pass one that `parseVenueScene` hasn't read:
  // 'Fitness' finds the page of 'fitness'.
  const page = venuePages.get(toText(biz).toLowerCase())
  const query = { type: t, communityId: cid, venueId: vid, date: dayjs().format('YYYY-MM-DD') }
  return page ? `${page}?${buildQueryString(Object.entries(query).map(([key, value]) => [key, toText(value)]))}` : ''
}
