/*
 * Checks when a form page asks the user to prove that they own a house. The page is opened twice,
 * first with null and then with an empty list as the server's answer.
 */
import { expect, test } from 'vitest'
import { dialogs, openApp, signIn } from '~/test/app'
import { rewriteAnswers, sandbox } from '~/test/sandbox'

test('a user without a house is asked to add one, but not if the server sends no list of communities', async () => {
  await openApp()
  await signIn()
  let areas: [] | null = null
  // Only an empty list means that the user has no communities.
  sandbox.get('/app/userHouseInfo/selectUserCommunityList', () => null)
  // The callback reads `areas` at each request, so changing the variable later changes the answer.
  rewriteAnswers('/selectUserCommunityList', () => areas)
  const address = '/pagespropertyServices/feedBack/feedBackRequest'
  await openApp(address)
  await expect(dialogs().findByText('房屋业主认证', {}, { timeout: 1500 })).rejects.toThrow()
  areas = []
  await openApp()
  await openApp(address)
  await dialogs().findByText('房屋业主认证')
})
