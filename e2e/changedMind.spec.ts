import type { Locator } from '@playwright/test'
import { setTimeout as wait } from 'node:timers/promises'
import { serviceOrdersOf } from '../sandbox/features/serviceOrders/serviceOrders.ts'
import { rentBookingsOf } from '../sandbox/features/venues/venueRent.ts'
import { venueReservationsOf } from '../sandbox/features/venues/venueReservations.ts'
import { providerOf, tradesOf } from '../sandbox/ground/payments.ts'
import { expect, topPage, signInAs, test, today } from './app.ts'

const pay = async (page: Parameters<typeof topPage>[0]) => {
  await topPage(page).getByRole('button', { name: /^确认支付 ¥/ }).click()
  await page.getByRole('button', { name: '确认付款' }).click()
}

async function chooseHour(top: Locator) {
  await top.getByText('请选择上门时间').click()
  await top.getByRole('tab', { name: '后天' }).click()
  await top.getByRole('button', { name: '13:00-14:00' }).click()
  await top.getByRole('button', { name: '确定' }).click()
}

async function chooseVisit(page: Parameters<typeof topPage>[0]) {
  const top = topPage(page)
  await page.goto('/#/pagesSub/service/service-list/detail?id=1001')
  await top.getByRole('radio', { name: '2小时' }).click()
  await top.getByRole('button', { name: '立即预约' }).click()
  await chooseHour(top)
}

test('a user who has left the cashier can choose another day and more hours; the coupon stays', async ({ page, sandbox }) => {
  const { world } = sandbox
  rentBookingsOf(world).length = 0 // now the court is free at all hours
  await signInAs(page, '13800000001')
  const top = topPage(page)
  const day = (inDays: number) => top.getByRole('radiogroup', { name: '日期' }).getByRole('radio').nth(inDays)

  await page.goto('/#/pagesProperty/venueRent/activityVenue/activityVenueList?type=gathering')
  await day(3).click()
  await top.getByRole('radio', { name: /邻里会客厅/ }).click()
  await top.getByRole('button', { name: '立即预约' }).click()
  await top.getByText('请选择优惠券').click()
  await top.getByText('邻里空间立减券').click()
  await top.getByRole('button', { name: '立即预约' }).click()
  await expect(top.getByRole('button', { name: /^确认支付 ¥/ })).toBeVisible()
  await page.goBack()
  await expect(top.getByText('已选')).toBeVisible()
  await expect(top.getByText('所选时段已有预约')).toBeHidden()
  await day(4).click()
  await top.getByRole('button', { name: '加一小时' }).click()
  await top.getByRole('button', { name: '立即预约' }).click()
  await pay(page)
  await expect(top.getByRole('heading', { name: '预约待使用' })).toBeVisible()
  const [hall, abandoned] = venueReservationsOf(world)
  expect([hall.status, abandoned.status, hall.userCouponId]).toEqual(['2', '4', abandoned.userCouponId])
  expect(hall.reservationDate! > abandoned.reservationDate!).toBe(true)

  await page.goto('/#/pagesProperty/venueRent/venueRentApply?venueId=1')
  async function chooseHours(extraHours = 0) {
    await top.getByText('时间选择').click()
    for (let hour = 0; hour < extraHours; hour++) await top.getByRole('button', { name: '延长一小时' }).click()
    await top.getByRole('dialog').getByRole('button', { name: '立即预约' }).click()
  }
  await day(3).click()
  await chooseHours()
  await top.getByRole('button', { name: '立即预约' }).last().click()
  await expect(top.getByRole('button', { name: '确认支付 ¥40.00' })).toBeVisible()
  await page.goBack()
  await day(4).click()
  await chooseHours(1)
  await top.getByRole('button', { name: '立即预约' }).last().click()
  await pay(page)
  await expect(top).toHaveAttribute('data-page', 'pages/car/order')
  expect(rentBookingsOf(world).map(({ status, amount }) => [status, amount])).toEqual([['1', 80], ['4', 40]])
})

