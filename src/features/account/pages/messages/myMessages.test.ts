/*
 * Checks the page of the user's messages: marking as read, going back, and switching between
 * unread and read ones. The first test uses the sandbox's own messages, the last replaces their
 * route to hold back one answer.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import { topPage } from '@/platform/pages'
import { pageOf } from '~/sandbox/http'
import { dialogs, openApp, page, signIn, tap } from '~/test/app'
import { sandbox } from '~/test/sandbox'

beforeAll(() => signIn())

test('a tap marks a message as read, and one button marks all others', async () => {
  await openApp('/pagesSub/mime/message/index')
  await waitFor(() => page().getByText('物业费账单已出'))
  // The number is taken before the tap, so the test doesn't depend on how many messages the
  // sandbox has.
  const unread = page().getAllByLabelText('未读').length
  await tap('系统通知')
  // This message leads nowhere, yet the tap must still mark it as read.
  await waitFor(() => dialogs().getByText('该消息暂不支持跳转'))
  await waitFor(() => expect(page().getAllByLabelText('未读')).toHaveLength(unread - 1))

  await tap('全部已读')
  await waitFor(() => page().getByText('暂无未读消息'))
  await tap('已读')
  await waitFor(() => page().getByText('物业费账单已出'))
  expect(page().queryByText('全部已读')).toBeNull()
})

test('the back button opens the account tab if there is no page below the messages', async () => {
  await openApp('/pagesSub/mime/message/index')
  // The app was opened right at this page, so there is no page to return to.
  fireEvent.click(page().getByLabelText('返回'))
  await waitFor(() => expect(topPage()?.path).toBe('pages/mime/mime'))
})

test('while the read messages are loading, the unread ones aren\'t shown', async () => {
  const unread = pageOf([{ id: '1', title: '还没读过', readStatus: '0' }], {})
  // The read messages never arrive, while the unread ones come at once. So the old list can vanish
  // only because of the switch, not because a new list replaced it.
  sandbox.get('/app/userMessage/list', ({ query }) => query.readStatus === '1' ? new Promise(() => {}) : unread)
  await openApp('/pagesSub/mime/message/index')
  await waitFor(() => page().getByText('还没读过'))
  await tap('已读')
  await waitFor(() => expect(page().queryByText('还没读过')).toBeNull())
})
