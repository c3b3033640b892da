/**
 * After a release the files of the app that still runs may be gone from the server, and whatever it has yet to load fails. Others
 * come no more because they failed once: Chromium remembers that, and asks for them only in a fresh start. That one has them all,
 * and finds the open pages again.
 */
import { modal, toast } from './dialogs'
import { http } from './http'
import { isRestartHeld, restart } from './lifecycle'
import { now } from './now'
import { getStorage, setStorage } from './storage'

/** Fields that somebody has written into. */
const written = new WeakSet<EventTarget>()
document.addEventListener('input', ({ target }) => void written.add(target!))
/** What a form has sent can't be changed any more, and stands there only until the next page opens. */
const isWriting = () => [...document.querySelectorAll<HTMLInputElement>('input:not([type=search]), textarea')]
  .some(field => field.value && written.has(field) && !field.closest('.page[inert], .page [inert]'))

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

/** Where the app is about to lead, while that loads: the fresh start goes on there. */
let leadOn: (() => unknown) | undefined
export const leadsOn = (by?: () => unknown) => void (leadOn = by)

/** Whether nothing is open over the page: who shows a merchant a code keeps it. */
let isFree = () => true
export const restartsWhen = (free: typeof isFree) => void (isFree = free)

/** By itself it costs nobody what they are writing, sending or paying. */
async function startAnew(title: string) {
  const goOn = leadOn
  if (isWriting() || isRestartHeld()) {
    const text = '重新打开应用后才能继续。还没有提交的内容可能需要重新填写。'
    const { confirm } = await modal({ title, text, confirmText: '重新打开', cancelText: '稍后' })
    if (!confirm) return
  }
  await goOn?.()
  restart()
}

const startsKey = 'startsForFiles'
/** When the app has begun anew for a file in the last ten minutes. One that is always missing would have it do so at each tap. */
const lateStarts = () => (getStorage<number[]>(startsKey) || []).filter(at => Math.abs(now() - at) < 600000)

let check: Promise<boolean> | undefined
/** Something has failed before, and may be remembered for it. */
let hasFailed = false
async function findCause() {
  // What the app loads by itself is no news to the user, and can wait: it is asked for again.
  const isWanted = navigator.userActivation?.isActive
  // On a slow line it fails long after the tap. What fails before the first one in a fresh start brings no other.
  const isMeant = isWanted || (navigator.userActivation?.hasBeenActive && (leadOn || isRestartHeld()))
  const isNew = await isOutdated()
  const starts = Boolean(isNew ? isWanted || leadOn || isFree() : isNew === false && hasFailed && isMeant && lateStarts().length < 3)
  hasFailed = true
  if (starts && !isNew) setStorage(startsKey, [...lateStarts(), now()])
  if (starts) void startAnew(isNew ? '应用已更新' : '加载失败').finally(() => (check = undefined))
  else {
    check = undefined
    if (isWanted) toast('加载失败，请检查网络后重试')
  }
  return starts
}
// Every part that comes late tells its failure here, before whoever asked for it hears of it.
window.addEventListener('vite:preloadError', () => void (check ??= findCause()))

/** Whether what has just failed to load comes only in a fresh start; the user knows by then. */
export const isReplaced = async () => Boolean(await check)
