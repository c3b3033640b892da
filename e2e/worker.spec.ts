/*
 * Follows one home visit on two phones: the resident books, pays and reviews, while the worker
 * accepts, clocks in and clocks out. The network is made to fail in three ways: no connection
 * during an upload, a lost answer to the clock-in, and slow uploads at the end. The test holds the
 * sandbox's order object, both to move the visit to today and to read the worker's records.
 */
import { setTimeout } from 'node:timers/promises'
import dayjs from 'dayjs'
import { serviceOrdersOf } from '../sandbox/features/serviceOrders/serviceOrders.ts'
import { expect, openOnOtherPhone, photo, topPage, signInAs, test } from './app.ts'

/**
 * This runs inside the page, so it can't use anything else from this file. It returns true if the
 * stored entry has at least one key; a missing entry counts as empty.
 */
const holdsPicture = () => new Promise<boolean>((resolve) => {
  const opening = indexedDB.open('keyval-store')
  opening.onsuccess = () => {
    const reading = opening.result.transaction('keyval').objectStore('keyval').get('waitingFiles')
    reading.onsuccess = () => {
      // The check is repeated until it succeeds, and a connection left open could block a later
      // upgrade or deletion of the database.
      opening.result.close()
      resolve(Object.keys(reading.result ?? {}).length > 0)
    }
  }
})

test('a visit is booked, accepted and reviewed; the worker clocks in and out on a bad network', async ({ page, browser, sandbox }) => {
  await signInAs(page, '13800000001')
  await page.goto('/#/pagesSub/service/service-list/detail?id=1006')
  const resident = topPage(page)
  await resident.getByRole('button', { name: '立即预约' }).click()
  await resident.getByText('请选择上门时间').click()
  await resident.getByRole('tab', { name: '后天' }).click()
  await resident.getByRole('button', { name: '13:00-14:00' }).click()
  await resident.getByRole('button', { name: '确定' }).click()
  await resident.getByRole('button', { name: /^去支付/ }).click()
  await resident.getByRole('button', { name: /^确认支付/ }).click()
  await page.getByRole('button', { name: '确认付款' }).click()
  await expect(resident.getByText('支付成功')).toBeVisible()
  const [order] = serviceOrdersOf(sandbox.world)

  const workersPhone = await openOnOtherPhone(browser, '13800000006')
  await workersPhone.goto('/#/pages/mime/mime')
  const worker = topPage(workersPhone)
  await worker.getByText('我的订单').click()
  // The same locator finds the visit's card in whichever tab is open, so it serves from accepting
  // to the review.
  const visit = worker.locator('article').filter({ hasText: '卫生间深度保洁' })
  await visit.getByRole('button', { name: '接单' }).click()
  await worker.getByRole('dialog').getByRole('button', { name: '接单' }).click()
  await expect(visit).toBeHidden()
  await expect(page.getByText('服务人员已接单')).toBeVisible()

  await worker.getByRole('tab', { name: '待服务' }).click()
  await visit.getByRole('button', { name: '立即签到' }).click()
  await expect(workersPhone.getByText('未到服务当天，不可签到')).toBeVisible()
  // The resident chose the day after tomorrow. With the whole of today as its time, the worker may
  // clock in whenever the test runs.
  order.appointmentTime = `${dayjs().format('YYYY-MM-DD')} 00:00-24:00`
  // Going to another tab and back brings the new time into the list. This has to happen before the
  // network is cut.
  await worker.getByRole('tab', { name: '服务中' }).click()
  await worker.getByRole('tab', { name: '待服务' }).click()
  await expect(visit).toContainText('今天 00:00–24:00')
  await workersPhone.context().setOffline(true)
  await visit.getByRole('button', { name: '立即签到' }).click()
  await expect(worker.getByText(/^距服务地址 \d+m/)).toBeVisible()

  const sheet = worker.getByRole('dialog')
  await sheet.locator('input[type=file]').setInputFiles(photo)
  await expect(sheet.getByText('上传失败')).toBeVisible()
  // The picture must be stored on the phone before the reload, or nothing would be left to upload
  // afterwards.
  await expect.poll(() => workersPhone.evaluate(holdsPicture)).toBe(true)
  await workersPhone.context().setOffline(false)
  await workersPhone.reload()
  await worker.getByRole('tab', { name: '待服务' }).click()
  await visit.getByRole('button', { name: '立即签到' }).click()
  await expect(sheet.getByText('上传凭证(1/3)')).toBeVisible()
  // The sandbox receives the clock-in, but the phone gets an error instead of the answer. This
  // happens only once, so later requests to this address get through.
  await workersPhone.route('**/serviceOrderCheckLog', async (route) => {
    await route.fetch()
    await route.abort()
  }, { times: 1 })
  await sheet.getByRole('button', { name: /^立即签到/ }).click()
  await expect(sheet.getByText('打卡成功')).toBeVisible()
  // The list must have exactly one record, so this also fails if the app clocks in twice after the
  // lost answer.
  expect(order.work!.checkLogs).toMatchObject([{ checkInStatus: '1', exceptionType: '0', urlImg: /.+/ }])
  await sheet.getByRole('button', { name: '完成' }).click()

  await worker.getByRole('tab', { name: '服务中' }).click()
  await visit.getByRole('button', { name: '完成签到' }).click()
  // The delay keeps the uploads unfinished when the button is pressed, so clocking out has to wait
  // for both pictures.
  await workersPhone.route('**/oss/upload', async (route) => {
    await setTimeout(1500)
    await route.continue()
  })
  await sheet.locator('input[type=file]').setInputFiles([photo, photo])
  await sheet.getByRole('button', { name: '完成签到' }).click()
  await expect(sheet.getByText('完成签到成功')).toBeVisible()
  // There must be text on both sides of a comma: "a,b" matches, but a single address or "a,"
  // doesn't.
  expect(order.work!.checkLogs![1].urlImg).toMatch(/.,./)

  await page.goto(`/#/pagesOrder/orderDetail?orderId=${order.id}`)
  await resident.getByRole('button', { name: '评价' }).click()
  await resident.getByRole('radio').nth(4).click()
  await resident.getByPlaceholder('请输入评价内容').fill('瓷砖缝都刷白了')
  await resident.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await expect(page.getByText('评论成功')).toBeVisible()

  // Without `exact`, the name would also match longer ones such as 完成签到.
  await sheet.getByRole('button', { name: '完成', exact: true }).click()
  await worker.getByRole('tab', { name: '已服务' }).click()
  await visit.click()
  await expect(worker.getByText('瓷砖缝都刷白了')).toBeVisible()
})
