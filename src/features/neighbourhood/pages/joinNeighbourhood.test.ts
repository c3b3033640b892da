/*
 * Runs the page for choosing a neighbourhood through the whole app. The first test follows one
 * resident from a refused second binding, through leaving, to a new binding, and checks the store
 * as well as the page. The second test replaces the phone's position with a promise that it
 * resolves by hand, so that it decides whether the position arrives before or after the user's own
 * choice.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, expect, onTestFinished, test } from 'vitest'
import { push, topPage } from '@/platform/pages'
import { position, type Position } from '@/platform/position'
import { wait } from '@/platform/timers'
import { store } from '@/store'
import { dialogs, openApp, page, signIn, tap } from '~/test/app'
import { restoreGuarantees } from '~/test/sandbox'

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('a resident belongs to one neighbourhood, and must leave it before they can join another one', async () => {
  await openApp()
  await push('/pagesneighborhood/selectNeighborhood/list')
  await waitFor(() => expect(page().getAllByText('江畔云庭（当前）')).toHaveLength(2))
  await waitFor(() => page().getByText('杭州市滨江区'))
  // The resident is still bound to 江畔云庭, so this tap must end in a dialog that refuses and not in
  // a question.
  await tap('听澜雅苑')
  await waitFor(() => dialogs().getByText('请先移除绑定社区'))

  await tap('编辑')
  fireEvent.click(page().getByLabelText('退出江畔云庭'))
  await waitFor(() => expect(page().queryByText('已加入社区')).toBeNull())
  expect(store.neighborhood).toEqual({})
  await tap('当前市区')
  await tap('西湖区')
  await tap('确认')
  await tap('翠湖新邨')
  await waitFor(() => dialogs().getByText('是否确认绑定社区'))
  await tap('确定', dialogs)
  await waitFor(() => expect(page().getAllByText('翠湖新邨（当前）')).toHaveLength(2))
  fireEvent.click(page().getAllByText('翠湖新邨（当前）')[0])
  await waitFor(() => expect(topPage()!.path).toBe('pages/home/home'))
  expect(store.neighborhood).toMatchObject({ id: '104', communityName: '翠湖新邨' })
})

test('the neighbourhoods don\'t wait for the phone\'s position, and a late one changes only a district that the user hasn\'t chosen', async () => {
  onTestFinished(() => position.replace(undefined))
  // Each call of openWithoutPosition puts the resolver of its own new promise here, so findPhone()
  // answers the page that was opened last.
  let findPhone = () => {}
  async function openWithoutPosition() {
    store.SET_currentCommunity({})
    const located = new Promise<Position>(resolve => (findPhone = () => resolve({ longitude: 120.1312, latitude: 30.29 })))
    position.replace({ isOn: async () => true, openSettings: async () => {}, locate: () => located })
    await push('/pagesneighborhood/selectNeighborhood/list')
    await page().findByText('杭州市滨江区')
  }
  restoreGuarantees('order')
  await signIn('13800000004')
  // Without a house, the user gets the nearest community.
  await waitFor(() => expect(store.communityId).toBeTruthy())
  await openWithoutPosition()
  findPhone()
  await page().findByText('杭州市西湖区')

  await openWithoutPosition()
  for (const text of ['当前市区', '滨江区', '确认']) await tap(text)
  await waitFor(() => expect(page().queryByText('翠湖新邨')).toBeNull())
  await page().findByText('听澜雅苑')
  findPhone()
  // A change that must not happen can't be awaited, so the late position gets half a second to do
  // its work before the checks.
  await wait(500)
  page().getByText('杭州市滨江区')
  expect(page().queryByText('翠湖新邨')).toBeNull()
})
