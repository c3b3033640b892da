import { expect, shown, signInAs, test } from './app.ts'

test('an address is placed by dragging the map, and swiped away again', async ({ page }) => {
  await signInAs(page, '13800000003')
  await page.goto('/#/pagesSub/address/address')
  const top = shown(page)
  await top.getByRole('button', { name: '新增地址' }).click()
  await top.getByPlaceholder('请输入收货人姓名').fill('林小雨')
  await top.getByPlaceholder('请输入收货人手机号').fill('13912345678')
  await top.getByPlaceholder(/请输入楼栋/).fill('2幢1单元602室')

  await top.getByRole('button', { name: '在地图上选择' }).click()
  const map = page.getByRole('dialog', { name: '选择位置' })
  const pinned = map.getByRole('listitem').first()
  const before = await pinned.innerText()
  await expect(map.locator('.leaflet-tile-loaded').first()).toBeVisible()
  await page.mouse.move(200, 200)
  await page.mouse.down()
  await page.mouse.move(60, 120, { steps: 8 })
  await page.mouse.up()
  await expect(pinned).not.toHaveText(before)
  const [street] = (await pinned.innerText()).split('\n')
  await map.getByRole('button', { name: '确定' }).click()
  await top.getByRole('button', { name: '确定' }).click()

  const row = top.locator('.van-swipe-cell').filter({ hasText: street })
  await expect(row).toContainText('2幢1单元602室')
  await row.evaluate((element) => {
    const { y } = element.getBoundingClientRect()
    const touch = (type: string, x: number) => element.dispatchEvent(new TouchEvent(type, {
      bubbles: true, cancelable: true, touches: type === 'touchend' ? [] : [new Touch({ identifier: 1, target: element, clientX: x, clientY: y })],
    }))
    touch('touchstart', 300)
    touch('touchmove', 250)
    touch('touchmove', 150)
    touch('touchend', 150)
  })
  await row.getByRole('button', { name: '删除' }).click()
  await page.getByRole('button', { name: '确定' }).last().click()
  await expect(top.getByText('暂无收货地址')).toBeVisible()
})