test('a user who also books another day, or only looks at another price, loses no booking', async ({ page, sandbox }) => {
  const { world } = sandbox
  await signInAs(page, '13800000001')
  const top = topPage(page)
  const cashier = top.getByRole('button', { name: /^确认支付 ¥/ })
  async function bookTheatre(inDays: number) {
    await top.getByRole('radio', { name: /^(今天|周)/ }).nth(inDays).click()
    await top.getByRole('radio', { name: /小剧场/ }).click()
    await top.getByRole('button', { name: '立即预约' }).click()
    if (inDays === 4) await page.getByRole('button', { name: '再约一个' }).click()
    await expect(top.getByRole('heading', { name: '小剧场' })).toBeVisible()
    await top.getByRole('button', { name: '立即预约' }).click()
    await expect(cashier).toBeVisible()
  }
  await page.goto('/#/pagesProperty/venueRent/activityVenue/activityVenueList?type=gathering')
  await bookTheatre(2)
  await page.goBack()
  await expect(top.getByRole('heading', { name: '小剧场' })).toBeVisible()
  await page.goBack()
  await bookTheatre(4)
  expect(venueReservationsOf(world).slice(0, 2).map(({ status }) => status)).toEqual(['1', '1'])

  await chooseVisit(page)
  await top.getByText('不使用优惠券').click()
  await top.getByRole('radio', { name: '全场服务九折券' }).click()
  await top.getByRole('button', { name: '去支付 ¥79.20' }).click()
  await expect(cashier).toBeVisible()
  await page.goBack()
  await expect(top.getByRole('button', { name: '去支付 ¥79.20' })).toBeVisible()
  await page.goBack()
  await top.getByRole('radio', { name: '4小时' }).click()
  await top.getByRole('button', { name: '立即预约' }).click()
  await expect(top.getByRole('button', { name: '去支付 ¥151.20' })).toBeVisible()
  await top.getByText('-¥16.80').click()
  await expect(top.getByRole('radio', { name: '全场服务九折券' })).toBeChecked()
  const [order] = serviceOrdersOf(world)
  expect([order.specificationName, order.appointmentStatus]).toEqual(['2小时', '1'])
})

for (const [what, change] of [
  ['changes it', (top: Locator) => top.getByPlaceholder('您可以补充描述需求').fill('门口有狗')],
  ['opens its form again', async (top: Locator) => {
    await top.page().goBack()
    await top.getByRole('button', { name: '立即预约' }).click()
  }],
] as const) {
  test(`a user who has paid for a visit and then ${what} pays only once, though the provider reports the payment late`, async ({
    page, sandbox: { world },
  }) => {
    providerOf(world).reportDelay = 12_000
    const ordersBefore = serviceOrdersOf(world).length
    await signInAs(page, '13800000001')
    const top = topPage(page)
    await chooseVisit(page)
    await top.getByRole('button', { name: '去支付 ¥88.00' }).click()
    await pay(page)
    await page.goBack()
    await change(top)
    await top.getByRole('button', { name: '去支付 ¥88.00' }).click()
    await expect(top.getByText('正在查询上一笔 ¥88.00 的支付结果，请稍候')).toBeVisible()
    await expect(page.getByRole('heading', { name: '支付成功' }).or(page.getByText('上一笔 ¥88.00 已支付成功')).first()).toBeVisible()
    expect([...tradesOf(world).values()].map(({ status }) => status)).toEqual(['paid'])
    expect(serviceOrdersOf(world)).toHaveLength(ordersBefore + 1)
  })
}

const question = /^您还有一[个笔]/

