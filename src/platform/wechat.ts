/** The WeChat app on the same phone. Failures carry an `errMsg`, with "cancel" in it when the user changed their mind. */
import { readFile } from './media'
import { canSimulate, defineService, nativePlugin } from './service'

export interface WechatShare {
  provider: string
  /** Where it goes: "WXSceneSession" is a chat. */
  scene: string
  /** 0 a web page, 1 a text, 2 a picture. */
  type: number
  title: string
  summary: string
  href: string
  /** A picture's address; one that the app has drawn is a data address. */
  imageUrl: string
}

export interface MiniProgramLaunch {
  /** The mini-program's original id. */
  id?: string
  path?: string
  /** 0 is the released version. */
  type: number
}

export interface Wechat {
  installed: () => Promise<boolean>
  share: (content: WechatShare) => Promise<unknown>
  launchMiniProgram: (target: MiniProgramLaunch) => Promise<unknown>
  openCustomerServiceChat: (chat: { corpid: string, url: string }) => Promise<unknown>
}

type WechatPlugin = Omit<Wechat, 'installed'> & { isInstalled: () => Promise<{ installed: boolean }> }

const onPhone = (plugin: WechatPlugin): Wechat => ({
  installed: async () => (await plugin.isInstalled()).installed,
  share: content => plugin.share(content),
  launchMiniProgram: target => plugin.launchMiniProgram(target),
  openCustomerServiceChat: chat => plugin.openCustomerServiceChat(chat),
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
  const plugin = nativePlugin<WechatPlugin>('Wechat')
  if (plugin) return onPhone(plugin)
  const inBrowser = canSimulate ? await import('./simulated/wechat') : missing
  return 'share' in navigator ? { ...inBrowser, share: shareFromBrowser } : inBrowser
})
