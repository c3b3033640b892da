/*
 * Tests the first-aid pages from the user's side: the health page, the list of defibrillators, and
 * signing up for a training. Most tests open the list of defibrillators with a replaced phone
 * position and then read the note, the first heading and the highlighted button. The app and its
 * sign-in are shared by all tests, so what one visit stores can show at the next; some tests open
 * the list twice for that reason.
 */
import { fireEvent, waitFor, within } from '@testing-library/dom'
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { phoneMap } from '@/platform/map'
import { refreshTopPage, topPage } from '@/platform/pages'
import { position } from '@/platform/position'
import { wait } from '@/platform/timers'
import { firstAid } from '~/sandbox/features/health/firstAid'
import { Refusal } from '~/sandbox/http'
import { dialogs, openApp, page, signIn, tap, type } from '~/test/app'
import { goOfflineAfter, delayAnswers, loseAnswers, sandbox } from '~/test/sandbox'

const health = '/pagesSixScenes/healthService/pages'
/**
 * Has no `accuracy`, and the app takes it as exact. Tests that need a rough position add 2000,
 * which is above the 200 metres that `useAedPoints` allows.
 */
const here = { longitude: 120.2241, latitude: 30.2019 }
const openPlace = vi.fn(async () => {})

beforeAll(async () => {
  phoneMap.replace({ openPlace, choosePlace: async () => undefined })
  await openApp()
  await signIn()
})
// Several tests replace the position, so each test must begin with an exact one again.
beforeEach(() => position.replace({ isOn: async () => true, openSettings: async () => {}, locate: async () => here }))

const highlighted = () => document.querySelector('.page.top .aed-item .van-button--normal')
const names = () => page().getAllByRole('heading', { level: 3 }).map(({ textContent }) => textContent)

test('from the health page, two taps show the way to the nearest defibrillator', async () => {
  await openApp(`${health}/index`)
  await tap('AED导航')
  await waitFor(() => expect(names()[0]).toMatch(/^金桂花园 物业服务中心\d+m$/))
  fireEvent.click(page().getAllByRole('button', { name: '导航' })[0])
  await waitFor(() => expect(openPlace).toHaveBeenCalledWith(expect.objectContaining({ name: '金桂花园 物业服务中心' }), { showRoute: true }))
})

test('the articles show only after the trainings above them; if neither can be loaded, the user can try again', async () => {
  const sections = () => page().queryAllByRole('heading', { level: 2 }).map(({ textContent }) => textContent)
  const letThrough = delayAnswers('/firstAidTraining/list')
  await openApp(`${health}/index`)
  await page().findByRole('status', { name: '加载中' })
  // Gives the articles time to arrive. Without this wait, the next check could pass merely because
  // neither list had been answered yet.
  await new Promise(resolve => setTimeout(resolve, 300))
  expect(sections()).toEqual([])
  letThrough()
  await waitFor(() => expect(sections()).toEqual(['热门培训更多', '急救科普更多']))

  const [training, knowledge] = ['/app/firstAidTraining/list', '/app/firstAidKnowledge/list']
  for (const path of [training, knowledge]) sandbox.get(path, () => Promise.reject(new Refusal('系统繁忙')))
  await openApp(`${health}/index`)
  const again = await page().findByText('重新加载')
  // Puts the sandbox's usual answers back in place of the two refusals, so that the second try can
  // succeed.
  firstAid(sandbox)
  fireEvent.click(again)
  await waitFor(() => expect(sections()).toHaveLength(2))
})

test('without a network no defibrillator is highlighted; when it is back, the page highlights the nearest one by itself', async () => {
  await openApp(`${health}/aed/list`)
  // This visit must finish first, because it stores the list that the visit without a network
  // shows.
  await waitFor(() => expect(highlighted()).toBeTruthy())
  const reconnect = goOfflineAfter('/app/aedPoint/list')
  await openApp(`${health}/aed/list`)
  await page().findByText('查找失败，以下为上次查看的设备')
  expect(highlighted()).toBeNull()
  reconnect()
  await waitFor(() => expect(highlighted()).toBeTruthy())
  expect(names()[0]).toMatch(/^金桂花园/)
})

test('without the phone\'s position, defibrillators near the community show; if loading them fails, the last list shows', async () => {
  position.replace({ isOn: async () => false, openSettings: async () => {}, locate: () => Promise.reject(new Error('denied')) })
  await openApp(`${health}/aed/list`)
  await page().findByText('未能定位，以下为小区附近的设备')
  await waitFor(() => expect(names()[0]).toMatch(/^江畔云庭/))

  sandbox.get('/app/aedPoint/list', () => {
    throw new Error('down')
  })
  // The stored list is now the one near the community. Its failed reload is swallowed in
  // `useAedPoints`, so the note still speaks of the missing position and not of a failed search.
  await openApp(`${health}/aed/list`)
  await page().findByText('未能定位，以下为上次查看的设备')
  expect(names()[0]).toMatch(/^江畔云庭/)
})

