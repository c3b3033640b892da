/*
 * Checks how server answers turn into payment states, and when the answer to a new order already
 * settles it. The first table sends each answer through a service's own query against the sandbox,
 * so it needs the app opened and the user signed in beforehand. The later tables hand plain
 * records straight to the readers and to `isMoneyTaken`, without a request. The last test checks
 * that the payment provider's parameters survive `readAnswer` and `readPayment`.
 */
import { beforeAll, expect, test } from 'vitest'
import { queryEnrollmentPayment } from '@/features/childcare/childcarePayment'
import { queryFeePayment } from '@/features/fees/feePayment'
import { queryPropertyPayment } from '@/features/fees/propertyPayment'
import { queryRecharge } from '@/features/payment/rechargePayment'
import { readAdjustment, readCardOrder, readServiceOrder } from '@/features/serviceOrders/orderPayment'
import { queryCharge } from '@/features/servicePoint/chargePayment'
import { queryWash, queryWashPackage } from '@/features/washCar/washPayment'
import { readAnswer } from '@/utils/answer'
import { FullAnswer } from '~/sandbox/http'
import { openApp, signIn } from '~/test/app'
import { restoreGuarantees, sandbox } from '~/test/sandbox'
import type { PaymentState } from './answers'
import { isMoneyTaken, readPayment } from './createAnswer'

restoreGuarantees('fields', 'wrapping')

type Fields = Record<string, unknown>
/**
 * All queries get this same order; the `satisfies` clause below makes the compiler check that each
 * of them accepts its shape.
 */
const payment = { number: 'N1', extra: { houseId: '91', billIds: ['1'] } }

beforeAll(async () => {
  await openApp()
  await signIn()
})

/**
 * The keys name the rows of the next table. `satisfies` keeps them as literal types, so a row with
 * an unknown kind doesn't compile.
 */
const queries = {
  'a recharge': ['/app/recharge/order/query', queryRecharge],
  'fees': ['/app/pfpPaymentRecord/status', queryFeePayment],
  'fees, older pages': ['/app/propertyPay/:id', queryPropertyPayment],
  'a wash': ['/app/serviceWashCarOrder/queryByOrderNo', queryWash],
  'washes': ['/app/serviceWashCarPackageOrder/queryByOrderNo', queryWashPackage],
  'a charge': ['/app/biz/charge/order/:code', queryCharge],
  'an enrolment': ['/app/childcare/enrollment/:enrollNo', queryEnrollmentPayment],
} satisfies Record<string, [string, (asked: typeof payment) => Promise<PaymentState | undefined>]>

// The same code means different things to different services: `payStatus` "1" is paid for a wash
// but open for fees, and "3" is paid for a charge but open for washes. Where several fields
// disagree, the order in `readProviderState` explains the recharge rows: with `payStatus` "1" and
// `status` "SUCCESS", "1" comes first and is neither a paid nor a failed word, so the payment is
// open.
test.each<[keyof typeof queries, Fields, PaymentState['status'] | undefined]>([
  ['a recharge', { data: { payStatus: '3' } }, 'paid'],
  ['a recharge', { data: { paid: true, status: 'WAIT' } }, 'paid'],
  ['a recharge', { data: { payStatus: '1', status: 'SUCCESS' } }, 'open'],
  ['a recharge', { data: { payStatus: 'WAIT', status: '0' } }, 'open'],
  ['a recharge', { data: { trxStatus: 'cancelled', payStatus: '3' } }, 'failed'],
  ['a recharge', { data: { success: true } }, 'paid'],
  ['a recharge', { data: { success: 'PENDING' } }, 'open'],
  ['a recharge', { data: { success: false } }, 'failed'],
  ['a recharge', { data: { success: true, paid: false } }, 'open'],
  // Without a record, `success` only means that the query has worked, not that the payment has.
  ['a recharge', { success: true, data: null }, undefined],
  ['a recharge', { success: true, status: 'SUCCESS' }, undefined],
  ['a recharge', { status: 3, payTime: '2026-01-01 08:00:00' }, 'paid'],
  ['a recharge', { data: { tradeStatus: 'SUCCESS', status: '0' } }, 'paid'],
  ['a recharge', { success: true, status: 'SUCCESS', payStatus: '1' }, 'open'],
  ['fees', { data: { payStatus: '2', status: 'SUCCESS' } }, 'failed'],
  ['fees', { data: { payStatus: 1, status: '3' } }, 'open'],
  ['fees', { data: { payStatus: 3, status: '0' } }, 'paid'],
  ['fees, older pages', { data: { payStatus: '1' } }, 'open'],
  ['fees, older pages', { data: { payStatus: '3' } }, 'paid'],
  ['fees, older pages', { data: { payStatus: '2' } }, 'closed'],
  ['a wash', { orderNo: 'N1', payStatus: '1' }, 'paid'],
  ['a wash', { data: { payStatus: '4', payTime: '2026-01-01 08:00:00' } }, 'paid'],
  ['a wash', { data: { payStatus: '9' } }, 'closed'],
  ['a wash', { data: { payStatus: '0', payStatusName: '待支付' } }, 'open'],
  ['a wash', { success: true, data: null }, undefined],
  ['washes', { orderNo: 'N1', payStatus: 1 }, 'paid'],
  ['washes', { data: { payStatus: '3' } }, 'open'],
  ['a charge', { data: { payStatus: '3' } }, 'paid'],
  ['a charge', { data: { payStatus: '2' } }, 'failed'],
  ['a charge', { data: { payStatus: '4' } }, 'closed'],
  ['an enrolment', { data: { payStatus: '1', status: '01' } }, 'open'],
  ['an enrolment', { data: { payStatus: '2', status: '04' } }, 'closed'],
  ['an enrolment', { data: { payStatus: '3', status: '02' } }, 'paid'],
])('%s: %j is %s', async (kind, answer, status) => {
  const [path, query] = queries[kind]
  // The row is the whole body, because some services put the record in `data` and others at the
  // top level.
  sandbox.get(path, () => new FullAnswer(answer))
  // A query without a record gives undefined, which isn't the same as an order known to be open.
  expect((await query(payment))?.status).toBe(status)
})

