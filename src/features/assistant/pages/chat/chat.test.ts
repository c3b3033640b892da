/*
 * Walks through a chat as a signed-in user: opens it from the list, sends a message, then scrolls
 * to load older ones. The bubble counts prove that nothing is added twice.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { expect, test } from 'vitest'
import { openApp, page, signIn, tap, type } from '~/test/app'

test('each message gets one answer, and two older messages load at the top', async () => {
  await openApp()
  await signIn()
  await openApp('/pagesSub/chat/chat-list')
  await tap('实木书桌，自提')
  const send = await waitFor(() => page().getByRole('button', { name: '发送' }))
  const count = () => document.querySelectorAll('.page.top .bubble').length
  await type('输入消息', '  ')
  expect(send).toHaveProperty('disabled', true)
  await type('输入消息', ' 周末见 ')
  await waitFor(() => expect(send).toHaveProperty('disabled', false))
  fireEvent.click(send)
  await waitFor(() => page().getByText('周末见'))
  // Five starting messages, the sent one and its answer make 7.
  await waitFor(() => expect(count()).toBe(7))

  const list = document.querySelector('.page.top .messages')!
  fireEvent.scroll(list)
  await waitFor(() => page().getByText('加载中...'))
  // This second scroll comes while the first load is running and must add nothing, so the count
  // ends at 7 + 2 = 9.
  fireEvent.scroll(list)
  await waitFor(() => page().getByText('昨天 15:30'))
  expect(count()).toBe(9)
})
