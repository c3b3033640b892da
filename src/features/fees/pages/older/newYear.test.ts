/*
 * Opens the older payment pages with the clock set to 2 January, and checks that December's unpaid
 * bill shows both at first and after switching between the years.
 */
import { onTestFinished, test, vi } from 'vitest'
import dayjs from '@/platform/dayjs'
import { openApp, page, awaitPage, signIn, tap } from '~/test/app'
import { sandbox } from '~/test/sandbox'

test('after New Year the bills of the last year are still found', async () => {
  const nextYear = dayjs().year() + 1
  // Only the date is faked. Timers keep running, because the app and the waiting helpers need
  // them.
  vi.useFakeTimers({ toFake: ['Date'], now: dayjs(`${nextYear}-01-02 09:00`).valueOf() })
  onTestFinished(() => void vi.useRealTimers())
  const due = { billId: '1', month: `${nextYear - 1}-12`, unpaidAmount: 245, billingPeriodStart: `${nextYear - 1}-12-01` }
  sandbox.get('/app/propertyPay/myHouses', () => [{ houseId: '1', houseName: '3幢1单元1202室', latestUnpaidBill: due }])
  // The bill comes only if the app asks for its own year.
  sandbox.get('/app/propertyPay/unpaidBills', ({ query }) => due.month.startsWith(query.year) ? [due] : [])
  await openApp()
  await signIn()
  await openApp('/pagesOrder/ropertyPayment/index')
  await tap('3幢1单元1202室')
  await awaitPage('pagesOrder/ropertyPayment/detail')
  await page().findByText(due.month)
  await tap(`${nextYear - 1}年`)
  await tap(`${nextYear}年`)
  await tap(`查看${nextYear - 1}年账单`)
  await page().findByText(due.month)
})
