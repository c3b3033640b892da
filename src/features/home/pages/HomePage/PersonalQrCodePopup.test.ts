/*
 * Follows the popup with the personal QR code through its life: first code, expiry, failed reload,
 * new code and closing. The test answers each request by hand and moves a fake clock, so it
 * decides which comes first.
 */
import dayjs from 'dayjs'
import { expect, onTestFinished, test, vi } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { isTimeSure } from '@/composables/clock'
import { pressBack } from '@/platform/pages'
import { setScreen } from '@/platform/pages/screens'
import { dialogs, openApp, page } from '~/test/app'
import { sandbox } from '~/test/sandbox'
import PersonalQrCodePopup from './PersonalQrCodePopup.vue'

const popup = ref<InstanceType<typeof PersonalQrCodePopup>>()
// Puts the popup alone on the home page, so the test can open it through its ref.
setScreen('pages/home/home', defineComponent(() => () => h(PersonalQrCodePopup, { ref: popup })))

const calls: ((seconds?: number) => void)[] = []
sandbox.get('/app/user/personalQrCode', () => new Promise((resolve) => {
  // `calls[n](45)` answers request n with a code that ends in 45 seconds; without a number the
  // answer is empty, which the popup treats as a failure.
  calls.push(seconds => resolve(seconds && JSON.stringify({ endTime: dayjs().add(seconds, 'second').format('YYYY-MM-DD HH:mm:ss') })))
}))

const countdown = () => page().getByText(/秒后自动刷新/).textContent
/**
 * With fake timers, `vi.waitFor` moves the clock by its interval at each check. An interval of 0
 * keeps waiting from using up the countdown.
 */
const longWait = { interval: 0, timeout: 10000 }
const waitForCalls = (count: number) => vi.waitFor(() => expect(calls).toHaveLength(count), longWait)

test('a new code replaces the old one when it runs out; after a failure the app waits 10 seconds; a closed popup loads none', async () => {
  // `setTimeout` stays real, so the short wait near the end takes real time.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date', 'performance'], now: new Date(2026, 11, 22, 10) })
  onTestFinished(() => void vi.useRealTimers())
  await openApp()
  await vi.waitFor(() => expect(isTimeSure()).toBe(true), longWait)
  void popup.value!.open()
  await waitForCalls(1)
  calls[0](45)
  await vi.waitFor(() => expect(countdown()).toBe('45 秒后自动刷新'), longWait)
  const picture = () => page().getByAltText<HTMLImageElement>('二维码').src
  await vi.waitFor(picture, longWait)
  const first = picture()

  vi.advanceTimersByTime(50_000)
  await waitForCalls(2)
  const expired = '二维码已过期，正在获取新的二维码'
  page().getByText(expired)
  calls[1]()
  await vi.waitFor(() => dialogs().getByText('获取个人码失败'), longWait)
  expect(picture()).toBe(first)
  page().getByText(expired)
  vi.advanceTimersByTime(9000)
  // After 9 of the 10 seconds there must be no new request; the next second brings the third.
  expect(calls).toHaveLength(2)
  vi.advanceTimersByTime(1000)
  await waitForCalls(3)
  calls[2](30)
  await vi.waitFor(() => expect(countdown()).toBe('30 秒后自动刷新'), longWait)
  expect(page().queryByText(expired)).toBeNull()
  vi.advanceTimersByTime(30_000)
  await waitForCalls(4)

  void pressBack()
  // This answer arrives after the popup has closed. It must neither show a picture nor start a
  // countdown, so 120 seconds later there are still four requests.
  calls[3](60)
  await new Promise(resolve => setTimeout(resolve, 100))
  vi.advanceTimersByTime(120_000)
  expect(page().queryByAltText('二维码')).toBeNull()
  expect(calls).toHaveLength(4)
})
