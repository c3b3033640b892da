import { expect, test } from 'vitest'
import { dialogs, openApp, signIn } from '../../../test/app'
import { keepHabits, sandbox } from '../../../test/sandbox'

keepHabits('fields', 'order', 'wrapping', 'promptness')

test('who has no house is led to one; without an answer about their communities nobody is sent away', async () => {
  await openApp()
  await signIn()
  let areas: [] | null = null
  sandbox.get('/app/userHouseInfo/selectUserCommunityList', () => areas)
  const address = '/pagespropertyServices/feedBack/feedBackRequest'
  await openApp(address)
  await expect(dialogs().findByText('房屋业主认证', {}, { timeout: 1500 })).rejects.toThrow()
  areas = []
  await openApp()
  await openApp(address)
  await dialogs().findByText('房屋业主认证')
})
