import type { ShellPlugins } from './contract'
import { copyText } from './clipboard'
import { pageDialogs, toast } from './dialogs'
import { awaitOtherApp } from './lifecycle'
import { decodeText } from './pages/address'
import { createPageCheck } from './pages/openPages'
import { dial } from './phone'
import { askForTap, mayOpenApp } from './secondTap'
import { canSimulate, defineService, nativePlugin } from './service'
import { host, isInWeixin, isWeixinMiniProgram } from './system'

interface AppLinks {
  /** Rejects if no app can open the link. */
  open: (url: string) => Promise<unknown>
}

/** Reads links of the form `intent:…`, which Android's browsers use for other apps. */
const readIntent = (url: string) => url.replace(/^intent:(.*)#Intent;(?:.*;)?scheme=([^;]+);.*$/is, '$2:$1')

const launcher = (plugin: ShellPlugins['AppLauncher']): AppLinks => ({
  async open(url) {
    const answer = await awaitOtherApp(plugin.openUrl({ url: readIntent(url) }))
    if (answer?.completed === false) throw new Error('未安装对应的应用')
  },
})

const openInNewTab = (url: string) =>
  Object.assign(document.createElement('a'), { href: url, target: '_blank', rel: 'noopener' }).click()

/** A mini-program can't open the phone's browser, so the user takes the link there. */
async function offerToCopy(url: string) {
  const { confirm } = await pageDialogs().modal({
    text: `小程序不能打开手机浏览器。请复制 ${new URL(url).hostname} 的链接，粘贴到浏览器中打开，不要转发给别人`, confirmText: '复制链接',
  })
  if (confirm) await copyText(url, '链接已复制，请粘贴到浏览器中打开')
}

/** Call this function at the tap on a link with `target="_blank"`, which a mini-program can't open. */
export function offerToCopyFileLink(tap: MouseEvent) {
  if (!isWeixinMiniProgram) return
  tap.preventDefault()
  void offerToCopy((tap.currentTarget as HTMLAnchorElement).href)
}

/** Safari opens pages only right after a tap, so the app may ask for another tap. */
export async function openInBrowser(url: string) {
  if (isWeixinMiniProgram) return offerToCopy(new URL(url, location.href).href)
  // A native shell opens the phone's browser, but doesn't report whether that worked.
  if (host === 'app') return openInNewTab(url)
  const page = open(url)
  if (page) page.opener = null
  else if (await askForTap({ text: `将在浏览器中打开 ${new URL(url, location.href).hostname}` })) openInNewTab(url)
}

export const needsBrowserText = '微信不能打开支付宝等其他应用，请点击右上角···，选择【在浏览器中打开】'

export async function openWithoutPlugin(url: string) {
  if (/^https?:/i.test(url)) return openInBrowser(url)
  if (isInWeixin) throw new Error(needsBrowserText)
  if (!await mayOpenApp({ text: '将打开其他应用' })) return
  if (/^intent:/i.test(url)) openInNewTab(url)
  else location.href = url
}

export const appLinks = defineService<AppLinks>(() => {
  const plugin = nativePlugin('AppLauncher')
  if (plugin) return launcher(plugin)
  return canSimulate ? import('./simulated/appLinks') : { open: openWithoutPlugin }
})

const isOutside = (url: string) => /^[a-z][a-z0-9+.-]*:/i.test(url) && !/^(javascript|data|blob|file|about|filesystem):/i.test(url)

/** The address can't be trusted, since anybody may have written it. */
export async function openLink(url: string) {
  const target = readIntent(url)
  try {
    if (/^tel:/i.test(target)) return await dial(decodeText(target.slice(4)))
    if (!isOutside(target)) throw new Error('no outside address')
    await (await appLinks()).open(url)
  } catch (error) {
    console.warn('a link', error)
    toast('打开链接失败')
  }
}

export async function openFileInBrowser(url: string) {
  const isOnTop = createPageCheck()
  const reply = await fetch(url, { mode: 'no-cors' })
  void reply.body?.cancel()
  // If the file is on another site, the browser doesn't tell the app the status.
  if (!reply.ok && reply.type !== 'opaque') throw new Error(`no file, status ${reply.status}`)
  if (isOnTop()) await openInBrowser(url)
}
