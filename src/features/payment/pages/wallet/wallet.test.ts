/*
 * Tests the choice of a recharge package and the list of balance changes. The first is checked
 * directly, the second in the running app against an answer set up in the sandbox.
 */
import { waitFor } from '@testing-library/dom'
import { expect, test } from 'vitest'
import type { BalanceRecord } from '@/features/payment/api/wallet'
import { openApp, page, signIn, tap } from '~/test/app'
import { sandbox } from '~/test/sandbox'
import { matchRechargePackage } from './WalletRecharge/rechargePackages'

/**
 * 'better' has its amounts as texts and ties with 'good' at 200, so the gift decides. 'gone' is
 * the largest but sold out, which is why even 800 yuan gives 'better'.
 */
const offers = [
  { id: 'small', rechargeAmount: 100, giftAmount: 10 },
  { id: 'better', rechargeAmount: '200', giftAmount: '30' },
  { id: 'good', rechargeAmount: 200, giftAmount: 20 },
  { id: 'gone', rechargeAmount: 500, giftAmount: 80, stockType: '1', stock: 0 },
]

test.each([
  [99, undefined], [199.99, 'small'], [450, 'better'], [800, 'better'],
])('if the user types %s yuan, the app applies the package %s', (amount, id) => {
  expect(matchRechargePackage(offers, amount)?.id).toBe(id)
})

test('the list of balance changes opens on the tab from its address, grouped by month, the latest month first', async () => {
  const record = (id: string, createTime: string, balanceChange: number): BalanceRecord =>
    ({ id, changeType: 'refund', changeReason: `退款${id}`, createTime, balanceChange, balanceAfter: '8' })
  // Collects the type of each request, to show that the tab from the address is asked for first
  // and no other before it.
  const requestedTypes: string[] = []
  sandbox.get('/app/user/balance/record/page', ({ query }) => {
    requestedTypes.push(query.changeType)
    // The older record comes first and the times differ in form, so the order of the months must
    // come from the grouping.
    return { rows: [record('1', '2024-12-31 23:59:59', 5), record('2', '2025-01-02T08:30:00', 12.5)] }
  })
  await openApp()
  await signIn()
  await openApp('/pagesSub/mime/wallet/balanceRecord?type=refund')
  await waitFor(() => page().getByText('2025-01-02 08:30'))
  expect(page().getAllByRole('heading').map(month => month.textContent)).toEqual(['2025-01', '2024-12'])
  // One change and two balances make three; `getByText` would throw if '+12.50' weren't there
  // exactly once.
  expect([page().getByText('+12.50'), ...page().getAllByText('余额 8.00')]).toHaveLength(3)
  await tap('全部')
  // The tab for all changes sends an empty type.
  await waitFor(() => expect(requestedTypes).toEqual(['refund', '']))
})
