import { fireEvent, waitFor, within } from '@testing-library/dom'
import { expect } from 'vitest'
import { createApp, watch } from 'vue'
import { shownToast } from '@/platform/dialogs'
import { relaunch, topPage } from '@/platform/pages'
import { pageKey } from '@/platform/pages/hooks'
import { startSession } from '@/services/session/wantedPage'
import { noteUnanswered, readUnanswered } from '@/services/unanswered'
import { store } from '@/store'
import { payPassword } from '../sandbox/features/payment/wallet'
import { tokenOf } from '../sandbox/world'

/** Opens the app at an address, the first time with its start-up, later with its pages closed. */
export async function openApp(address = '/pages/home/home') {
  if (topPage()) return relaunch(address)
  document.body.innerHTML = '<div id="app"></div>'
  history.replaceState(null, '', `#${address}`)
  const { ready } = await import('@/main')
  await ready
}

/** Signs somebody in, by default 王晓梅, with their houses and menus. */
export async function signIn(phone = '13800000001') {
  const token = tokenOf(phone)
  return topPage() ? (await startSession(token)).loaded : store.StartLogin(token)
}

/** Uses a composable as a part of the page shown does. */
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

/** What the user sees of the pages: the one on top. */
export const page = () => within(document.querySelector<HTMLElement>('.page.top')!)
/** Its path. */
export const onTop = () => topPage()!.path
export const shows = (path: string) => waitFor(() => expect(onTop()).toBe(path))
/** Dialogs and toasts. */
export const dialogs = () => within(document.querySelector<HTMLElement>('.dialog-host')!)
/** Waits until the app gives up on what it was sending. Other calls without a line may fail, and say so, before that. */
export const hearLoss = () => waitFor(() => {
  dialogs().getByText('网络异常，请检查网络')
  expect(document.querySelector('.page.top .van-button--loading')).toBeNull()
})
/** A minute goes by since that was sent under its name. */
export function letLossAge(name: string) {
  const lost = readUnanswered()[name]!
  noteUnanswered(name, { ...lost, time: lost.time - 60_000 })
}
/** All that toasts say from now on. */
export function hearToasts() {
  const said: string[] = []
  watch(shownToast, toast => toast && said.push(toast.text), { flush: 'sync' })
  return said
}

/** The address of the outside page that shows; none where the app refuses to open it. */
export const shownSite = () => waitFor(() =>
  page().queryByText('无法打开这个地址') ? undefined : document.querySelector<HTMLIFrameElement>('.page.top iframe')!.src)

/** Waits for a text on the page that can be tapped, and taps it. */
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

/** Fills a form's fields for a community and a room there, as the pages that they open do. */
export async function chooseRoom(community: string, ...levels: string[]) {
  const field = (placeholder: string) => page().getByPlaceholderText<HTMLInputElement>(placeholder)
  field('请选择小区').click()
  // The nearest one is named above the list, too.
  fireEvent.click(await waitFor(() => page().getAllByText(community).at(-1)!))
  await waitFor(() => expect([field('请选择小区').value, field('请选择房屋').value]).toEqual([community, '']))
  field('请选择房屋').click()
  for (const name of levels) await tap(name)
  await waitFor(() => expect(field('请选择房屋').value).toBe(levels.join('')))
}

/** The ready-made residents' payment password, on the keypad that the page shows. */
export async function enterPayPassword() {
  const keypad = within(await page().findByLabelText('数字键盘'))
  await waitFor(() => expect(keypad.getByText('1').getAttribute('aria-disabled')).toBe('false'))
  for (const digit of payPassword) fireEvent.click(keypad.getByText(digit))
}

/** Has so many ms gone by, without waiting for them. */
export function letPass(ms: number) {
  for (const clock of [Date, performance]) {
    const now = clock.now.bind(clock)
    clock.now = () => now() + ms
  }
}

/** Pays in the cashier, as soon as it lets somebody. */
export async function confirmPayment(amount = '') {
  const button = () => page().getByRole<HTMLButtonElement>('button', { name: new RegExp(`^确认支付 ¥${amount}`) })
  await waitFor(() => {
    if (button().disabled) throw new Error('the cashier is busy')
  })
  fireEvent.click(button())
}
