/*
 * Taps entries in the menu editor and compares the store, the phone's storage and the home page.
 * It relies on the sandbox's own menus.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { expect, test } from 'vitest'
import type { ServiceMenu } from '@/api/service'
import { back, push } from '@/platform/pages'
import { getStorage } from '@/platform/storage'
import { wait } from '@/platform/timers'
import { store } from '@/store'
import { openApp, page, signIn, tap } from '~/test/app'

const addedEntries = () => store.commonlyUsedList.filter(entry => !entry.default).map(({ menuName }) => menuName)

test('entries that the user adds or removes change on the home page at once, and the phone stores them', async () => {
  await openApp()
  await signIn()
  await waitFor(() => page().getByText('健康膳食'))
  await push('/pagesSub/home/service-edit-level2')
  // A tap adds an entry or removes it again: 空调清洗 goes in, out and in, so it ends up behind 擦玻璃.
  for (const name of ['空调清洗', '擦玻璃', '空调清洗', '一键呼叫', '空调清洗']) {
    await wait(300)
    await tap(name)
  }
  fireEvent.click(page().getByText('深度保洁'))
  expect(addedEntries()).toEqual(['擦玻璃', '空调清洗'])
  expect(store.commonlyUsedList[0].menuName).toBe('一键呼叫')
  // Storage holds the user's own entries, without the default entry 一键呼叫 that leads the list.
  expect(getStorage<ServiceMenu[]>('commonlyUsedList')).toMatchObject([{ menuName: '擦玻璃' }, { menuName: '空调清洗' }])

  await back()
  await waitFor(() => page().getByText('擦玻璃'))
})
