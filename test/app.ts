import { fireEvent, waitFor, within } from '@testing-library/dom'
import { expect } from 'vitest'
import { createApp, watch } from 'vue'
import { shownToast } from '@/platform/dialogs'
import { relaunch, topPage } from '@/platform/pages'
import { pageKey } from '@/platform/pages/hooks'
import { startSession } from '@/services/session/wantedPage'
import { storeUnanswered, readUnanswered } from '@/services/unanswered'
import { store } from '@/store'
import { payPassword } from '../sandbox/features/payment/wallet'
import { tokenOf } from '../sandbox/world'

/** Opens the app at an address. The first call starts the app. Later calls close all open pages first. */
export async function openApp(address = '/pages/home/home') {
  if (topPage()) return relaunch(address)
  document.body.innerHTML = '<div id="app"></div>'
  history.replaceState(null, '', `#${address}`)
  const { ready } = await import('@/main')
  await ready
}

/** Signs a user in, by default 王晓梅, and waits until their houses and menus have loaded. */
export async function signIn(phone = '13800000001') {
  const token = tokenOf(phone)
  return topPage() ? (await startSession(token)).loaded : store.StartLogin(token)
}

/** Calls a composable in the page that is open, as if one of its components did so. */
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

/** Finds elements in the page that the user sees. */
export const page = () => within(document.querySelector<HTMLElement>('.page.top')!)
/** Returns the path of the page that the user sees. */
export const topPath = () => topPage()!.path
export const awaitPage = (path: string) => waitFor(() => expect(topPath()).toBe(path))
/** Finds elements in the open dialogs and toasts. */
export const dialogs = () => within(document.querySelector<HTMLElement>('.dialog-host')!)
/** Waits until the app shows a network error and the loading indicator is gone. */
export const awaitNetworkError = () => waitFor(() => {
  dialogs().getByText('网络异常，请检查网络')
  expect(document.querySelector('.page.top .van-button--loading')).toBeNull()
})
/** Makes a lost answer one minute older. `name` is the name under which the change was sent. */
export function ageLostAnswer(name: string) {
  const lost = readUnanswered()[name]!
  storeUnanswered(name, { ...lost, time: lost.time - 60_000 })
}
/** Returns a list. From now on, the text of each toast is added to it. */
export function collectToasts() {
  const said: string[] = []
  watch(shownToast, toast => toast && said.push(toast.text), { flush: 'sync' })
  return said
}

/** Returns the address of the outside site on the page, or undefined if the app refuses to open the site. */
export const awaitSiteAddress = () => waitFor(() =>
  page().queryByText('无法打开这个地址') ? undefined : document.querySelector<HTMLIFrameElement>('.page.top iframe')!.src)

/** Waits until a text shows on the page and isn't disabled. Then taps it. */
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

/** Chooses a community and a room in a form. It opens the same pages as a user would. */
export async function chooseRoom(community: string, ...levels: string[]) {
  const field = (placeholder: string) => page().getByPlaceholderText<HTMLInputElement>(placeholder)
  field('请选择小区').click()
  // The name of the nearest community also shows above the list. So we tap the last match.
  fireEvent.click(await waitFor(() => page().getAllByText(community).at(-1)!))
  await waitFor(() => expect([field('请选择小区').value, field('请选择房屋').value]).toEqual([community, '']))
  field('请选择房屋').click()
  for (const name of levels) await tap(name)
  await waitFor(() => expect(field('请选择房屋').value).toBe(levels.join('')))
}

/** Types the payment password of the sandbox's residents on the keypad of the page. */
export async function enterPayPassword() {
  const keypad = within(await page().findByLabelText('数字键盘'))
  await waitFor(() => expect(keypad.getByText('1').getAttribute('aria-disabled')).toBe('false'))
  for (const digit of payPassword) fireEvent.click(keypad.getByText(digit))
}

/** Moves the clock forward by this many ms, without waiting. */
export function moveClock(ms: number) {
  for (const clock of [Date, performance]) {
    const now = clock.now.bind(clock)
    clock.now = () => now() + ms
  }
}

/** Confirms the payment as soon as the button is enabled. */
export async function confirmPayment(amount = '') {
  const button = () => page().getByRole<HTMLButtonElement>('button', { name: new RegExp(`^确认支付 ¥${amount}`) })
  await waitFor(() => {
    if (button().disabled) throw new Error('the cashier is busy')
  })
  fireEvent.click(button())
}
