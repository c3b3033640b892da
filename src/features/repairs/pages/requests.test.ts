/*
 * Checks that open forms follow a change in the user's houses. Both forms stay in the page stack
 * while the house is deleted on the server, and going back uncovers them one by one.
 */
import { waitFor } from '@testing-library/dom'
import { expect, test } from 'vitest'
import { request } from '@/api/request'
import { back, push } from '@/platform/pages'
import { refreshHouses } from '@/services/session/houses'
import { store } from '@/store'
import { openApp, page, awaitPage, signIn } from '~/test/app'

test('if the user gives up a house while the forms for a repair and a complaint are open, both forms show the other house', async () => {
  await openApp()
  await signIn()
  // Needs a user with two houses or more, whose first one is what the forms show at the start.
  const [givenUp, remaining] = store.houseList
  await openApp('/pagespropertyServices/feedBack/feedBackRequest')
  await push('/pagespropertyServices/repairRequest/repairRequest')
  await waitFor(() => page().getByDisplayValue(new RegExp(givenUp.communityName)))
  await push('/pagesSub/house/house')
  await request({ url: `/app/userHouseInfo/${givenUp.id}`, method: 'delete' })
  await refreshHouses()
  // The repair form was opened last, so going back reaches it first.
  for (const path of ['pagespropertyServices/repairRequest/repairRequest', 'pagespropertyServices/feedBack/feedBackRequest']) {
    await back()
    await awaitPage(path)
    await waitFor(() => page().getByDisplayValue(new RegExp(remaining.communityName)))
    expect(page().queryByDisplayValue(new RegExp(givenUp.communityName))).toBeNull()
  }
})
