/*
 * Checks the read marks on the page of sample notices, first for one opened notice, then for all
 * of them at once.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { expect, test } from 'vitest'
import { dialogs, openApp, page, signIn, tap } from '~/test/app'

test('a notice is marked as read when the user opens it, and all notices after the user confirms', async () => {
  await openApp()
  await signIn()
  await openApp('/pagesSub/msg/msg')
  const unread = () => page().queryAllByLabelText('未读').length
  // Four of the ten samples start unread. All four are system notices, so the personal filter
  // shows four notices and no mark.
  await waitFor(() => expect([unread(), page().getAllByRole('link').length]).toEqual([4, 10]))
  await tap('个人通知')
  await waitFor(() => expect([unread(), page().getAllByRole('link').length]).toEqual([0, 4]))
  await tap('全部', page)
  await tap('门禁系统升级')
  await tap('知道了', dialogs)
  await waitFor(() => expect(unread()).toBe(3))
  // Cancelling must keep the three marks that are left.
  for (const [answer, left] of [['取消', 3], ['确定', 0]] as const) {
    await tap('全部已读')
    fireEvent.click(await dialogs().findByRole('button', { name: answer }))
    await waitFor(() => expect(unread()).toBe(left))
  }
})
