/** 1.6 Mbit/s, in bytes per second. */
const speed = 1.6e6 / 8
const slowNetwork = { offline: false, latency: 150, downloadThroughput: speed, uploadThroughput: speed }

export async function slowDown(page) {
  const phone = await page.context().newCDPSession(page)
  await phone.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  await phone.send('Network.enable')
  await phone.send('Network.emulateNetworkConditions', slowNetwork)
}

function noteArrivals() {
  const arrivals = globalThis.arrivals = []
  const note = node => arrivals.push({ node, time: performance.now() })
  const noteChange = ({ type, target, addedNodes }) => (type === 'childList' ? addedNodes : [target]).forEach(note)
  new MutationObserver(changes => changes.forEach(noteChange)).observe(document, { childList: true, characterData: true, subtree: true })
  document.addEventListener('load', ({ target }) => note(target), true)
  document.addEventListener('transitionend', ({ target, propertyName }) => propertyName === 'opacity' && note(target), true)
}

function completeAt() {
  function isInView(part) {
    const range = document.createRange()
    range.selectNode(part)
    const { x, y, width, height } = range.getBoundingClientRect()
    return document.elementsFromPoint(x + width / 2, y + height / 2).includes(part.nodeType === Node.TEXT_NODE ? part.parentElement : part)
  }
  function showsInView(node) {
    const parts = document.createTreeWalker(node, NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT)
    for (let part = node; part; part = parts.nextNode()) {
      if ((part.nodeType === Node.TEXT_NODE || part.nodeName === 'IMG') && isInView(part)) return true
    }
  }
  return globalThis.arrivals.findLast(({ node }) => node.isConnected && showsInView(node)).time
}

async function signIn(origin, openPage) {
  const page = await openPage({})
  await page.goto(`${origin}/#/pagesSub/login/login`)
  const top = page.locator('.page.top')
  await top.getByPlaceholder('请输入手机号').fill('13800000001')
  await top.locator('.van-checkbox__icon').click()
  await top.getByRole('button', { name: '发送验证码' }).click()
  await top.getByLabel('验证码').fill('1234')
  await top.getByText('签到提醒').waitFor() // this reminder shows once a day
  const storage = await page.context().storageState()
  await page.context().close()
  return storage
}

async function start(origin, page, isSlow = true) {
  await page.addInitScript(noteArrivals)
  if (isSlow) await slowDown(page)
  const requests = []
  // Requests of type "other" are for the icon of the browser's tab.
  page.on('request', request => request.url().startsWith('http') && request.resourceType() !== 'other' && requests.push(request))
  await page.goto(origin)
  await page.locator('.page.top').waitFor()
  await page.waitForLoadState('networkidle')
  const time = await page.evaluate(completeAt)
  const end = await page.evaluate(() => performance.timeOrigin) + time
  const asked = requests.map(request => `${request.method()} ${request.url().slice(origin.length)}`)
  const before = requests.filter(request => request.timing().startTime < end).length
  return { time, before, after: requests.length - before, twice: asked.filter((address, index) => asked.indexOf(address) < index) }
}

async function median(times, run) {
  const starts = []
  while (starts.length < times) starts.push(await run())
  return starts.toSorted((a, b) => a.time - b.time)[times >> 1]
}

export async function slowStart(origin, openPage, times = 5) {
  const visit = await openPage({ storageState: await signIn(origin, openPage) })
  const phone = visit.context()
  await start(origin, visit, false)
  await visit.close()
  const storage = await phone.storageState()

  async function startWith(storageState) {
    const page = await openPage({ storageState })
    const measured = await start(origin, page)
    await page.context().close()
    return measured
  }
  async function startAgain() {
    const page = await phone.newPage()
    const measured = await start(origin, page)
    await page.close()
    return measured
  }
  return {
    again: await median(times, startAgain),
    resident: await median(times, () => startWith(storage)),
    newcomer: await median(times, () => startWith()),
  }
}
