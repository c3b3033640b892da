/*
 * Checks which ways to pay are offered for a service, how a venue payment treats a price of zero,
 * and how a reservation is found again by its number. The tests run against the sandbox server,
 * where each test sets the answers it needs, and they share one signed-in session.
 */
import { waitFor } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import { queryVenueReservationPayState, useVenuePayment } from '@/features/venues/venuePayment'
import { open, paid } from '@/services/payment/answers'
import { type FullAnswer, pageOf } from '~/sandbox/http'
import { inPage, openApp, page, signIn } from '~/test/app'
import { sandbox } from '~/test/sandbox'
import { listServiceMethods, useServicePayment } from './orderPayment'

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('users can pay for a service with their balance, but with UnionPay only if the service has a UnionPay discount', async () => {
  for (const [unionPayDiscountEnabled, names] of [
    ['N', ['微信支付', '支付宝支付', '余额支付']],
    ['Y', ['微信支付', '支付宝支付', '云闪付', '余额支付']],
  ] as const) {
    sandbox.get('/app/service/queryServiceInfoById/:id', () => ({ unionPayDiscountEnabled }))
    await openApp('/pagesSub/healthdiet/healthdiet')
    // The payment isn't awaited, because the test only looks at the choices on the page and never
    // completes it.
    void inPage(useServicePayment).pay(undefined, { number: '1', subject: '1', amount: 88, paymentMethods: await listServiceMethods('1') })
    const rows = await waitFor(() => page().getAllByRole('radio'))
    // This compares the order of the rows too. The balance isn't in the list from
    // `listServiceMethods`, but it is expected as the last row.
    expect(rows.map(row => names.find(name => row.textContent!.includes(name)))).toEqual(names)
  }
})

test('a reservation is free if its price is 0, but not if the price is missing', async () => {
  const { pay } = inPage(useVenuePayment)
  // Both "" and "0.00" convert to the number 0, so a check of the converted number alone couldn't
  // tell these two cases apart.
  expect(await pay(undefined, { number: '1', amount: '' })).toEqual({ status: 'fail' })
  expect(await pay(undefined, { number: '1', amount: '0.00' })).toEqual({ status: 'success' })
})

test('the app finds a reservation by its exact number, or else by the digits of this number', async () => {
  const others = Array.from({ length: 25 }, (_, index) => ({ id: `x${index}`, status: '1' }))
  const reservations = [
    { id: '77', status: '2' }, ...others, { id: '5', orderNo: 'B77', status: '1' }, { id: '88', status: '4', payStatus: '5' },
  ]
  const sameNumber = [['12', 'A', '1'], ['12', 'B', '2']].map(([id, reservationType, status]) => ({ id, reservationType, status }))
  sandbox.get('/app/communityNewVenueActivityReservation/getMyReservationQueryPageAllList', ({ query }): FullAnswer => pageOf([
    ...reservations, ...sameNumber, { id: '13', orderId: '12', reservationType: 'B', status: '1' },
  ], query))
  // The digits 77 also fit the first record, which has another status. The exact `orderNo` must
  // win although its record comes 26 places later.
  expect(await queryVenueReservationPayState({ orderId: 'B77' })).toEqual(open)
  expect(await queryVenueReservationPayState({ orderId: 'C-88' })).toEqual(paid())
  expect(await queryVenueReservationPayState({ orderId: '99' })).toBeUndefined()
  expect(await queryVenueReservationPayState({ orderId: '12', reservationType: 'A' })).toEqual(open)
  expect(await queryVenueReservationPayState({ orderId: '12', reservationType: 'b' })).toEqual(open)
  // The number 12 fits several records, and without a type the answer stays undefined instead of
  // being a guess.
  expect(await queryVenueReservationPayState({ orderId: '12' })).toBeUndefined()
})
