/*
 * Checks the invitation page from both sides: one user's code is used by another, who then appears
 * in the first user's list. The second test covers a picture whose answer gets lost on the way.
 */
import { waitFor } from '@testing-library/dom'
import { expect, test } from 'vitest'
import { bindInviter } from '@/api/userInvite'
import { awaitReturn } from '@/platform/network'
import { collectToasts, openApp, page, signIn, tap } from '~/test/app'
import { loseAnswers, sandbox } from '~/test/sandbox'

test('people who use the user\'s invitation code appear in the list', async () => {
  await openApp()
  await signIn('13800000004')
  await openApp('/pagesSub/mime/invite/index')
  // Either lookup throws while its text is missing, so this waits for both.
  await waitFor(() => [page().getByText('暂无邀请记录'), page().getByText('邀请码：WM000004')])
  await tap('邀请二维码')
  await waitFor(() => page().getByAltText('二维码'))

  await signIn('13800000002')
  await bindInviter({ inviteCode: 'WM000004' })
  await signIn('13800000004')
  await openApp('/pagesSub/mime/invite/index')
  await waitFor(() => page().getByText('陈建国'))
  // The number stands in the element after its label. It is 1, because the code was used during
  // this test.
  await waitFor(() => expect(page().getByText('今日新增').nextElementSibling!.textContent).toBe('1'))
})

test('if the user\'s picture can\'t be loaded, the page loads again without a message', async () => {
  await openApp()
  await signIn()
  const toasts = collectToasts()
  const lost = loseAnswers(`/listByIds/${sandbox.world.userOfPhone('13800000001')!.avatar}`, 1)
  await openApp('/pagesSub/mime/invite/index')
  await lost
  // Messages are checked only after the app has recovered from the loss; an earlier check could
  // pass too soon.
  await awaitReturn()
  expect(toasts).toEqual([])
})
