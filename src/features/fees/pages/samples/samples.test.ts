/*
 * Checks on the sample pages that a missing house closes the page of bills, and that ticks are
 * limited to unpaid bills and don't outlast a refresh.
 */
import { waitFor } from '@testing-library/dom'
import { expect, test } from 'vitest'
import { appEvents } from '@/platform/appEvents'
import { push, topPage } from '@/platform/pages'
import { dialogs, openApp, page, signIn, tap } from '~/test/app'

test('the page of bills closes if it gets no house; only unpaid bills can be ticked, and loading again clears the ticks', async () => {
  await openApp()
  await signIn()
  await openApp('/pagesProperty/propertyBill/houses')
  await push('/pagesProperty/propertyBill/bills')
  await waitFor(() => dialogs().getByText('未获取到房屋信息'))
  await waitFor(() => expect(topPage()!.path).toBe('pagesProperty/propertyBill/houses'))

  await push('/pagesProperty/propertyBill/bills', { doorId: '1' })
  // Gives the place of the first ticked box, or -1 if none is ticked.
  const findTicked = () => page().getAllByRole('checkbox').map(box => box.getAttribute('aria-checked')).indexOf('true')
  await tap('2025年 9月')
  expect(findTicked()).toBe(-1)
  await tap('2025年 10月')
  // October is the second bill in the list, so its index is 1.
  await waitFor(() => expect(findTicked()).toBe(1))
  appEvents.emit('refresh')
  await waitFor(() => expect(findTicked()).toBe(-1))
})
