/**
 * Each run pays for one thing in the app while random troubles happen, and compares the screen with the server's records.
 * A run can find these faults:
 *   wrong   the screen showed a paid order as unpaid for seconds, or an unpaid order as paid; or the money, the orders and the coupons
 *           don't fit together after the resident has changed their mind; or the app made an order again that it could have found, or took
 *           the order of another thing; or the result page didn't lead to the paid order
 *   double  the resident paid twice, and the app hadn't warned them
 *   stuck   the payment had no result long after the troubles had ended
 */
import type { Browser } from '@playwright/test'
import type { AddressInfo } from 'node:net'
import { setTimeout as sleep } from 'node:timers/promises'
import { preview } from 'vite'
import { providerOf, tradesOf } from '../../sandbox/ground/payments.ts'
import { balanceRecordsOf } from '../../sandbox/features/payment/wallet.ts'
import { createSandbox, sandboxPlugin } from '../../sandbox/index.ts'
import { tokenOf, type World } from '../../sandbox/world.ts'
import { hasRepeatedOrder, openAccounts } from './accounts.ts'
import { changingScenarios } from './changedOrders.ts'
import { faultsOf } from './faults.ts'
import { allScenarios, planOf } from './plan.ts'
import { hasPendingPayment, reportPayments, residentOf, resultPage } from './resident.ts'
import { readScreen } from './screen.ts'

/** A run is stuck if the payment has no result this many ms after the latest trouble. */
const patience = 90000
/** A run is stuck only after the resident has looked at the screen this many times, because a busy machine is slow. */
const minLooks = 100
const maxDuration = 10 * 60000
/** Waits at most this many ms for the step, because a step never ends if the page hangs. */
const within = <Result>(ms: number, step: Promise<Result>) => Promise.race([step, sleep(ms)])

const countChanges = (world: World, type: 'pay' | 'refund') =>
  balanceRecordsOf(world, '1').filter(({ changeType }) => changeType === type).length
const timesTaken = (world: World) =>
  [...tradesOf(world).values()].filter(({ status }) => status === 'paid').length + countChanges(world, 'pay')

export function preparePage(token: string) {
  // A page without an address of its own, such as about:blank, has no storage.
  if (location.origin === 'null') return
  const ahead = () => Number(sessionStorage.ahead ?? 0)
  window.Date = new Proxy(Date, {
    construct: (RealDate, given: []) => given.length ? new RealDate(...given) : new RealDate(RealDate.now() + ahead()),
    get: (RealDate, name: 'now') => name === 'now' ? () => RealDate.now() + ahead() : RealDate[name],
  })
  const realTime = performance.now.bind(performance)
  performance.now = () => realTime() + ahead()
  localStorage['App-Token'] ??= JSON.stringify(token)
  // Hides the daily reminder to check in, because it would cover the home page.
  localStorage['user:1:signInDate'] = JSON.stringify(new Date().toLocaleDateString('sv', { timeZone: 'Asia/Shanghai' }))
  let isAway = false
  Object.defineProperty(document, 'visibilityState', { get: () => (isAway ? 'hidden' : 'visible') })
  Object.assign(window, {
    moveClock: (ms: number) => void (sessionStorage.ahead = ahead() + ms),
    leaveApp(away: boolean) {
      isAway = away
      document.dispatchEvent(new Event('visibilitychange'))
    },
  })
}

/** From the first payment on, the phone has no room for anything that the app wants to store. */
function fillStorage() {
  const { setItem } = Storage.prototype
  Storage.prototype.setItem = function (key, value) {
    if (this === localStorage && key === 'payments') sessionStorage.isFull = 'yes'
    if (this === localStorage && sessionStorage.isFull) throw new DOMException('full', 'QuotaExceededError')
    setItem.call(this, key, value)
  }
}

export { allScenarios as scenarios }