// For a visit, `appointmentStatus` matters too: with `payStatus` "1", "2" gives paid but "0" gives
// closed. An order without fields counts as open.
test.each([
  ['a visit', readServiceOrder, { payStatus: '4' }, 'paid'],
  ['a visit', readServiceOrder, { payStatus: '2', appointmentStatus: '1' }, 'failed'],
  ['a visit', readServiceOrder, { payStatus: '1', appointmentStatus: '2' }, 'paid'],
  ['a visit', readServiceOrder, { payStatus: '1', appointmentStatus: '0' }, 'closed'],
  ['a card', readCardOrder, { payStatus: '2' }, 'closed'],
  ['a card', readCardOrder, {}, 'open'],
  ['an extra payment that was given back', readAdjustment, { payStatus: '4' }, 'open'],
  ['an extra payment', readAdjustment, { payStatus: '2' }, 'closed'],
])('%s: %2$j is %s', (_kind, read, order, status) => {
  expect(read(order).status).toBe(status)
})

// Parameters for a payment app mean that the user still has to pay, so even `payStatus` "3" beside
// a `paymentUrl` settles nothing. Empty data is enough for the balance, but never for an online
// payment.
test.each([
  [{ success: true, outTradeNo: 'N1', paymentUrl: { reqsn: 'T1' } }, false, false],
  [{ payStatus: '3', paymentUrl: '{"reqsn":"T1"}' }, false, false],
  [{ payRoute: 'ZERO' }, true, true],
  [{ payRoute: 'BALANCE', payStatus: '2' }, false, false],
  [{ success: true, status: 'SUCCESS' }, false, true],
  [{ payRoute: 'WECHAT' }, false, false],
  ['', false, true],
  [null, false, true],
])('the answer %j settles a payment online: %s, from the balance: %s', (data, online, balance) => {
  // The envelope reports success in each row, so the rows that expect false show that this alone
  // doesn't prove a payment.
  const answer = { code: 200, msg: '操作成功', success: true, data }
  expect([isMoneyTaken(answer, false), isMoneyTaken(answer, true)]).toEqual([online, balance])
})

// A `status` of "2" settles the payment only if the data is the order's own record, and a `payUrl`
// overrules even that.
test.each([
  [{ id: '7', status: '2' }, true, true],
  [{ id: '7', status: '2' }, false, false],
  [{ id: '7', status: '2', payUrl: '{"reqsn":"T1"}' }, true, false],
])('the answer %j (is it the order\'s record? %s) settles a payment from the balance: %s', (data, returnsOrder, isPaid) => {
  expect(isMoneyTaken({ data, returnsOrder }, true)).toBe(isPaid)
})

// The amount must stay the text "245.00" and `validtime` a number; turning the amount into 245
// would no longer match what was signed.
test('the payment provider gets its parameters unchanged, since it has signed them', () => {
  const params = { reqsn: 'T1', trxamt: '245.00', paytype: '01', validtime: 1766650000, sign: 'a' }
  expect(readPayment(readAnswer({ code: 200, data: { paymentUrl: params } })).params).toEqual(params)
})
