/*
 * Follows the user down from building to unit to room, and checks what the page reports through
 * `appEvents`.
 */
import { waitFor } from '@testing-library/dom'
import { expect, test, vi } from 'vitest'
import { appEvents } from '@/platform/appEvents'
import { push, topPage } from '@/platform/pages'
import { openApp, page, signIn, tap } from '~/test/app'

test('the user finds a room through its building and unit, and the app returns all three as the room\'s name', async () => {
  await openApp()
  await signIn()
  const choose = vi.fn()
  appEvents.on('selectHouse', choose)
  await push('/pagesSub/house/house-select/house-select', { communityId: '101', communityName: '江畔云庭' })
  await tap('2幢')
  await tap('1单元')
  await waitFor(() => page().getByText('301室'))
  // The wrong building was opened first. A tap on the community's name leads back to the list of
  // buildings.
  await tap('江畔云庭')
  await tap('3幢')
  await tap('1单元')
  await tap('1202室')
  // The second value is the id of the room.
  await waitFor(() => expect(choose).toHaveBeenCalledExactlyOnceWith('3幢1单元1202室', '91'))
  expect(topPage()!.path).toBe('pages/home/home')
})