export async function payRoughly(browser: Browser, seed: number, only?: string) {
  const plan = planOf(seed, only)
  const scenario = allScenarios[plan.name]
  const began = Date.now()
  const story = [`seed ${seed}: ${plan.name}, ${plan.method}; no guarantees: ${[...plan.missingGuarantees].join(', ')}`]
  const tell = (line: string) => void story.push(`${((Date.now() - began) / 1000).toFixed(1).padStart(5)}s ${line}`)

  const sandbox = createSandbox({ seed, missingGuarantees: plan.missingGuarantees })
  const { world } = sandbox
  const server = await preview({ configFile: false, plugins: [sandboxPlugin(sandbox)], preview: { port: 0 }, logLevel: 'error' })
  const origin = `http://localhost:${(server.httpServer.address() as AddressInfo).port}`
  providerOf(world).reportDelay = plan.late
  const listMade = () => scenario.made?.(world) ?? []
  scenario.addEarlierOrders?.(world)
  const earlierOrders = new Map(listMade().map(({ number, state }) => [number, state]))
  const start = scenario.open(world)
  const before = { taken: timesTaken(world), paid: scenario.paid(world), refunded: countChanges(world, 'refund') }
  const accounts = plan.mind && openAccounts(world, changingScenarios[plan.name], {
    mind: plan.mind, hasFaults: Boolean(plan.calls || plan.listOutage),
  })
  // Without a reason for the refusal, the app can't know that the order is closed.
  const mayCloseOrder = plan.closesOrder && !plan.missingGuarantees.has('refusals')
  const ordersAtStart = listMade().map(({ number }) => number)
  let closedOrder: string | undefined
  providerOf(world).isClosed = (number) => {
    const isNew = !ordersAtStart.includes(number) && listMade().some(order => order.number === number && order.staysUnpaid)
    if (mayCloseOrder && isNew && !closedOrder) {
      closedOrder = number
      tell('fault: the server has closed the order')
    }
    return number === closedOrder
  }
  const timesPaid = () => Math.max(timesTaken(world) - before.taken, scenario.paid(world) - before.paid)

  const context = await browser.newContext({
    viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true, locale: 'zh-CN', timezoneId: 'Asia/Shanghai',
    permissions: ['geolocation'], geolocation: { longitude: 120.2058, latitude: 30.2108 },
  })
  await context.addInitScript(preparePage, tokenOf('13800000001'))
  if (plan.fullStorage) await context.addInitScript(fillStorage)
  const page = await context.newPage()
  let hasCrashed = false
  page.on('crash', () => (hasCrashed = true))
  page.on('pageerror', error => tell(`page error: ${error.message}`))
  const net = faultsOf(seed, plan, tell)
  function abandonOrder() {
    if (!plan.deletesUnpaidOrder || !scenario.isMadeByPaying) return
    for (const trade of tradesOf(world).values()) if (trade.status === 'open') trade.status = 'closed'
    net.deleteNextOrder()
  }
  const resident = residentOf(page, { seed, plan, scenario, world, start, tell, abandonOrder })
  const openApp = () => page.goto(`${origin}/#${start}`)
  await openApp()

  const wrong = new Set<string>()
  let stuck = false
  let hasTroubles = false
  let hasShownPaid = false
  let lastView = ''
  let toast = ''
  let shownSince = Date.now()
  /** 0 means that the screen agrees with the server's records. */
  let differsSince = 0
  let lookCount = 0
  function isLost() {
    if (hasPendingPayment(world)) resident.lastFault = Date.now()
    const quiet = Date.now() - Math.max(resident.lastFault, net.lastFaultTime(), began)
    if (quiet < 1000) lookCount = 0
    return (quiet > patience && lookCount > minLooks) || Date.now() - began > maxDuration
  }

  for (;; await sleep(150)) {
    if (hasCrashed || !browser.isConnected()) throw new Error(`the browser is gone\n${story.join('\n')}`)
    const screen = await within(10000, page.evaluate(readScreen)).catch(() => undefined)
    lookCount++
    if (isLost()) {
      stuck = true
      const place = await within(10000, page.evaluate(() => `${location.href} ${document.body.outerHTML.slice(0, 1500)}`)).catch(String)
      tell(`STUCK: ${screen?.text.slice(0, 400) || `no page at ${place}`}`)
      for (const [call, fields] of sandbox.omittedFields) tell(`${call} left out: ${[...fields].join(', ')}`)
      break
    }
    if (!screen?.path) {
      const hasLeft = page.url() === 'about:blank'
      if (hasLeft) tell('has gone back out of the app, and begins anew')
      if (hasLeft && plan.mind) plan.mind.beginsAnew = true
      await within<unknown>(10000, hasLeft ? openApp() : resident.openAgain()).catch(() => {})
      continue
    }
    const hasPaid = timesPaid() > 0
    const saysPaid = resident.says(screen, !hasShownPaid)
    const { path, notice, title, cards: [card = ''] } = screen
    const meaning = saysPaid === undefined ? '' : saysPaid ? ' = paid' : ' = not paid'
    const view = `${path.split('/').at(-1)} ${notice && `[${notice}] `}${title || card.slice(0, 40)}${meaning}`
    if (view !== lastView) {
      lastView = view
      shownSince = Date.now()
      tell(`sees ${view}${screen.toast && ` (${screen.toast})`}`)
    }
    const shownFor = Date.now() - shownSince
    if (hasPaid && screen.toast.includes('已取消支付') && !toast.includes('已取消支付')) {
      wrong.add('toast')
      tell('WRONG: a toast says 已取消支付, the server says paid')
    }
    toast = screen.toast

    // Until the provider reports the payment to the server, pages other than the result page may show the order as unpaid.
    const mayBeLate = hasPendingPayment(world) && !notice && path !== resultPage
    // A resident who has begun anew may have one paid and one unpaid booking.
    const mayBeOther = Boolean(plan.mind?.beginsAnew)
    const mayDiffer = screen.app || screen.modal !== '' || screen.keypad || (screen.busy && !notice) || mayBeLate || mayBeOther
    if (saysPaid !== undefined && !mayDiffer && saysPaid !== hasPaid) {
      differsSince ||= Date.now()
      if (Date.now() - Math.max(differsSince, shownSince, net.lastFaultTime()) < 9000 || !net.isOver()) continue
      if (!wrong.has(view)) tell(`WRONG: the server says ${hasPaid ? 'paid' : 'unpaid'}`)
      wrong.add(view)
    } else {
      differsSince = 0
    }
    if (saysPaid && hasPaid) resident.knowsPaid = hasShownPaid = true
    const isEnd = saysPaid && !notice && !screen.app && !screen.modal
    if (isEnd && shownFor > 500) break
    if (!hasTroubles) {
      hasTroubles = true
      await page.route(/\/assets\/[^/]+\.js$/, net.loadFile)
      const meetsTrouble = ({ pathname }: URL) => scenario.calls.test(pathname) || /user\/balance\//.test(pathname)
      await page.route(url => url.pathname.startsWith('/app-api/') && meetsTrouble(url), net.disturb)
    }
    if (isEnd || shownFor <= 250) continue
    await within(60000, resident.act(screen, shownFor)).catch(error => tell(`(${error.message.split('\n')[0]})`))
  }
  await net.waitForLateCalls()
  reportPayments(world)
  /** If the provider reports a payment in the moment in which the app cancels the booking, the money is paid back. */
  const timesRefunded = () => plan.mind ? countChanges(world, 'refund') - before.refunded : 0
  const compareAccounts = () => accounts?.({
    taken: timesTaken(world) - before.taken, refunded: timesRefunded(), repeated: resident.repeatedPayments,
    extraOrders: resident.extraOrders,
  })
  for (let looks = 0; compareAccounts()?.difference && looks < 20; looks++) await sleep(500)
  const { summary, difference, otherThings = 0 } = compareAccounts() ?? {}
  if (summary) tell(summary)
  if (resident.wasMisled) {
    wrong.add('question')
    tell('WRONG: the app has called an order unpaid for which the resident has paid')
  }
  if (difference) {
    wrong.add('accounts')
    tell(`WRONG: ${difference}`)
  }
  // If the server's list leaves out fields, the app can't tell whether an order is the same.
  const canFindOrders = !net.hidesOrders() && !plan.missingGuarantees.has('fields')
  const findable = listMade().filter(({ number }) => number !== closedOrder && !earlierOrders.has(number))
  if (canFindOrders && !resident.extraOrders && hasRepeatedOrder(findable)) {
    wrong.add('orders')
    tell('WRONG: the app has made the same order again')
  }
  if (scenario.addEarlierOrders && listMade().some(({ number, state }) => state !== (earlierOrders.get(number) ?? state))) {
    wrong.add('other order')
    tell('WRONG: the resident has paid for another thing')
  }
  const double = timesPaid() - timesRefunded() > 1 + resident.repeatedPayments + otherThings
  if (double) tell('DOUBLE')
  // Without promptness, an order's page may still show the order as unpaid.
  if (!stuck && !plan.missingGuarantees.has('promptness') && !await resident.findsPaidOrder()) {
    wrong.add('result page')
    tell(`WRONG: the result page leads to a page that doesn't show the order as paid: ${page.url()}`)
  }
  await context.close().catch(() => {})
  await server.close()
  return { wrong: wrong.size > 0, double, stuck, story: story.join('\n') }
}
