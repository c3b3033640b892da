/*
 * Mounts the sign-in popup alone on a test page and drives it through its exposed `openPreSignIn`,
 * against the sandbox server. Each test starts without a stored `signInDate` and with the page
 * opened afresh, then checks what the popup shows and, for the check-ins, which date is stored.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import dayjs from 'dayjs'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { h } from 'vue'
import { back, push } from '@/platform/pages'
import { setScreen } from '@/platform/pages/screens'
import { getStorage, removeStorage } from '@/platform/storage'
import { userKey } from '@/store/userKey'
import { Refusal } from '~/sandbox/http'
import { openApp, page, signIn, tap } from '~/test/app'
import { loseAnswers, sandbox } from '~/test/sandbox'
import SignInPopup from './SignInPopup.vue'

let popup: InstanceType<typeof SignInPopup>
// The ref callback keeps the current instance in `popup`, so that the tests can call its methods
// from outside.
setScreen('pagesSub/test/test', () => h(SignInPopup, { ref: (value) => { popup = value as typeof popup } }))

// Signs in before a page is open. Otherwise the app would open the home page, which shows its own reminder.
beforeAll(() => signIn())
beforeEach(async () => {
  // The first test stores today's date. If it stayed, the last test would find it although the
  // server refused the check-in.
  removeStorage(userKey('signInDate'))
  await openApp('/pagesSub/test/test')
})

test('two taps on the reminder check in once; then the popup shows the points of the day, though the answer got lost', async () => {
  void loseAnswers('/app/integerSignActivity/sign', 1)
  await popup.openPreSignIn({ activityId: '9101' })
  const button = await waitFor(() => page().getByText('立即签到'))
  fireEvent.click(button)
  // There is no `await` between the clicks, so the second one comes before any answer to the
  // first.
  fireEvent.click(button)
  await waitFor(() => page().getByText('签到成功'))
  page().getByText('基础奖励 5 积分 + 连续签到奖励 5 积分')
  expect([...document.querySelectorAll('.reached')].map(chip => chip.textContent)).toEqual(['1天+2', '3天+5'])
  expect(document.querySelector('.current')?.textContent).toBe('3天+5')
  expect(getStorage(userKey('signInDate'))).toBe(dayjs().format('YYYY-MM-DD'))
})

test('the reminder hides while the user is on another page, and shows again when they come back', async () => {
  await popup.openPreSignIn({ activityId: '9101' })
  await waitFor(() => page().getByText('签到提醒'))
  await push('/pagesSub/healthdiet/healthdiet')
  const notice = () => document.querySelector<HTMLElement>('.notice-popup')!
  // The hidden popup stays in the document, so the test reads its inline style instead of waiting
  // until it is gone.
  await waitFor(() => expect(notice().style.display).toBe('none'))
  await back()
  await waitFor(() => expect(notice().style.display).toBe(''))
  expect(notice().textContent).toContain('签到提醒')
})

test('if the server refuses the check-in, the popup closes, and the app can remind the user again', async () => {
  sandbox.post('/app/integerSignActivity/sign', () => {
    throw new Refusal('活动已结束')
  })
  // Without records, no lookup of today's check-in can take the refusal for a success.
  sandbox.get('/app/integerSignActivity/signRecords', () => ({ rows: [] }))
  await popup.openPreSignIn({ activityId: '9101' })
  await tap('立即签到')
  await waitFor(() => expect(document.querySelector<HTMLElement>('.notice-popup')?.style.display).toBe('none'))
  expect(getStorage(userKey('signInDate'))).toBe('')
})
