import { setTimeout as wait } from 'node:timers/promises'
import { bookedVisitCountsOf } from '../sandbox/features/catalogue/catalogue.ts'
import { serviceOrdersOf } from '../sandbox/features/serviceOrders/serviceOrders.ts'
import { rentBookingsOf } from '../sandbox/features/venues/venueRent.ts'
import { venueReservationsOf } from '../sandbox/features/venues/venueReservations.ts'
import { providerOf, tradesOf } from '../sandbox/ground/payments.ts'
import { expect, topPage, signInAs, test, today } from './app.ts'

const pay = async (page: Parameters<typeof topPage>[0]) => {
  await topPage(page).getByRole('button', { name: /^确认支付 ¥/ }).click()
  await page.getByRole('button', { name: '确认付款' }).click()
}

async function chooseVisit(page: Parameters<typeof topPage>[0]) {
  const top = topPage(page)
  await page.goto('/#/pagesSub/service/service-list/detail?id=1001')
  await top.getByRole('radio', { name: '2小时' }).click()
  await top.getByRole('button', { name: '立即预约' }).click()
  await top.getByText('请选择上门时间').click()
  await top.getByRole('tab', { name: '后天' }).click()
  await top.getByRole('button', { name: '13:00-14:00' }).click()
  await top.getByRole('button', { name: '确定' }).click()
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

test('a user who decides on another day, or only looks at another price, loses no booking and gets no question', async ({ page, sandbox }) => {
  const { world } = sandbox
  await signInAs(page, '13800000001')
  const top = topPage(page)
  const cashier = top.getByRole('button', { name: /^确认支付 ¥/ })
  async function bookTheatre(inDays: number) {
    await top.getByRole('radio', { name: /^(今天|周)/ }).nth(inDays).click()
    await top.getByRole('radio', { name: /小剧场/ }).click()
    await top.getByRole('button', { name: '立即预约' }).click()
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

test('a user who has paid for a visit and then changes it pays only once, though the provider reports the payment late', async ({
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
  await top.getByPlaceholder('您可以补充描述需求').fill('门口有狗')
  await top.getByRole('button', { name: '去支付 ¥88.00' }).click()
  await expect(top.getByText('正在查询上一笔 ¥88.00 的支付结果，请稍候')).toBeVisible()
  await expect(top.getByRole('heading', { name: '支付成功' })).toBeVisible()
  expect([...tradesOf(world).values()].map(({ status }) => status)).toEqual(['paid'])
  expect(serviceOrdersOf(world)).toHaveLength(ordersBefore + 1)
})

test('a user who has paid for a card and begins the same purchase anew pays only once, though the provider reports the payment late', async ({
  page, sandbox: { world },
}) => {
  providerOf(world).reportDelay = 12_000
  await signInAs(page, '13800000001')
  const top = topPage(page)
  const buy = async () => {
    await page.goto('/#/pagesOrder/card/purchaseCard?couponId=6')
    await top.getByRole('button', { name: '去支付' }).click()
  }
  await buy()
  await pay(page)
  await page.goto('/#/pages/mime/mime')
  await expect(top).toHaveAttribute('data-page', 'pages/mime/mime')
  await buy()
  await expect(page.getByText('正在查询上一笔 ¥398.00 的支付结果，请稍候').last()).toBeVisible()
  await expect(page.getByText('上一笔 ¥398.00 已支付成功')).toBeVisible()
  expect([...tradesOf(world).values()].map(({ status }) => status)).toEqual(['paid'])
})

test('in a form that is begun anew, the hours of the user\'s own unpaid order are free', async ({ page, sandbox: { world } }) => {
  providerOf(world).reportDelay = 600_000
  const bookings = venueReservationsOf(world)
  await signInAs(page, '13800000001')
  const top = topPage(page)
  const warning = top.getByText(/所选时段已有预约|当日已被预约/)
  const apply = top.getByRole('button', { name: '立即预约' }).last()
  const day = today(3)
  async function goElsewhere() {
    await page.goto('/#/pages/mime/mime')
    await expect(top).toHaveAttribute('data-page', 'pages/mime/mime')
  }

  const kitchen = `/#/pagesProperty/venueRent/cateringVenue/cateringVenueApply?venueId=1&date=${day}`
  const supper = top.getByRole('radio', { name: /^夜宵/ })
  await page.goto(kitchen)
  await supper.click()
  await apply.click()
  await pay(page)
  await goElsewhere()
  bookings.push({ ...bookings[0], id: '2990', userId: '2', status: '2', startTime: '17:00', endTime: '21:00' })
  await page.goto(kitchen)
  await expect(top.getByRole('radio', { name: /^晚市.*已预约/ })).toBeVisible()
  await expect(supper).toBeChecked()
  await apply.click()
  await expect(page.getByText('正在查询上一笔 ¥168.00 的支付结果，请稍候').last()).toBeVisible()
  expect([...tradesOf(world).values()]).toHaveLength(1)

  for (const address of [
    `cateringVenue/cateringVenueApply?venueId=3&date=${day}`, `activityVenue/activityVenueApply?venueId=1&date=${day}`,
  ]) {
    await page.goto(`/#/pagesProperty/venueRent/${address}`)
    await apply.click()
    await expect(top.getByRole('button', { name: /^确认支付 ¥/ })).toBeVisible()
    await goElsewhere()
    await page.goto(`/#/pagesProperty/venueRent/${address}`)
    await expect(apply).toBeEnabled()
    await expect(warning).toBeHidden()
  }

  await chooseVisit(page)
  await top.getByRole('button', { name: '去支付 ¥88.00' }).click()
  await top.getByRole('button', { name: /^确认支付 ¥/ }).click()
  await page.getByRole('button', { name: '关闭，不答复' }).click()
  await goElsewhere()
  const { appointmentDate, slotConfigId } = serviceOrdersOf(world)[0]
  bookedVisitCountsOf(world).set(`${appointmentDate} ${slotConfigId}`, 99)
  await chooseVisit(page)
  await expect(top.getByRole('button', { name: '去支付 ¥88.00' })).toBeEnabled()
})

test('a form that is begun anew chooses the coupon of the unpaid order again, as long as it would replace that order', async ({
  page, sandbox: { world },
}) => {
  rentBookingsOf(world).length = 0
  await signInAs(page, '13800000001')
  const top = topPage(page)
  const price = top.locator('.total-bar')
  const apply = top.getByRole('button', { name: '立即预约' }).last()
  const day = (inDays: number) => top.getByRole('radiogroup', { name: '日期' }).getByRole('radio').nth(inDays)
  async function leavePayment() {
    await top.getByRole('button', { name: /^确认支付 ¥/ }).click()
    await page.getByRole('button', { name: '取消付款' }).click()
    await page.goto('/#/pages/mime/mime')
    await expect(top).toHaveAttribute('data-page', 'pages/mime/mime')
  }

  const openHall = () => page.goto(`/#/pagesProperty/venueRent/activityVenue/activityVenueApply?venueId=3&date=${today(3)}`)
  await openHall()
  const fullPrice = await price.getByText(/¥[1-9]/).innerText()
  await top.getByText('请选择优惠券').click()
  await top.getByText('邻里空间立减券').click()
  await expect(price).not.toContainText(fullPrice)
  await apply.click()
  await leavePayment()
  await openHall()
  await expect(top.getByText('已选')).toBeVisible()
  await day(4).click()
  await expect(top.getByText('请选择优惠券')).toBeVisible()
  await day(3).click()
  await expect(price).not.toContainText(fullPrice)
  await top.getByText('已选').click()
  await top.getByText('按原价预约').click()
  await expect(price).toContainText(fullPrice)
  await openHall()
  await expect(price).not.toContainText(fullPrice)
  await page.route('**/communityNewVenueActivityReservation/add', route => route.fulfill({ json: { code: 500, msg: '手慢了' } }), { times: 1 })
  await apply.click()
  await expect(page.getByText('手慢了（之前未支付的订单已取消）')).toBeVisible()
  await day(4).click()
  await expect(apply).toBeEnabled()
  await expect(top.getByText('已选')).toBeVisible()
  await apply.click()
  await pay(page)
  await expect(top.getByRole('heading', { name: '预约待使用' })).toBeVisible()
  const [hall, abandonedHall] = venueReservationsOf(world)
  expect([hall.status, abandonedHall.status, hall.userCouponId]).toEqual(['2', '4', abandonedHall.userCouponId])

  // This coupon needs a higher price than that of one hour.
  async function chooseTwoHours() {
    await page.goto(`/#/pagesProperty/venueRent/venueRentApply?venueId=1&date=${today(3)}`)
    await top.getByText('时间选择').click()
    await top.getByRole('button', { name: '延长一小时' }).click()
    await top.getByRole('dialog').getByRole('button', { name: '立即预约' }).click()
  }
  await chooseTwoHours()
  await top.getByText('请选择优惠券').click()
  await top.getByText('球友九折券').click()
  await expect(price).toContainText('¥72.00')
  await apply.click()
  await leavePayment()
  await chooseTwoHours()
  await expect(price).toContainText('¥72.00')

  await chooseVisit(page)
  await top.getByText('不使用优惠券').click()
  await top.getByRole('radio', { name: '全场服务九折券' }).click()
  await top.getByRole('button', { name: '去支付 ¥79.20' }).click()
  await leavePayment()
  await page.goto('/#/pagesSub/service/service-list/detail?id=1001')
  await top.getByRole('radio', { name: '4小时' }).click()
  await top.getByRole('button', { name: '立即预约' }).click()
  await expect(top.getByText('-¥16.80')).toBeVisible()
  await page.goBack()
  await chooseVisit(page)
  await top.getByRole('button', { name: '去支付 ¥79.20' }).click()
  await pay(page)
  await expect(top.getByRole('heading', { name: '支付成功' })).toBeVisible()
  expect(serviceOrdersOf(world).slice(0, 2).map(({ appointmentStatus }) => appointmentStatus)).toEqual(['2', '0'])
})

test('a user who has paid for a hall and begins anew from the list pays only once, though their bookings load slowly', async ({
  page, sandbox: { world },
}) => {
  providerOf(world).reportDelay = 600_000
  await signInAs(page, '13800000001')
  const top = topPage(page)
  const apply = top.getByRole('button', { name: '立即预约' })
  const room = top.getByRole('button', { name: '小满厅' })
  async function chooseHall() {
    await page.goto('/#/pagesProperty/venueRent/activityVenue/activityVenueList?type=gathering')
    await top.getByRole('radio', { name: /^周/ }).nth(2).click()
    await top.getByRole('radio', { name: /邻里会客厅/ }).click()
    await apply.click()
    await expect(room).toBeVisible()
  }
  await chooseHall()
  await room.click()
  await apply.click()
  await pay(page)
  const [booking] = venueReservationsOf(world)
  Object.assign(booking, { startTime: '15:00', endTime: '16:00' })

  let delay = 0
  await page.route('**/getMyReservationQueryPageAllList*', async (route) => {
    const response = await route.fetch()
    const answer = await response.json()
    await wait(delay)
    // The list doesn't have to name the room.
    await route.fulfill({ json: { ...answer, rows: answer.rows.map(({ detailId: _, ...row }: object & { detailId?: string }) => row) } })
  })
  await chooseHall()
  await expect(room).toHaveAttribute('aria-pressed', 'true')
  await expect(top.getByText('15:00', { exact: true })).toBeVisible()
  delay = 3000
  await chooseHall()
  await apply.click()
  await expect(page.getByText(/^正在查询上一笔 .* 的支付结果，请稍候/).last()).toBeVisible()
  expect([...tradesOf(world).values()]).toHaveLength(1)
  await page.unrouteAll({ behavior: 'ignoreErrors' })
})