test('in the next form, the app names the order that the user has left unpaid, and they pay it with its coupon and its notes', async ({
  page, sandbox: { world },
}) => {
  rentBookingsOf(world).length = 0
  await signInAs(page, '13800000001')
  const top = topPage(page)
  const apply = top.getByRole('button', { name: '立即预约' }).last()
  async function restart(address: string) {
    await page.goto('about:blank')
    await page.goto(address)
  }

  const hall = `/#/pagesProperty/venueRent/activityVenue/activityVenueApply?venueId=3&date=${today(3)}`
  await page.goto(hall)
  await top.getByText('请选择优惠券').click()
  await top.getByText('邻里空间立减券').click()
  await apply.click()
  await expect(top.getByRole('button', { name: /^确认支付 ¥/ })).toBeVisible()
  const [first] = venueReservationsOf(world)
  await restart(hall)
  await expect(page.getByText(question)).toHaveText(`您还有一个待支付的预约：${first.newVenueName} ${today(3)} ${first.startTime}-${first.endTime}`)
  await page.getByRole('button', { name: '再约一个' }).click()
  await apply.click()
  await expect(top.getByRole('button', { name: /^确认支付 ¥/ })).toBeVisible()
  const [second] = venueReservationsOf(world)
  expect([second.status, first.status, second.startTime! >= first.endTime!]).toEqual(['1', '1', true])
  await restart(hall)
  await expect(page.getByText(question)).toContainText(`${second.startTime}-`)

  await page.goto(`/#/pagesProperty/venueRent/venueRentApply?venueId=1&date=${today(3)}`)
  await top.getByText('时间选择').click()
  await top.getByRole('dialog').getByRole('button', { name: '立即预约' }).click()
  await top.getByPlaceholder('请输入用途').fill('打球')
  await apply.click()
  await expect(top.getByRole('button', { name: '确认支付 ¥40.00' })).toBeVisible()
  await restart(`/#/pagesProperty/venueRent/venueRentApply?venueId=1&date=${today(4)}`)
  await page.getByRole('button', { name: '去支付' }).click()
  await top.getByRole('button', { name: '去支付' }).click()
  await pay(page)
  await expect(page.getByText('支付成功')).toBeVisible()
  expect(rentBookingsOf(world).map(({ status, purpose }) => [status, purpose])).toEqual([['1', '打球']])

  await chooseVisit(page)
  await top.getByText('不使用优惠券').click()
  await top.getByRole('radio', { name: '全场服务九折券' }).click()
  await top.getByPlaceholder('您可以补充描述需求').fill('门口有狗，请先打电话')
  await top.getByRole('button', { name: '去支付 ¥79.20' }).click()
  await expect(top.getByRole('button', { name: '确认支付 ¥79.20' })).toBeVisible()
  await restart('/#/pagesSub/service/service-list/detail?id=1001')
  await top.getByRole('radio', { name: '4小时' }).click()
  await top.getByRole('button', { name: '立即预约' }).click()
  await expect(page.getByText(question)).toHaveText(`您还有一个待支付的预约：日常保洁 2小时 ${today(2)} 13:00-14:00`)
  const payFirst = page.locator('.van-dialog').getByRole('button', { name: '去支付' })
  await payFirst.click()
  await expect(top.getByText('门口有狗，请先打电话')).toBeVisible()
  await page.goBack()
  await chooseHour(top)
  await expect(page.getByText(question)).toBeHidden()
  await top.getByRole('button', { name: /^去支付/ }).click()
  await payFirst.click()
  await top.getByRole('button', { name: '去支付' }).click()
  await expect(top.getByRole('button', { name: '确认支付 ¥79.20' })).toBeVisible()
  await pay(page)
  await expect(top.getByRole('heading', { name: '支付成功' })).toBeVisible()
  await page.goBack()
  await expect(top).toHaveAttribute('data-page', 'pagesSub/service/service-list/detail') // and not the form, where they could pay again
})

