import { expect, topPage, signInAs, test } from './app.ts'

test('in the catalogue a tab scrolls to its section, scrolling changes the tab, and a touch stops the scrolling', async ({ page }) => {
  await signInAs(page, '13800000001')
  await page.goto('/#/pages/home/service?menuType=2')
  const top = topPage(page)
  const list = top.locator('.service-catalogue .list')
  const tab = (name: string) => top.getByRole('tab', { name })
  const expectAtTop = (name: string) => expect.poll(async () => {
    const [section, frame] = await Promise.all([list.getByRole('heading', { name }).boundingBox(), list.boundingBox()])
    return Math.abs(section!.y - frame!.y) < 40
  }).toBe(true)

  await expect(tab('家电维修')).toHaveAttribute('aria-selected', 'true')
  await expectAtTop('家电维修')

  const highlightedTabs = await top.getByRole('tablist').evaluateHandle((tabs) => {
    const names: string[] = []
    new MutationObserver(() => names.push(tabs.querySelector('[aria-selected=true]')!.textContent!.trim()))
      .observe(tabs, { attributes: true, subtree: true, attributeFilter: ['aria-selected'] })
    return names
  })
  await tab('生活便民').click()
  await expectAtTop('生活便民')
  expect(await highlightedTabs.jsonValue()).toEqual(['生活便民']) // no other tab was highlighted in between

  await list.evaluate(element => element.scrollTo(0, 0))
  await expect(tab('家政保洁')).toHaveAttribute('aria-selected', 'true')

  // One script does both, because the test would be too slow between the tap and the touch.
  await tab('生活便民').evaluate((button: HTMLElement) => {
    button.click()
    button.closest('.service-catalogue')!.querySelector('.list')!.dispatchEvent(new PointerEvent('pointerdown'))
  })
  await page.waitForTimeout(600)
  await expect(tab('生活便民')).toHaveAttribute('aria-selected', 'false')
})

test('a video in the list of services stops when the user scrolls away from it', async ({ page }) => {
  await page.goto('/#/pagesSub/service/service-list/detail?id=1010')
  const top = topPage(page)
  const clip = top.locator('.service-waterfall video').first()
  const isPaused = () => clip.evaluate((video: HTMLVideoElement) => video.paused)
  await expect(async () => {
    await top.locator('.service-waterfall .end').scrollIntoViewIfNeeded()
    await expect(clip).toBeAttached({ timeout: 500 })
  }).toPass()

  await clip.click()
  await expect.poll(isPaused).toBe(false)
  await top.locator('.carousel').scrollIntoViewIfNeeded()
  await expect.poll(isPaused).toBe(true)
})

test('a video in full screen keeps playing, though the carousel would otherwise show its next picture', async ({ page }) => {
  await page.clock.install()
  await page.goto('/#/pagesSub/service/service-list/detail?id=1001')
  const carousel = topPage(page).locator('.carousel')
  const clip = carousel.locator('video')
  const isPlaying = () => clip.evaluate((video: HTMLVideoElement) => !video.paused)
  await clip.click()
  await expect.poll(() => clip.evaluate(video => document.fullscreenElement === video)).toBe(true)
  await page.clock.runFor(8000)
  expect(await isPlaying()).toBe(true)

  await page.evaluate(() => document.exitFullscreen())
  await expect(clip).not.toHaveAttribute('controls')
  await page.clock.runFor(8000)
  await expect.poll(isPlaying).toBe(false)
})
