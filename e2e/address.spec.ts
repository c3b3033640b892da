/*
 * Drives the two ways to fill in an address: picking a point on the map, and typing it by hand
 * when the map can't load. The first test adds an address on the address page and removes it from
 * its row again, so it ends with an empty list. The second opens the form from a conversation with
 * the assistant and checks that the result returns there. In both, `signInAs` comes before the
 * first `goto`, because it registers a script for later page loads.
 */
import { expect, topPage, signInAs, test } from './app.ts'

test('a user drags the map to choose a new address, and deletes the address after a swipe', async ({ page }) => {
  await signInAs(page, '13800000003')
  await page.goto('/#/pagesSub/address/address')
  const top = topPage(page)
  await top.getByRole('button', { name: '新增地址' }).click()
  await top.getByPlaceholder('请输入收货人姓名').fill('林小雨')
  await top.getByPlaceholder('请输入收货人手机号').fill('13912345678')
  await top.getByPlaceholder(/请输入楼栋/).fill('2幢1单元602室')

  await top.getByRole('button', { name: '在地图上选择' }).click()
  const map = page.getByRole('dialog', { name: '选择位置' })
  const pinned = map.locator('li').first()
  // Read once, before the loop, so a place that changes late, after an earlier try has timed out,
  // still counts as moved.
  const before = await pinned.innerText()
  await expect(map.locator('.leaflet-tile-loaded').first()).toBeVisible()
  // The map can't be dragged while it slides in, so the test tries again.
  await expect(async () => {
    // Each try drags 140 px to the left and 80 px up, in 8 steps.
    await page.mouse.move(200, 200)
    await page.mouse.down()
    await page.mouse.move(60, 120, { steps: 8 })
    await page.mouse.up()
    await expect(pinned).not.toHaveText(before, { useInnerText: true, timeout: 3000 })
  }).toPass()
  // The first line of the chosen place identifies its row in the address list below.
  const [street] = (await pinned.innerText()).split('\n')
  await map.getByRole('button', { name: '确定' }).click()
  await top.getByRole('button', { name: '确定' }).click()

  const row = top.locator('.van-swipe-cell').filter({ hasText: street })
  await expect(row).toContainText('2幢1单元602室')
  await row.evaluate((element) => {
    const { y } = element.getBoundingClientRect()
    const touch = (type: string, x: number) => element.dispatchEvent(new TouchEvent(type, {
      bubbles: true, cancelable: true,
      touches: type === 'touchend' ? [] : [new Touch({ identifier: 1, target: element, clientX: x, clientY: y })],
    }))
    // The finger goes 150 px to the left, which uncovers the button for deletion. No touches are
    // left at `touchend`.
    touch('touchstart', 300)
    touch('touchmove', 250)
    touch('touchmove', 150)
    touch('touchend', 150)
  })
  await row.getByRole('button', { name: '删除' }).click()
  await page.getByRole('button', { name: '确定' }).last().click()
  await expect(top.getByText('暂无收货地址')).toBeVisible()
})

test('the assistant gets the address that it has asked for, even after a reload and without a map', async ({ page }) => {
  await signInAs(page, '13800000001')
  await page.goto('/#/pagesSub/aiCorvi/aiCorvi')
  const top = topPage(page)
  await top.getByRole('button', { name: '优享服务' }).click()
  await top.getByPlaceholder('试试告诉我您想要的内容吧').fill('我想约个保洁')
  await top.getByPlaceholder('试试告诉我您想要的内容吧').press('Enter')
  await top.getByRole('button', { name: /^日常保洁/ }).click()
  await top.getByRole('button', { name: '立即预约' }).click()
  await top.getByRole('button', { name: /^3小时/ }).click()
  await top.getByRole('button', { name: '确认选择' }).click()
  await top.getByRole('button', { name: '使用地图选择地址' }).click()
  await expect(top).toHaveAttribute('data-page', 'pagesSub/aiCorvi/ai-address-add')
  // The reload drops what the app held in memory, yet the form must still know which conversation
  // is waiting for the address.
  await page.reload()

  // Registered after the reload, so that the form itself loads normally, and before the tap that
  // asks for the map.
  await page.route('**/assets/screens*', route => route.abort())
  await top.getByPlaceholder('请输入收货人姓名').fill('李想')
  await top.getByPlaceholder('请输入收货人手机号').fill('13912345678')
  await top.getByPlaceholder(/请输入楼栋/).fill('8幢201室')
  await top.getByPlaceholder('请选择收货地址').click()
  await expect(page.getByText('无法打开地图，请手动输入地址')).toBeVisible()
  await top.getByPlaceholder(/请输入或点击右侧地图/).fill('滨江区江晖路8号')
  await top.getByRole('button', { name: '确定' }).click()
  await expect(top.getByText('请选择上门服务时段')).toBeVisible()
  await expect(top.getByText('我想约个保洁')).toBeVisible()
})
