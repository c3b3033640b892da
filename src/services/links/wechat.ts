/*
 * Shares content to WeChat, opens mini-programs and opens customer service chats, and tells the
 * user when one of them can't go on. Each path first checks its input, then asks `wechat()` for
 * the service and calls it. Failed shares and chats also reject, so that the caller learns of
 * them; a mini-program opens in the background, and its failures end in a toast or in the log.
 */
import { miniPrograms } from '@/envConfig'
import { openInBrowser } from '@/platform/appLinks'
import { pageDialogs, toast } from '@/platform/dialogs'
import { canOpenWechat, releasedVersion, shareTypes, wechat, type MiniProgramLaunch, type WechatShare } from '@/platform/wechat'

function refuse(text: string): never {
  toast(text)
  throw new Error(text)
}

export interface ShareRequest extends Partial<WechatShare> {
  onSuccess?: (result: unknown) => void
  onFail?: (error: unknown) => void
}

function checkShare({ type, href, imageUrl, summary }: WechatShare) {
  if (type === shareTypes.page && !(href && imageUrl)) refuse('图文分享必须提供href和imageUrl参数')
  if (type === shareTypes.text && !summary) refuse('文字分享必须提供分享内容的摘要')
  if (type === shareTypes.picture && !imageUrl) refuse('图片分享必须提供imageUrl参数')
}

const shareFailures = { wechat: '微信未安装或版本过低', network: '网络异常，请检查网络设置', permission: '没有分享权限' }

/**
 * Also false for null or an error without `errMsg`: `Object` gives something to read from, and the
 * pattern is then tested against 'undefined'.
 */
export const isCancelledShare = (error: unknown) => /cancel/i.test(Object(error).errMsg)

function showShareFailure(error: unknown) {
  if (isCancelledShare(error)) return
  const cause = String(Object(error).errMsg).toLowerCase()
  // The first word found wins, in the order of the table: 'share:fail WeChat not installed'
  // contains 'wechat'. Without a match, the empty list lets the default text apply.
  const [, text = '分享失败'] = Object.entries(shareFailures).find(([word]) => cause.includes(word)) ?? []
  toast({ text, duration: 3000 })
}

export async function shareToWechat(request?: ShareRequest) {
  if (!request) return refuse('分享参数不能为空')
  const {
    provider = 'weixin', scene = 'WXSceneSession', type = shareTypes.page, title = '', summary = '', href = '', imageUrl = '',
    onSuccess, onFail = showShareFailure,
  } = request
  const content = { provider, scene, type, title, summary, href, imageUrl }
  checkShare(content)
  const result = await wechat().then(service => service.share(content)).catch((error) => {
    console.warn('分享失败:', JSON.stringify(error))
    onFail(error)
    throw error
  })
  console.info('分享成功:', JSON.stringify(result))
  // Runs after the `catch`, so an error thrown in the callback isn't reported as a failed share.
  onSuccess?.(result)
  return result
}

export const shareToWechatSession = (request?: ShareRequest) =>
  shareToWechat(request && { ...request, scene: 'WXSceneSession' })

async function launch(target: MiniProgramLaunch) {
  if (!canOpenWechat) return toast('这里不能打开小程序，请在微信中搜索后打开')
  try {
    const service = await wechat()
    if (await service.installed()) await service.launchMiniProgram(target)
    else toast('请安装微信')
  } catch (error) {
    console.warn('跳转失败', error)
    if (!isCancelledShare(error)) toast('小程序打开失败，请稍后重试')
  }
}

export async function launchMiniProgram({ appId, id, path }: { appId?: string, id?: string, path?: string }) {
  if (!appId) refuse('小程序配置不存在')
  const configured = miniPrograms.find(({ appid }) => appid === appId)
  console.info('打开小程序:', configured)
  // An empty `id` or `path` also falls back to the configured one. Nobody waits for `launch`, so
  // it has to handle its own errors.
  void launch({ id: id || configured?.id, path: path || configured?.path, type: releasedVersion })
}

const chatFailure = '未能打开客服，请检查是否已安装微信或参数配置有误。'

export async function openWecomService({ corpId, url }: { corpId?: string, url?: string }) {
  // Taken before the first wait, so a refusal after it still uses the dialogs from the time of the
  // call.
  const { modal } = pageDialogs()
  function refuseChat(text: string, error: unknown): never {
    // The rejection doesn't wait until the user closes the dialog.
    void modal({ title: '提示', text, showCancel: false })
    throw error
  }
  if (!corpId || !url) return refuseChat('暂无客服', new Error('暂无客服'))
  // An outside page may have chosen this address.
  if (!/^\s*https?:/i.test(url)) return refuseChat(chatFailure, new Error('客服链接无效'))
  // The chat has a web address, which leads to WeChat from any browser.
  if (!canOpenWechat) return openInBrowser(url)
  const service = await wechat()
  if (!await service.installed()) refuseChat('当前环境不支持微信操作，请确认手机已安装微信。', new Error('未安装微信'))
  await service.openCustomerServiceChat({ corpid: corpId, url }).catch((error) => {
    console.warn('打开客服失败', error)
    refuseChat(chatFailure, error)
  })
  toast('即将跳转至微信客服')
}
