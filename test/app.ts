import { fireEvent, waitFor, within } from '@testing-library/dom'
import dayjs from 'dayjs'
import { afterEach, beforeEach, expect, vi } from 'vitest'
import { createApp, markRaw, watch } from 'vue'
import { isServerReachable } from '@/api/losses'
import { setToken } from '@/api/token'
import { userChanges } from '@/api/userChanges'
import { appEvents } from '@/platform/appEvents'
import { dismissDialogs, hideToast, shownToast, toast } from '@/platform/dialogs'
import { network } from '@/platform/network'
import { clearPopupQueue, navigateAfter, pageStack, relaunch, topPage } from '@/platform/pages'
import { pageKey } from '@/platform/pages/hooks'
import { createPage, openPages } from '@/platform/pages/openPages'
import { wait } from '@/platform/timers'
import { restorePayments } from '@/services/payment/ledger'
import { loadMissingCommunityFacts } from '@/services/session/houses'
import { startSession } from '@/services/session/wantedPage'
import { storeUnanswered, readUnanswered } from '@/services/unanswered'
import { store } from '@/store'
import { payPassword } from '../sandbox/features/payment/wallet'
import { tokenOf } from '../sandbox/world'

/** The only page at the beginning of a test. It is empty. */
const createStartPage = () =>
  Object.assign(createPage({ path: 'pagesSub/test/test', query: {} }), { screen: markRaw({ render: () => undefined }) })

/** Closes everything, and signs the user out without telling the server. */
async function leaveApp() {
  vi.useRealTimers()
  clearPopupQueue()
  dismissDialogs()
  hideToast()
  toast({ text: '', duration: 0, isStillNeeded: () => false }) // Messages that still wait would show in the next test.
  if (topPage()) {
    await navigateAfter(async () => {
      openPages.splice(0)
      pageStack.splice(0, pageStack.length, createStartPage())
      return topPage()!
    })
  }
  store.FORGET_USER()
  store.LOGOUT()
  await loadMissingCommunityFacts() // Without a user, it only forgets for whom it has loaded them.
  await wait(0) // The closed pages notice now that their calls have ended.
}

/** Who was signed in, and what the phone had stored, at the end of the file's `beforeAll`. Each test begins with this. */
let start: { user: object, storage: Record<string, string> } | undefined
beforeEach(async () => {
  if (!start) {
    start = { user: { ...store.$state }, storage: { ...localStorage } }
    await leaveApp()
  }
  if (topPage()) {
    // If the last test has ended without a network, the app notices now that the server is back.
    network.emit('change', true)
    await isServerReachable()
  }
  setToken((start.user as typeof store).token)
  Object.assign(store, start.user)
  localStorage.clear()
  Object.assign(localStorage, start.storage)
  Object.assign(userChanges, { at: -Infinity, resource: '' })
  appEvents.emit('userReturned')
  restorePayments()
})
afterEach(leaveApp)

export async function openApp(address = '/pages/home/home') {
  if (topPage()) return relaunch(address)
  document.body.innerHTML = '<div id="app"></div>'
  history.replaceState(null, '', `#${address}`)
  const { ready } = await import('@/main')
  await ready
}

export async function signIn(phone = '13800000001') {
  const token = tokenOf(phone)
  return topPage() ? (await startSession(token)).loaded : store.StartLogin(token)
}

export function inPage<Result>(use: () => Result) {
  let result: Result
  const part = createApp({
    setup() {
      result = use()
      return () => undefined
    },
  })
  part.provide(pageKey, topPage()!).mount(document.createElement('div'))
  return result!
}

export const page = () => within(document.querySelector<HTMLElement>('.page.top')!)
export const topPath = () => topPage()!.path
export const awaitPage = (path: string) => waitFor(() => expect(topPath()).toBe(path))
export const dialogs = () => within(document.querySelector<HTMLElement>('.dialog-host')!)
export const awaitNetworkError = () => waitFor(() => {
  dialogs().getByText('网络异常，请检查网络')
  expect(document.querySelector('.page.top .van-button--loading')).toBeNull()
})
export function ageLostAnswer(name: string) {
  const lost = readUnanswered()[name]!
  storeUnanswered(name, { ...lost, time: lost.time - 60_000 })
}
export function collectToasts() {
  const said: string[] = []
  watch(shownToast, toast => toast && said.push(toast.text), { flush: 'sync' })
  return said
}

export const awaitSiteAddress = () => waitFor(() =>
  page().queryByText('无法打开这个地址') ? undefined : document.querySelector<HTMLIFrameElement>('.page.top iframe')!.src)

export async function tap(text: string | RegExp, where = page) {
  fireEvent.click(await waitFor(() => {
    const found = where().getByText(text)
    expect(found.closest(':disabled')).toBeNull()
    return found
  }))
}

export async function type(placeholder: string | RegExp, value: string) {
  fireEvent.input(await waitFor(() => page().getByPlaceholderText(placeholder)), { target: { value } })
}

/** The app refuses files that don't begin like a picture. */
export const createPicture = (name: string) => new File([new Uint8Array([0x89]), 'PNG', name], name, { type: 'image/png' })

export const choosePictures = (names: string[], input = document.querySelector('.page.top input[type=file]')!) =>
  fireEvent.change(input, { target: { files: names.map(createPicture) } })

export async function uploadPicture(name: string) {
  choosePictures([name])
  await waitFor(() => expect(document.querySelector('.page.top .van-uploader__preview-delete')).toBeTruthy())
}

export async function chooseRoom(community: string, ...levels: string[]) {
  const field = (placeholder: string) => page().getByPlaceholderText<HTMLInputElement>(placeholder)
  field('请选择小区').click()
  // The name of the nearest community also appears above the list, so the test taps the last match.
  fireEvent.click(await waitFor(() => page().getAllByText(community).at(-1)!))
  await waitFor(() => expect([field('请选择小区').value, field('请选择房屋').value]).toEqual([community, '']))
  field('请选择房屋').click()
  for (const name of levels) await tap(name)
  await waitFor(() => expect(field('请选择房屋').value).toBe(levels.join('')))
}

export async function enterPayPassword() {
  const keypad = within(await page().findByLabelText('数字键盘'))
  await waitFor(() => expect(keypad.getByText('1').getAttribute('aria-disabled')).toBe('false'))
  for (const digit of payPassword) fireEvent.click(keypad.getByText(digit))
}

export function moveClock(ms: number) {
  for (const clock of [Date, performance]) {
    const now = clock.now.bind(clock)
    clock.now = () => now() + ms
  }
}

/** Sets the time of today, such as "22:05". The clock goes on each ms. Vue ignores a tap on what has appeared in the same ms. */
export const setTimeOfDay = (clock: string) => vi.useFakeTimers({
  now: dayjs(`${dayjs().format('YYYY-MM-DD')} ${clock}`).valueOf(), toFake: ['Date'], shouldAdvanceTime: true, advanceTimeDelta: 1,
})

export async function confirmPayment(amount = '') {
  const button = () => page().getByRole<HTMLButtonElement>('button', { name: new RegExp(`^确认支付 ¥${amount}`) })
  await waitFor(() => {
    if (button().disabled) throw new Error('the cashier is busy')
  })
  fireEvent.click(button())
}
