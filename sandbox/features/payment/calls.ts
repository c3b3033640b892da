/*
 * Describes the calls for the wallet balance, the payment password and recharge orders. The
 * password calls share one base path and one pair of body fields, so a change to either constant
 * reaches all the entries built from it.
 */
import { orderPaymentFields } from '../../ground/calls/paymentFields.ts'
import { pageFields, type Calls } from '../../callSpec.ts'

const password = '/app/user/balance/payPassword'
/**
 * `as const` keeps the type of each value as the literal 'text' instead of widening it to
 * `string`.
 */
const newPassword = { password: 'text', confirmPassword: 'text' } as const

/**
 * Names joined by `|` are alternatives for one value: the recharge query here answers with
 * `payStatus` and `payTime`.
 */
export const calls: Calls = {
  'GET /app/user/balance/query': { answer: 'balance totalRecharge totalPay payChannel' },
  'GET /app/user/balance/record/page': {
    query: { ...pageFields, changeType: 'text' },
    answer: 'id changeType changeReason createTime balanceChange balanceAfter',
  },
  [`GET ${password}/status`]: { answer: 'configured locked|isLocked' },
  [`POST ${password}/verify`]: { body: { password: 'text' } },
  [`POST ${password}/smsCode/verify`]: { body: { smsCode: 'text' } },
  [`POST ${password}/initialize`]: { body: newPassword },
  [`POST ${password}/change`]: { body: { ...newPassword, oldPassword: 'text' } },
  [`POST ${password}/reset`]: { body: { ...newPassword, smsCode: 'text' } },
  'GET /app/recharge/config/list': { answer: 'id rechargeAmount giftAmount stockType stock' },
  'POST /app/recharge/order/create': {
    body: { rechargeAmount: 'number', payChannelCode: 'text', configId: 'id', code: 'text' },
    answer: orderPaymentFields,
  },
  'GET /app/recharge/order/query': {
    query: { orderCode: 'text' },
    answer: 'payStatus|status|paymentStatus|tradeStatus paidAt|payTime|paymentTime',
    maybeFlat: true,
  },
  'GET /app/recharge/order/cancelPending': { query: { orderCode: 'text' } },
}
