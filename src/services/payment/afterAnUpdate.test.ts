/*
 * Replays an app update for each release in `phoneStorage`: the phone gets what that release
 * stored, and the user goes on from there. An order with an open payment is already in the
 * sandbox; the reopened form must lead to paying that order, not to a second one. After that, an
 * address that the server already has is saved again, and the text of a help post is looked for.
 * The rounds share one sandbox, so counts are compared with those taken within the round.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import dayjs from 'dayjs'
import { beforeAll, expect, test } from 'vitest'
import {
  addUserAddressManage, delUserAddressManage, formatServiceAddress, isDefaultAddress, listUserAddressManage, type UserAddress,
} from '@/api/address'
import { useSaveAddress } from '@/composables/useSaveAddress'
import { formatAddress, reopenPages } from '@/platform/pages'
import { removeStorage, setStorage } from '@/platform/storage'
import { bookOrder, serviceOrdersOf } from '~/sandbox/features/serviceOrders/serviceOrders'
import { endTrade, startPayment, tradesOf } from '~/sandbox/ground/payments'
import { awaitPage, dialogs, inPage, openApp, page, signIn, tap } from '~/test/app'
import { phoneStorage } from '~/test/phoneStorage'
import { sandbox } from '~/test/sandbox'
import { restorePayments } from './ledger'

const { world } = sandbox
const orders = serviceOrdersOf(world)
const info = { id: '10012', chargesKey: '3小时', chargesValue: '128', title: '日常保洁', serviceId: '1001' }
const form = { path: 'pagesOrder/pay/index', query: { info: JSON.stringify(info), menuName: '日常保洁', menuId: '101' } }
const newAddress = {
  contactPerson: '王晓梅', contactPhone: '13800000001', address: '江畔云庭', doorNumber: '9幢901室', addressLatitude: 30.2, addressLongitude: 120.2,
  isDefault: '0',
} as UserAddress

beforeAll(async () => {
  await openApp()
  await signIn()
})

test.each(Object.entries(phoneStorage))('users update from the release of %s, go on, and send nothing twice', async (release, storage) => {
  const appointmentTime = `${dayjs().add(2, 'day').format('YYYY-MM-DD')} 13:00-14:00`
  const stored = (await listUserAddressManage()).find(isDefaultAddress)!
  // Booked straight in the sandbox with the default address, so the order exists without the form
  // having been sent in this session.
  const order = bookOrder(world, '1', info.id, {
    appointmentTime, addressId: stored.id, address: formatServiceAddress(stored), contactPerson: stored.contactPerson!,
    contactPhone: stored.contactPhone!, addressLatitude: stored.addressLatitude, addressLongitude: stored.addressLongitude, remark: '',
  } as Parameters<typeof bookOrder>[3])
  startPayment(world, {
    orderNo: order.id, userId: '1', subject: '保洁', amount: 128, isPaid: () => order.payStatus === '3',
    onPaid: () => Object.assign(order, { payStatus: '3', appointmentStatus: '2' }),
  }, { channelCode: 'WECHAT' }, '')
  const count = orders.length

  await openApp()
  for (const [key, value] of Object.entries(storage({ orderId: order.id, appointmentTime, address: formatAddress(form), visit: 'abc' }))) {
    setStorage(key, value)
  }
  // Comes after the release's entries, so that no value under this key reaches `restorePayments`,
  // whether from the release or from a round before.
  removeStorage('paymentTold')
  restorePayments()
  // The same `visit` as in the stored entries, which ties the reopened form to them.
  await reopenPages([{ ...form, visit: 'abc' }])
  await page().findByText(/暂未查到支付结果/)
  fireEvent.click(await page().findByRole('button', { name: '去支付 ¥128.00' }))
  if (release === '24 December 2026') {
    // This release hasn't stored which form has made the order, so the app asks. Delete this case in March 2027.
    await tap('去查看', dialogs)
    await tap('去支付')
  }
  await awaitPage('pagesSub/pay/paymentAllinpayCashier')
  // No second order was made, and the first is still unpaid: `onPaid` would have set '2'.
  expect([orders.length, order.appointmentStatus]).toEqual([count, '1'])
  endTrade(world, [...tradesOf(world).keys()].at(-1)!, true)
  await awaitPage('pagesSub/pay/paymentResult')

  await addUserAddressManage(newAddress)
  const addresses = await listUserAddressManage()
  // The address was added a moment ago without this form, as if the answer to an earlier save had
  // been lost. Saving it now must not add another row, so the count stays.
  await inPage(() => useSaveAddress({ form: newAddress, shown: () => newAddress, prepare: async () => {} }))()
  expect(await listUserAddressManage()).toHaveLength(addresses.length)
  // Removed again, so that the next round starts without it.
  await delUserAddressManage(addresses.find(({ doorNumber }) => doorNumber === newAddress.doorNumber)!.id!)
  await waitFor(async () => expect(await listUserAddressManage()).toHaveLength(addresses.length - 1))
  await openApp('/pagesneighborhood/neighborhoodHelp/postHelp')
  // Nothing in this test types the text; it has to come from what was stored.
  await waitFor(() => expect(page().getAllByRole<HTMLTextAreaElement>('textbox').map(({ value }) => value)).toContain('想借一把梯子'))
})
