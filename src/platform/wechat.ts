/** The WeChat app on the same phone. Failures carry an `errMsg`, with "cancel" in it when the user changed their mind. */
import type { WechatPlugin, WechatShare } from './contract'
import { awaitOtherApp } from './lifecycle'
import { readFile } from './media'
import { canSimulate, defineService, nativePlugin } from './service'
import { within } from './timers'

export type { MiniProgramLaunch, WechatShare } from './contract'

export interface Wechat extends Omit<WechatPlugin, 'isInstalled'> {
  installed: () => Promise<boolean>
}

/** The bridge's refusals carry a `message` and a `code`. WeChat's own code for a changed mind is -2. */
function refuse({ message = '', code = '' }: { message?: string, code?: string | number }): never {
  const isCancelled = String(code) === '-2' || /cancel|取消/i.test(`${code} ${message}`)
  throw { message, errMsg: isCancelled ? `${message} cancel` : message }
}

const onPhone = (plugin: WechatPlugin): Wechat => ({
  // Without an answer the app assumes that WeChat is there. Opening it will show.
  installed: () => within(2000, plugin.isInstalled()).then(({ installed }) => installed, () => true),
  // If the user stays in WeChat, there is no answer.
  share: async content => await awaitOtherApp(plugin.share(content).then(answer => answer ?? {}, refuse)) ?? refuse({ code: 'cancel' }),
  launchMiniProgram: target => awaitOtherApp(plugin.launchMiniProgram(target).catch(refuse)),
  openCustomerServiceChat: chat => awaitOtherApp(plugin.openCustomerServiceChat(chat).catch(refuse)),
})

const fail = () => Promise.reject({ errMsg: 'wechat is not installed' })
const missing: Wechat = {
  installed: async () => false, share: fail, launchMiniProgram: fail, openCustomerServiceChat: fail,
}

/** A picture goes as a file; where the browser can't send files, its address does. */
async function pictureToShare(address: string): Promise<ShareData> {
  const content = await readFile(address).catch(() => undefined)
  const files = content ? [new File([content], `welmo.${content.type.split('/')[1]}`, { type: content.type })] : []
  return files.length && navigator.canShare?.({ files }) ? { files } : { url: address }
}

/** A browser's own share sheet offers WeChat where the phone has it. */
async function shareFromBrowser({ type, title, summary, href, imageUrl }: WechatShare) {
  try {
    await navigator.share(type === 2 ? await pictureToShare(imageUrl) : { title, text: summary, url: type === 0 ? href : undefined })
  } catch (error) {
    throw { errMsg: (error as Error).name === 'AbortError' ? 'share:fail cancel' : 'share:fail' }
  }
}

export const wechat = defineService<Wechat>(async () => {
  const plugin = nativePlugin('Wechat')
  if (plugin) return onPhone(plugin)
  const inBrowser = canSimulate ? await import('./simulated/wechat') : missing
  return 'share' in navigator ? { ...inBrowser, share: shareFromBrowser } : inBrowser
})
