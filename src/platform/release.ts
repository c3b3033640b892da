import { onAnyPage, toast } from './dialogs'
import { http } from './http'
import { isRestartBlocked, restart } from './lifecycle'
import { createPageCheck } from './pages/openPages'

/** Returns nothing if the server doesn't answer. */
async function isOutdated() {
  const script = document.querySelector<HTMLScriptElement>('script[type=module][src]')?.getAttribute('src')
  const screenTable = document.querySelector<HTMLMetaElement>('meta[name=screens]')?.content
  const page = await http({ url: location.pathname }).reply.catch(() => undefined)
  return page?.status === 200 ? [script, screenTable].some(file => file && !page.text.includes(file)) : undefined
}

/** Tells whether a restart would lose nothing on the open pages. */
let isIdle = () => true
export const setIdleCheck = (idle: typeof isIdle) => void (isIdle = idle)

async function restartApp(isNew: boolean, beforeRestart?: () => unknown) {
  if (!(isNew || wasOffline) || isRestartBlocked() || !isIdle()) {
    const title = isNew ? '应用已更新' : '加载失败'
    const text = '请重新打开应用后再试。还没有提交的内容可能需要重新填写。'
    const { confirm } = await onAnyPage.modal({ title, text, confirmText: '重新打开', cancelText: '稍后' })
    if (!confirm) return
  }
  await beforeRestart?.()
  restart()
}
let runningRestart: Promise<void> | undefined

let hasFailed = false
/** After a failure without a network, older browsers can't load that file until the app restarts. */
let wasOffline = false

/** If loading fails while the user is waiting, the app shows a message or restarts. */
export async function loadModule<Part>(load: () => Promise<Part>, isAwaited = createPageCheck(), beforeRestart?: () => unknown) {
  try {
    return await load()
  } catch (error) {
    const isNew = await isOutdated()
    wasOffline ||= isNew === undefined
    const part = isNew === false && await load().catch(() => undefined)
    if (part) return part
    if (!isAwaited()) throw error
    if (isNew || (isNew === false && (hasFailed || wasOffline))) {
      runningRestart ??= restartApp(isNew, beforeRestart).finally(() => (runningRestart = undefined))
    } else toast('加载失败，请检查网络后重试')
    hasFailed ||= isNew === false
    throw error
  }
}