// Both positions may be wrong by 2000 metres. The first is less than that from the community, so
// the phone may be there and the community's list shows. The second is farther away, so the list
// comes from the phone's own position.
test.each([
  ['in the user\'s community', { ...here, accuracy: 2000 }, '以下为小区附近的设备', /^江畔云庭/],
  ['far away', { longitude: 120.1312, latitude: 30.29, accuracy: 2000 }, '以下设备可能不是最近的', /^翠湖新邨/],
])('with a rough position that may be %s, no defibrillator is shown as the nearest', async (_where, found, note, first) => {
  position.replace({ isOn: async () => true, openSettings: async () => {}, locate: async () => found })
  await openApp(`${health}/aed/list`)
  await page().findByText(`定位不够精确，${note}`)
  await waitFor(() => expect(names()[0]).toMatch(first))
  // A name that ends in a distance such as "35m" would claim an exactness that the position
  // doesn't have.
  expect(names()[0]).not.toMatch(/\dk?m$/)
  expect(highlighted()).toBeNull()
})

test('a browser that at first returns a rough position soon shows the nearest defibrillator', async () => {
  // Without a replacement the app asks the browser, whose two geolocation methods are set below:
  // the first answer is wrong by up to 2000 metres, and the watch gives 15 metres after 300 ms.
  position.replace(undefined)
  const find = (accuracy: number) => (found: PositionCallback) => void found({ coords: { ...here, accuracy } } as GeolocationPosition)
  vi.spyOn(navigator.geolocation, 'getCurrentPosition').mockImplementation(find(2000))
  const watchPosition = (found: PositionCallback) => void wait(300).then(() => find(15)(found))
  Object.assign(navigator.geolocation, { watchPosition, clearWatch() {} })
  await openApp(`${health}/aed/list`)
  await waitFor(() => expect(highlighted()).toBeTruthy())
})

test('away from home, a rough position shows the devices there even if the list near the community is late', async () => {
  const locate = () => wait(300).then(() => ({ longitude: 120.1312, latitude: 30.29, accuracy: 2000 }))
  position.replace({ isOn: async () => true, openSettings: async () => {}, locate })
  // Holds back one answer. The position takes 300 ms, so the first request for defibrillators is
  // the one near the community.
  const letCommunityListThrough = delayAnswers('/aedPoint/list', 1)
  await openApp(`${health}/aed/list`)
  await page().findByText('定位不够精确，以下设备可能不是最近的')
  // The phone's list is already on the page, so the late community list must not replace it.
  letCommunityListThrough()
  await page().findByText('重新查找')
  expect(names()[0]).toMatch(/^翠湖新邨/)
})

test('the nearest defibrillator stays highlighted if the phone knows its position only roughly a moment later', async () => {
  await openApp(`${health}/aed/list`)
  await waitFor(() => expect(highlighted()).toBeTruthy())
  const locate = vi.fn(async () => ({ ...here, accuracy: 2000 }))
  position.replace({ isOn: async () => true, openSettings: async () => {}, locate })
  // The exact position is less than a minute old, so `load` keeps the list and its distances when
  // the new position is rough.
  refreshTopPage()
  await waitFor(() => expect(locate).toHaveBeenCalled())
  // The highlight was there before the refresh, so a check without a wait would pass even if the
  // refresh removed it a moment later.
  await wait(300)
  expect(highlighted()).toBeTruthy()
})

test('if the answer to a sign-up gets lost, the user is signed up only once, and can cancel it', async () => {
  await openApp(`${health}/training/list`)
  await tap('心肺复苏入门：黄金四分钟')
  await tap('立即报名')
  await tap('确认报名')
  await waitFor(() => dialogs().getByText('请输入姓名'))
  await type('请输入您的姓名', ' 王晓梅 ')
  // The sign-up reaches the server, but the first answer doesn't come back, so the app has to find
  // out or send again.
  loseAnswers('/register', 1)
  await tap('确认报名')
  await waitFor(() => expect(topPage()!.path).toContain('signup-success'))
  await tap('查看我的报名')
  await tap('取消报名')
  const question = (await dialogs().findByText('确定取消「心肺复苏入门：黄金四分钟」的报名吗？')).closest<HTMLElement>('.van-dialog')!
  fireEvent.click(within(question).getByText('确定'))
  // One cancellation empties the list, which shows that the lost answer didn't lead to a second
  // registration.
  await page().findByText('暂无报名记录')
})
