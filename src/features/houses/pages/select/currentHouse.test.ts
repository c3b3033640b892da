/*
 * Checks the page where the user picks the current house or community, and what the store and the
 * phone remember of the choice. The phone's position comes from `locate`, which is set again as
 * the source before each test. A test that needs a failure or a rough position changes the answer
 * of `locate`, and a later call in the same test sees that change.
 */
import { waitFor } from '@testing-library/dom'
import { beforeEach, expect, test, vi } from 'vitest'
import { modals } from '@/platform/dialogs'
import { push, topPage } from '@/platform/pages'
import { position, type Position } from '@/platform/position'
import { matchNearestCommunity } from '@/services/session/communityDistance'
import { store } from '@/store'
import { getLocalCurrentHouse, setLocalCurrentHouse } from '@/store/localSession'
import { openApp, page, signIn, tap, type } from '~/test/app'

const riverside = { longitude: 120.2103, latitude: 30.2084 }
const locate = vi.fn(async (): Promise<Position> => riverside)

async function openPicker(phone: string) {
  await openApp()
  await signIn(phone)
  await push('/pagesSub/house/house-select/houseSelectPage')
}

beforeEach(() => position.replace({ isOn: async () => true, openSettings: async () => {}, locate }))

test('a chosen house also changes the community; a chosen community keeps the house, and the app suggests no other community', async () => {
  await openPicker('13800000001')
  await tap('7幢2单元501室')
  await waitFor(() => expect(topPage()!.path).toBe('pages/home/home'))
  expect([store.currentHouse.communityName, store.communityName]).toEqual(['金桂花园', '金桂花园'])

  await push('/pagesSub/house/house-select/houseSelectPage')
  // Waits for the distances, so the position is known before the user picks a community.
  await waitFor(() => page().getAllByText(/km$/))
  await type('搜索小区名称', '翠湖')
  await waitFor(() => expect(page().queryByText('7幢2单元501室')).toBeNull())
  await tap('翠湖新邨')
  await waitFor(() => expect(topPage()!.path).toBe('pages/home/home'))
  expect([store.currentHouse.communityName, store.communityName]).toEqual(['金桂花园', '翠湖新邨'])
  // Called directly, so the test needn't wait for the app to do it. An empty `modals` means that
  // nothing was suggested over the user's own choice.
  await matchNearestCommunity()
  expect(modals).toEqual([])
})

test('the phone stores the house that the user has chosen last in any browser tab, and nothing of it after they have signed out', async () => {
  await openPicker('13800000001')
  await waitFor(() => page().getByText('3幢1单元1202室'))
  const [own, ofAnotherTab] = store.houseList
  setLocalCurrentHouse(ofAnotherTab)
  await store.GetUserHouseInfo()
  // Loading the houses again keeps this tab's house and must not overwrite what the other tab has
  // stored.
  expect([store.currentHouse.houseId, getLocalCurrentHouse().houseId]).toEqual([own.houseId, ofAnotherTab.houseId])
  // This house is already the current one here, yet the tap has to store it.
  await tap('3幢1单元1202室')
  expect(getLocalCurrentHouse().houseId).toBe(own.houseId)

  store.SET_HOUSE({})
  // The stored house now comes from another tab while this one has none. Signing out must clear it
  // all the same.
  setLocalCurrentHouse(ofAnotherTab)
  store.LOGOUT()
  expect(getLocalCurrentHouse()).toEqual({})
})

test('if the phone couldn\'t find its position, it tries again only when the user taps the button; a rough one names no community', async () => {
  // Rejects on every call until line-up of answers changes below, so automatic attempts fail too.
  locate.mockRejectedValue(new Error('timeout'))
  await openPicker('13800000003')
  await waitFor(() => page().getByText('待审核'))
  await waitFor(() => page().getByText('重新定位'))
  await waitFor(() => page().getByText('未获取到您的位置'))
  expect(page().queryAllByText(/km$/)).toEqual([])
  locate.mockResolvedValue(riverside)
  modals.splice(0).forEach(({ answer }) => answer({ confirm: false, content: '' }))
  await tap('重新定位')
  await waitFor(() => page().getAllByText(/km$/))
  // Applies to the next call alone. Later calls get `riverside` again.
  locate.mockResolvedValueOnce({ ...riverside, accuracy: 2000 })
  await tap('重新定位')
  await page().findByText('定位不够精确')
  // Matches both "1.2km" and "300m", so no distance of either kind may remain.
  expect(page().queryAllByText(/\dk?m$/)).toEqual([])
})
