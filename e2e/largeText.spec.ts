/*
 * Enlarges the text by half and measures whether buttons and prices still hold their content. One
 * function inspects the open page and returns a list of faults, so an empty list means success.
 * The test first visits pages with prices and then walks to the choice of a time for a service.
 */
import { expect, topPage, signInAs, test, withoutReminder } from './app.ts'

test('with large text, which phones enlarge without the boxes around it, every button and price still holds its text and stays on the screen', async ({
  page,
}) => {
  await signInAs(page, '13800000001')
  await withoutReminder(page, '1')
  // The script runs before the document has a head, so the style has to wait until the page is
  // parsed.
  await page.addInitScript(() => addEventListener('DOMContentLoaded', () => document.head.append(Object.assign(document.createElement('style'), {
    textContent: 'body { text-size-adjust: 150% !important }',
  }))))
  const top = topPage(page)
  const findFaults = () => top.evaluate((screen) => {
    // A range measures the content itself. The element's own box wouldn't show that text spills
    // over its edge.
    const boxOfContent = (part: Element) => {
      const range = document.createRange()
      range.selectNodeContents(part)
      return range.getBoundingClientRect()
    }
    const [title, right] = ['title', 'right'].map(name => screen.querySelector(`.van-nav-bar__${name}`)?.getBoundingClientRect())
    const boxes = [...screen.querySelectorAll('button, .bar > *')].filter(box => box.checkVisibility() && !box.closest('.days[role=tablist]'))
    return [
      ...title && right && title.right > right.left ? ['The title covers the button beside it.'] : [],
      ...boxes.filter((element) => {
        const [box, content] = [element.getBoundingClientRect(), boxOfContent(element)]
        // One pixel of tolerance allows for rounding: on a screen 390 wide, an edge at 390.6
        // passes and one at 392 doesn't.
        return box.right > innerWidth + 1 || content.right > box.right + 1 || content.bottom > box.bottom + 1
      }).map(element => element.outerHTML.slice(0, 200)),
    ]
  })

  for (const [path, text] of [
    ['pagesProperty/venueRent/venueRent?type=court', '羽毛球馆 1号场'],
    ['pagesProperty/venueRent/fitnessVenue/fitnessVenueApply?venueId=2', '月卡'],
    ['pagesSub/mime/wallet/recharge', '送420元'],
  ]) {
    await page.goto(`/#/${path}`)
    await top.getByText(text).click()
    // A soft check lets the remaining pages run after a failure, and the path tells which page it
    // was.
    expect.soft(await findFaults(), path).toEqual([])
  }

  await page.goto('/#/pagesSub/service/service-list/detail?id=1001&menuId=101')
  await top.getByRole('radio', { name: '3小时' }).click()
  await top.getByRole('button', { name: '立即预约' }).click()
  await top.getByText('请选择上门时间').click()
  await top.getByRole('tab', { name: '明天' }).click()
  // `findFaults` looks only once, so the times must already be there. They belong to tomorrow
  // because 09:00 today may have passed.
  await expect(top.getByRole('button', { name: '09:00-10:00' })).toBeVisible()
  expect(await findFaults()).toEqual([])
})