test('a user who may have paid reads so in the next form, also on a slow line, and doesn\'t pay twice', async ({ page, sandbox: { world } }) => {
  providerOf(world).reportDelay = 600_000
  await signInAs(page, '13800000001')
  const top = topPage(page)
  const apply = top.getByRole('button', { name: '立即预约' })
  async function openHall() {
    await page.goto('about:blank')
    await page.goto('/#/pagesProperty/venueRent/activityVenue/activityVenueList?type=gathering')
    await top.getByRole('radio', { name: /^周/ }).nth(2).click()
    await top.getByRole('radio', { name: /邻里会客厅/ }).click()
    await apply.click()
    await expect(top.getByRole('button', { name: '小满厅' })).toBeVisible()
  }
  await openHall()
  await apply.click()
  await pay(page)
  await page.route('**/getMyReservationQueryPageAllList*', route => wait(3000).then(() => route.continue()))
  await openHall()
  await apply.click()
  await expect(page.getByText(question)).toContainText('您还有一个暂未查到支付结果的预约：邻里会客厅')
  await page.getByRole('button', { name: '去查看' }).click()
  await expect(top.getByRole('heading', { name: '预约待支付' })).toBeVisible()
  await page.goBack()
  await expect(top.getByRole('button', { name: '小满厅' })).toBeVisible()
  await page.unrouteAll({ behavior: 'ignoreErrors' })
  await wait(2000)
  await expect(page.getByText(question)).toBeHidden() // The user has already answered.

  const buyCard = () => page.goto('/#/pagesOrder/card/purchaseCard?couponId=6')
  await buyCard()
  await top.getByRole('button', { name: '去支付' }).click()
  await pay(page)
  await page.goto('about:blank')
  await buyCard()
  await expect(page.getByText(question)).toHaveText('您还有一笔暂未查到支付结果的订单：陪诊安心卡×1')
  expect([...tradesOf(world).values()].map(({ status }) => status)).toEqual(['paid', 'paid'])
  await page.getByRole('button', { name: '再买一份' }).click()
  await top.getByRole('button', { name: '去支付' }).click()
  await pay(page) // The cashier doesn't ask again.
  await expect.poll(() => [...tradesOf(world).values()].length).toBe(3)
})

test('if the server refuses the new order after the app has cancelled the earlier one, the coupon stays chosen', async ({
  page, sandbox: { world },
}) => {
  await signInAs(page, '13800000001')
  const top = topPage(page)
  const apply = top.getByRole('button', { name: '立即预约' }).last()
  const day = (inDays: number) => top.getByRole('radiogroup', { name: '日期' }).getByRole('radio').nth(inDays)
  await page.goto(`/#/pagesProperty/venueRent/activityVenue/activityVenueApply?venueId=3&date=${today(3)}`)
  await top.getByText('请选择优惠券').click()
  await top.getByText('邻里空间立减券').click()
  await apply.click()
  await expect(top.getByRole('button', { name: /^确认支付 ¥/ })).toBeVisible()
  await page.goBack()
  await day(4).click()
  await page.route('**/communityNewVenueActivityReservation/add', route => route.fulfill({ json: { code: 500, msg: '手慢了' } }), { times: 1 })
  await apply.click()
  await expect(page.getByText('手慢了（之前未支付的订单已取消）')).toBeVisible()
  await day(5).click()
  await expect(top.getByText('已选')).toBeVisible()
  await apply.click()
  await pay(page)
  await expect(top.getByRole('heading', { name: '预约待使用' })).toBeVisible()
  const [hall, abandoned] = venueReservationsOf(world)
  expect([hall.status, abandoned.status, hall.userCouponId]).toEqual(['2', '4', abandoned.userCouponId])
})

test('if the answer to a booking gets lost and the user then changes it, the new booking replaces the lost one', async ({
  page, sandbox: { world },
}) => {
  await signInAs(page, '13800000001')
  const top = topPage(page)
  const apply = top.getByRole('button', { name: '立即预约' }).last()
  await page.goto(`/#/pagesProperty/venueRent/activityVenue/activityVenueApply?venueId=3&date=${today(3)}`)
  await top.getByText('请选择优惠券').click()
  await top.getByText('邻里空间立减券').click()
  await page.route('**/communityNewVenueActivityReservation/add', route => route.fetch().then(() => route.abort()), { times: 1 })
  await page.route('**/getMyReservationQueryPageAllList*', route => route.abort())
  await apply.click()
  await expect(page.getByText(/^网络异常/)).toBeVisible()
  await page.unroute('**/getMyReservationQueryPageAllList*')
  await expect(top.getByText('已选')).toBeVisible()
  await top.getByRole('button', { name: '加一小时' }).click()
  await apply.click()
  await expect(top.getByRole('button', { name: /^确认支付 ¥/ })).toBeVisible()
  const [latest, lost] = venueReservationsOf(world)
  expect([latest.status, lost.status, latest.userCouponId]).toEqual(['1', '4', lost.userCouponId])
})
