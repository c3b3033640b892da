import { slowDown } from './slowStart.mjs'

const pages = {
  points: 'pagesneighborhood/points/index',
  'service point': 'pagesCharge/servicePoint/pay',
  borrowing: 'pagespropertyServices/RentalBorrow/rentalList',
  venues: 'pagesProperty/venueRent/activityVenue/activityVenueList',
  'service orders': 'pagesOrder/card/index',
  settings: 'pagesSub/mime/setting',
  repairs: 'pagespropertyServices/repairRequest/repairRequest',
  market: 'pagesneighborhood/usedMarket/list',
}

/** The page opens `delay` ms after the home page. */
async function open(origin, openPage, path, delay) {
  const page = await openPage()
  await slowDown(page)
  await page.goto(origin)
  await page.locator('.page.top').getByText('扫一扫').first().waitFor()
  await page.waitForTimeout(delay)
  let files = 0
  page.on('request', request => void (/\.(js|css)$/.test(request.url()) && files++))
  const time = await page.evaluate(path => new Promise((resolve) => {
    const start = performance.now()
    const check = () => document.querySelector(`.page.top[data-page="${path}"] .tavo-page`)
      ? requestAnimationFrame(() => resolve(performance.now() - start)) : requestAnimationFrame(check)
    location.hash = `/${path}`
    check()
  }), path)
  await page.waitForLoadState('networkidle')
  await page.context().close()
  return { files, time }
}

export async function firstOpenings(origin, openPage) {
  const opened = {}
  for (const [name, path] of Object.entries(pages)) {
    opened[name] = { soon: await open(origin, openPage, path, 0), later: await open(origin, openPage, path, 3000) }
  }
  return opened
}
