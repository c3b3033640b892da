/*
 * Removes the colleague who acts for the user while the server's answer gets lost. The sandbox
 * holds the agent in a variable that both handlers share.
 */
import { waitFor } from '@testing-library/dom'
import { expect, test } from 'vitest'
import { topPage } from '@/platform/pages'
import { Refusal } from '~/sandbox/http'
import { dialogs, openApp, signIn, tap } from '~/test/app'
import { loseAnswers, sandbox } from '~/test/sandbox'

test('a user can remove the colleague who acts for them, and reads that it has worked, even if the answer got lost', async () => {
  await openApp()
  await signIn('13800000006')
  let agent: object | null = { timeRange: ['2026-12-28 09:00:00', '2026-12-28 12:00:00'], user: { id: '5', name: '刘管家' } }
  sandbox.get('/oa/org/user/agent', () => agent)
  sandbox.delete('/oa/org/user/agent', () => {
    // A second removal would be refused here, so the app can't count on sending the request again
    // to learn that the first one worked.
    if (!agent) throw new Refusal('操作失败')
    agent = null
  })
  await openApp('/wflow/my/UserAgent')
  const page = topPage()
  await tap('取消代理人')
  void loseAnswers('/user/agent', 1)
  await tap('确定', dialogs)
  await waitFor(() => dialogs().getByText('取消成功'))
  await waitFor(() => expect(topPage()).not.toBe(page))
})
