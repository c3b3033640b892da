/** The `errMsg` of a failure contains "cancel" if the user has cancelled. */
import { shareTypes, type WechatPlugin, type WechatShare } from './contract'
import { toast } from './dialogs'
import { awaitOtherApp } from './lifecycle'
import { previewImages, readFile } from './media'
import { canSimulate, defineService, nativePlugin } from './service'
import { isInWeixin } from './system'
import { rejectAfter } from './timers'

export { releasedVersion, shareTypes, type MiniProgramLaunch, type WechatShare } from './contract'

export interface Wechat extends Omit<WechatPlugin, 'isInstalled'> {
  /**
   * The bare answer, taken out of the object that the plugin's `isInstalled` returns.
   */
  installed: () => Promise<boolean>
}

/** WeChat's code -2 means that the user has cancelled. */
function refuse({ message = '', code = '' }: { message?: string, code?: string | number }): never {
  // The code may be the number -2 or the text '-2'. A call with only `{ code: 'cancel' }` matches
  // by the word and gives the `errMsg` ' cancel'.
  const isCancelled = String(code) === '-2' || /cancel|取消/i.test(`${code} ${message}`)
  throw { message, errMsg: isCancelled ? `${message} cancel` : message }
}

const onPhone = (plugin: WechatPlugin): Wechat => ({
  // Without an answer in 2 seconds, or after a failure, WeChat counts as installed, so a stuck
  // check holds nobody up.
  installed: () => rejectAfter(2000, plugin.isInstalled()).then(({ installed }) => installed, () => true),
  // If the user comes back without an answer from WeChat, the share counts as cancelled.
  share: async content => await awaitOtherApp(plugin.share(content).then(answer => answer ?? {}, refuse)) ?? refuse({ code: 'cancel' }),
  // A missing answer isn't turned into a failure here, unlike in `share`.
  launchMiniProgram: target => awaitOtherApp(plugin.launchMiniProgram(target).catch(refuse)),
  openCustomerServiceChat: chat => awaitOtherApp(plugin.openCustomerServiceChat(chat).catch(refuse)),
})

const cancelled = { errMsg: 'share:fail cancel' }

/** WeChat and some browsers offer to send a picture after a long press. */
async function offerToShare({ type, imageUrl }: WechatShare) {
  // This way can only send a picture, so other types fail, without the word "cancel".
  if (type !== shareTypes.picture) throw { errMsg: 'share:fail' }
  void previewImages([imageUrl])
  toast('长按图片，发送给朋友')
  // The app can't learn whether the picture was sent, so the share ends as cancelled and never as
  // done.
  throw cancelled
}

const fail = () => Promise.reject({ errMsg: 'wechat is not installed' })
const missing: Wechat = {
  installed: async () => false, share: offerToShare, launchMiniProgram: fail, openCustomerServiceChat: fail,
}

async function pictureToShare(address: string): Promise<ShareData> {
  // A picture that can't be read is shared as its address instead.
  const content = await readFile(address).catch(() => undefined)
  // The ending of the name comes from the type: `image/png` gives `welmo.png`.
  const files = content ? [new File([content], `welmo.${content.type.split('/')[1]}`, { type: content.type })] : []
  return files.length && navigator.canShare?.({ files }) ? { files } : { url: address }
}

async function shareFromBrowser({ type, title, summary, href, imageUrl }: WechatShare) {
  try {
    const page = { title, text: summary, url: type === shareTypes.page ? href : undefined }
    await navigator.share(type === shareTypes.picture ? await pictureToShare(imageUrl) : page)
  } catch (error) {
    // The browser rejects with `AbortError` when the user closes its share sheet.
    throw (error as Error).name === 'AbortError' ? cancelled : { errMsg: 'share:fail' }
  }
}

const plugin = nativePlugin('Wechat')
/** Only the native shell can open WeChat. */
export const canOpenWechat = canSimulate || Boolean(plugin)

export const wechat = defineService<Wechat>(async () => {
  if (plugin) return onPhone(plugin)
  const others = canSimulate ? await import('./simulated/wechat') : missing
  // Only `share` is replaced; the other methods still come from the simulation or from `missing`.
  return 'share' in navigator && !isInWeixin ? { ...others, share: shareFromBrowser } : others
})
