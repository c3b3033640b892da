import { expect, signInAs, test, withoutReminder } from './app.ts'

const pages: [address: string, shows: string][] = [
  ['pagesneighborhood/usedMarket/list', '空气炸锅'],
  ['pagesneighborhood/usedMarket/detail?id=104&type=1', '商品详情'],
  ['pagesSub/pfp/index', '3幢1单元1202室'],
  ['pagesSixScenes/healthService/pages/aed/list', '物业服务中心'],
  ['pagesProperty/vacant-rooms/form', '委托出租'],
  ['pagesSub/address/address', '王建平'],
  ['pagesSub/house/detail?houseId=91', '李明'],
  ['pagesProperty/carmanage/carmanage', '浙A8K21M'],
  ['pagesSub/service/service-list/detail?id=1001', '服务选项'],
  ['pagesSub/healthdiet/healthdiet', '立冬进补'],
]

test('pages that were opened without a network load by themselves once it is back', async ({ page, context }) => {
  await signInAs(page, '13800000001')
  await withoutReminder(page, '1')
  await page.goto('/')
  const lastOpened = (address: string) => page.locator(`.page[data-page="${address.split('?')[0]}"]`).last()
  const openAll = async (check: (address: string, shows: string) => Promise<unknown>) => {
    for (const [address, shows] of pages) {
      await page.goto(`/#/${address}`)
      await expect(page.locator('.page.top')).toHaveAttribute('data-page', address.split('?')[0])
      await check(address, shows)
    }
  }

  // Two calls get errors, so that the app can't store their answers and show them offline.
  const storedCalls = /app-api.*(house_trusteeship_type|aedPoint)/
  await page.route(storedCalls, route => route.fulfill({ json: { code: 500, msg: '系统异常' } }))
  await openAll(() => page.waitForTimeout(500))

  await context.setOffline(true)
  await page.unroute(storedCalls)
  await openAll((address, shows) => expect(lastOpened(address)).not.toContainText(shows))
  await context.setOffline(false)
  for (const [address, shows] of pages) await expect(lastOpened(address)).toContainText(shows)
  await expect(page.locator('.page.top').getByText('网络异常')).toHaveCount(0)
})
