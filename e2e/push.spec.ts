/*
 * Moves a service order forward in the sandbox while the resident's page is open, and expects the
 * page to react without a reload. The first nextStep raises the notification that the test taps;
 * the second must change the text on the opened order.
 */
import { nextStep, serviceOrdersOf } from '../sandbox/features/serviceOrders/serviceOrders.ts'
import { expect, topPage, signInAs, test } from './app.ts'

test('a worker accepts an order, the phone shows a notification, and a tap on it opens the order', async ({ page, sandbox }) => {
  await signInAs(page, '13800000001')
  await page.goto('/#/pages/mime/mime')
  await expect(topPage(page).getByText('王晓梅')).toBeVisible()
  const order = serviceOrdersOf(sandbox.world).find(({ userId, appointmentStatus }) => userId === '1' && appointmentStatus === '2')!
  nextStep(sandbox.world, order.id)
  await page.getByText('服务人员已接单').click()
  await expect(topPage(page).getByText(order.serviceName!)).toBeVisible()
  await expect(page).toHaveURL(new RegExp(`orderId=${order.id}`))
  nextStep(sandbox.world, order.id)
  await expect(topPage(page).getByText('服务人员已上门，正在为您服务')).toBeVisible()
})
