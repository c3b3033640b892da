/**
 * Parts of the app come when they are needed. After a release the files of an app that still runs may be gone from the server. And
 * some browsers take a file that has failed once for missing until the app starts anew. A fresh start has them all, and finds the
 * open pages again.
 */
import { modal, toast } from './dialogs'
import { http } from './http'
import { isRestartHeld, restart } from './lifecycle'
import { rememberPlace } from './pages/openPages'

/**
 * Whether the server has another release by now: its start page names another script, or another table of the features' files.
 * Without an answer nobody knows.
 */
async function isOutdated() {
  const script = document.querySelector<HTMLScriptElement>('script[type=module][src]')?.getAttribute('src')
  const table = document.querySelector<HTMLMetaElement>('meta[name=screens]')?.content
  const page = await http({ url: location.pathname }).reply.catch(() => undefined)
  return page?.status === 200 ? [script, table].some(file => file && !page.text.includes(file)) : undefined
}

/** Whether the open pages hold nothing that a fresh start could lose. */
let isIdle = () => true
export const restartsWhen = (idle: typeof isIdle) => void (isIdle = idle)

async function startAnew(isNew: boolean, goOn?: () => unknown) {
  if (!isNew || isRestartHeld() || !isIdle()) {
    const title = isNew ? '应用已更新' : '加载失败'
    const text = '请重新打开应用后再试。还没有提交的内容可能需要重新填写。'
    const { confirm } = await modal({ title, text, confirmText: '重新打开', cancelText: '稍后' })
    if (!confirm) return
  }
  await goOn?.()
  restart()
}
let start: Promise<void> | undefined

/** The server was there, and a part that the user waited for still didn't come. */
let hasFailed = false

/**
 * Loads a part of the app that the user waits for. If it doesn't come they read so and can try again. Where that doesn't help, the
 * app offers a fresh start, which may `goOn` from here. Who has turned to something else meanwhile hears nothing of it.
 */
export async function loadForUser<Part>(load: () => Promise<Part>, isAwaited = rememberPlace(), goOn?: () => unknown) {
  try {
    return await load()
  } catch (error) {
    const isNew = await isOutdated()
    // The server answers: what has failed by chance comes now.
    const part = isNew === false && await load().catch(() => undefined)
    if (part) return part
    if (!isAwaited()) throw error
    if (isNew || (isNew === false && hasFailed)) start ??= startAnew(isNew, goOn).finally(() => (start = undefined))
    else toast('加载失败，请检查网络后重试')
    hasFailed ||= isNew === false
    throw error
  }
}
