/*
 * The test turns on the mode for elders and walks from the home page into a booking on a very
 * narrow screen. At several stops it runs findFaults, which looks for text that is too small or
 * reaches beyond the screen's edge.
 */
import { expect, topPage, signInAs, test, withoutReminder } from './app.ts'

test.use({ viewport: { width: 320, height: 640 } })

test('elders can turn on their mode, call for help from the home page, and read every text of a booking', async ({ page }) => {
  await signInAs(page, '13800000001')
  await withoutReminder(page, '1')
  await page.goto('/')
  const top = topPage(page)
  // The function runs inside the browser and returns the start of each faulty element's HTML, so a
  // failed comparison with [] shows which elements are to blame.
  const findFaults = () => top.evaluate((screen) => {
    // An element counts only if it is visible and directly holds text that isn't blank, so plain
    // wrappers aren't measured.
    const texts = [...screen.querySelectorAll<HTMLElement>('button, a, p, span, b, h1, h2, h3, li, label, time, data')]
      .filter(part => part.checkVisibility() && [...part.childNodes].some(node => node instanceof Text && node.data.trim()))
    // Parts inside these containers may reach over the edge, but their font size is still checked.
    const mayCrossEdge = (part: Element) => part.closest('.pages, .van-swipe, .me-tabs, .van-badge__wrapper')
    return texts.filter((part) => {
      const { left, right } = part.getBoundingClientRect()
      // The extra pixel allows for rounding: on this screen of 320, a right edge of 321 passes and
      // 321.5 doesn't.
      return parseFloat(getComputedStyle(part).fontSize) < 16 || (!mayCrossEdge(part) && (left < 0 || right > innerWidth + 1))
    }).map(part => part.outerHTML.slice(0, 200))
  })

  await top.locator('.tab-bar').getByText('我的').click()
  await top.getByRole('button', { name: '长者模式' }).click()
  expect(await findFaults()).toEqual([])
  await top.locator('.tab-bar').getByText('首页').click()
  // A ratio of 1 demands that the whole button is in view, with no scrolling needed.
  await expect(top.getByRole('button', { name: '一键呼叫' })).toBeInViewport({ ratio: 1 })
  expect(await findFaults()).toEqual([])
  await top.getByRole('button', { name: '一键呼叫' }).click()
  const call = page.getByRole('dialog', { name: '057186660110' })
  await call.getByRole('button', { name: '取消' }).click()

  await top.getByText('家政保洁').first().click()
  await top.getByRole('dialog').getByText('日常保洁').click()
  await top.getByRole('heading', { name: '日常保洁', level: 3 }).click()
  await top.getByRole('button', { name: '立即预约' }).click()
  // The page and the dialog both have a button 立即预约, so the later steps search inside the dialog.
  const options = top.getByRole('dialog', { name: '服务选项' })
  await expect(options.getByRole('radio', { name: '2小时' })).toBeChecked()
  await options.getByRole('radio', { name: '3小时' }).click()
  expect(await findFaults()).toEqual([])
  await options.getByRole('button', { name: '立即预约' }).click()
  await expect(top.getByText('请选择上门时间')).toBeVisible()
  expect(await findFaults()).toEqual([])
})
