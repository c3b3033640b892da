/*
 * Types into the search box of the hotline page, compares the numbers that remain, and taps an
 * entry to see its number in a dialog.
 */
import { waitFor } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import { dialogs, openApp, page, signIn, tap, type } from '~/test/app'

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('a resident finds a number by its kind, its name or its digits, and calls it', async () => {
  await openApp('/pagesProperty/service-hotline/service-hotline')
  await waitFor(() => page().getByText('客服中心（24 小时）'))
  const numbers = () => page().queryAllByRole('button', { name: /\d{5}|\d-\d/ }).map(button => button.querySelector('b')!.textContent)

  // Blanks around the text don't matter, but hyphens do: "8651-20" finds "0571-8651-2036", while
  // "86512036" finds nothing.
  for (const [text, found] of [
    ['水电', ['0571-96390', '95598', '0571-967266']],
    [' etc ', ['95022']],
    ['8651-20', ['0571-8651-2036']],
    ['86512036', []],
  ] as const) {
    await type('请输入服务名称', text)
    await waitFor(() => expect(numbers()).toEqual(found))
  }
  expect(page().getByText('暂无数据')).toBeTruthy()

  await type('请输入服务名称', '居委会')
  await tap('社区居委会')
  // Unlike the list, the dialog shows the number without hyphens.
  await waitFor(() => dialogs().getByText('057186512036'))
})
