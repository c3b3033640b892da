/**
 * Simulates a resident who wants to pay for one thing once. They read the screen and use its buttons. They pay again only if the screen
 * says that they haven't paid, or looks as if they hadn't.
 */
import type { Locator, Page } from '@playwright/test'
import { setTimeout as sleep } from 'node:timers/promises'
import { endTrade, tradesOf } from '../../sandbox/ground/payments.ts'
import type { World } from '../../sandbox/world.ts'
import type { Plan } from './plan.ts'
import { randomOf } from '../../sandbox/random.ts'
import type { Scenario } from './scenarios.ts'
import { readScreen, type Screen } from './screen.ts'

const cashier = 'pagesSub/pay/paymentAllinpayCashier'
export const resultPage = 'pagesSub/pay/paymentResult'
const password = '135790'
/** Whether the resident has paid, but the provider hasn't reported it to the server yet. */
export const hasPendingPayment = (world: World) =>
  [...tradesOf(world).values()].some(({ status, isReported }) => status === 'paid' && !isReported)
/** A visible element must accept a tap within this time. It is long, since the machine may be busy. */
const quickly = { timeout: 3000 }

export function residentOf(page: Page, { seed, plan, scenario, world, start, tell, abandonOrder }: {
  seed: number
  plan: Plan
  scenario: Scenario
  world: World
  start: string
  tell: (line: string) => void
  abandonOrder: () => void
}) {
  const top = page.locator('.page.top')
  /** The back button of the cashier. The result page may open just before the tap, and its back button must not be tapped. */
  const leaveCashier = page.locator(`.page.top[data-page="${cashier}"] .van-nav-bar__left`)
  const random = randomOf(seed, 'hand')
  const tries = [...plan.app]
  const self = {
    /** The resident has confirmed a payment. */
    tried: false,
    /** The resident knows that the money was taken. */
    knowsPaid: false,
    /** How often the resident has paid again although the app had warned them. */
    repeatedPayments: 0,
    /** The time of the latest trouble, or of the latest change that the resident hasn't caused. */
    lastFault: Date.now(),
    says, openAgain,
    act: (screen: Screen, stood: number) => inTurn(() => act(screen, stood)),
  }
  /** The latest tap. The next one waits for its end, since a busy browser ignores taps that come at the same time. */
  let touch: Promise<unknown> = Promise.resolve()
  const inTurn = (use: () => Promise<unknown>) => (touch = touch.catch(() => {}).then(use))
  let taps = 0
  let lastTap = 0
  /** The trade that a payment app has shown last. Only an opened trade can be paid. */
  let shownTrade = ''
  page.on('request', request => (shownTrade = /\/allinpay\/order\?reqsn=(\w+)/.exec(request.url())?.[1] ?? shownTrade))

  /** The app has warned the resident that they may have paid already. */
  let isWarned = false
  function pays() {
    if (isWarned) self.repeatedPayments++
    isWarned = false
  }

  /** Opens an address like a link from outside: the app starts again. */
  async function goTo(address: string) {
    self.lastFault = Date.now()
    await page.evaluate(address => void (location.hash = address), address)
    await page.reload()
  }

  /** Taps the button to try again if the app couldn't start. */
  async function openAgain() {
    const retry = page.getByRole('link', { name: '打开失败，点此重试' }).or(page.locator('.start-screen').getByRole('button', { name: '重试' }))
    if (!await retry.isVisible()) return
    self.lastFault = Date.now()
    tell('opens the app again')
    await retry.tap(quickly)
  }

  const moveClock = (ms: number) => page.evaluate(`moveClock(${ms})`)

  /** After some taps, the plan closes, reloads or leaves the page. */
  function afterTap() {
    taps++
    lastTap = Date.now()
    const { reload, leave, closes } = plan
    if (closes?.after === taps) {
      plan.closes = undefined
      void sleep(closes.wait).then(() => {
        // If the resident knows that they have paid, they don't come back to the page.
        if (self.knowsPaid) return
        tell('fault: the phone closes the app, and she opens the page anew')
        return goTo(start)
      }).catch(() => {})
    }
    if (reload?.after === taps) {
      plan.reload = undefined
      void sleep(reload.wait).then(() => {
        tell('fault: the page is reloaded')
        self.lastFault = Date.now()
        return page.reload()
      }).catch(() => {})
    }
    if (leave?.after === taps) {
      plan.leave = undefined
      void sleep(leave.wait).then(() => inTurn(async () => {
        if ((await page.evaluate(readScreen)).path !== cashier) return
        tell('presses back')
        self.lastFault = Date.now()
        await leaveCashier.tap(quickly)
      })).catch(() => {})
    }
  }

  async function tap(target: Locator, name: string) {
    // An element at the edge of the screen may be covered, so we scroll to it.
    await target.first().evaluate(node => node.scrollIntoView({ block: 'center' }), undefined, quickly)
    const box = await target.first().boundingBox(quickly)
    if (!box) return
    tell(`taps ${name}`)
    const [x, y] = [box.x + box.width / 2, box.y + box.height / 2]
    await page.touchscreen.tap(x, y)
    afterTap()
    if (!plan.doubleTaps || !random.chance(0.6)) return
    await sleep(random.between(0, 160))
    // On a real phone the payment app is another app. So the second tap must not hit the simulated one.
    if (!await page.locator('.payment-app').count()) await page.touchscreen.tap(x, y)
  }
  const tapButton = (name: string | RegExp) => tap(top.getByRole('button', { name }), String(name))

  async function useApp() {
    const close = page.getByRole('button', { name: '关闭，不答复' })
    if (await page.locator('.payment-app').getByText('交易已关闭').count()) {
      tell('finds it closed in the payment app')
      return close.tap(quickly)
    }
    const choice = tries.shift() ?? 'pay'
    tell(`in the payment app: ${choice}${plan.stay && `, after ${Math.round(plan.stay / 60000)} minutes`}`)
    await moveClock(plan.stay)
    lastTap = self.lastFault = Date.now()
    if (choice === 'close') {
      abandonOrder()
      return close.tap(quickly)
    }
    if (choice === 'cancel') return page.getByRole('button', { name: '取消付款' }).tap(quickly)
    pays()
    if (choice === 'pay') return page.getByRole('button', { name: '确认付款' }).tap(quickly)
    // The phone closes our app while the payment app is open. The resident pays either before or after our app has started again.
    const pay = () => {
      const isPayable = tradesOf(world).get(shownTrade)?.status === 'open'
      tell(`pays outside${isPayable ? '' : ', but it is closed'}`)
      if (isPayable) endTrade(world, shownTrade, true)
    }
    self.lastFault += Math.abs(plan.outsideWait)
    if (plan.outsideWait < 0) {
      await page.goto('about:blank')
      pay()
      await page.goBack()
    } else {
      await page.reload()
      await sleep(plan.outsideWait)
      await page.evaluate('leaveApp(true)')
      pay()
      await sleep(300)
      await page.evaluate('leaveApp(false)')
    }
  }

  /** Pays on the provider's web page, which replaces its app. */
  async function usePaymentPage() {
    const choice = tries.shift() ?? 'pay'
    tell(`on the provider's page: ${choice}`)
    const site = top.frameLocator('iframe')
    if (choice === 'pay') pays()
    if (choice === 'pay') return site.getByRole('button', { name: '确认付款' }).tap(quickly)
    if (choice === 'cancel') return site.getByRole('button', { name: '取消付款' }).tap(quickly)
    return page.goBack()
  }

  async function enterPassword(isReady: boolean) {
    const key = (name: string) => top.locator('.number-keypad').getByRole('button', { name, exact: true }).tap(quickly)
    if (!isReady) {
      // The keypad is off. It may only be checking the password. Otherwise it shows an error, and the resident closes it.
      const error = await top.locator('.password-boxes .error').innerText(quickly)
      if (!error) return
      tell(`keypad off: ${error}`)
      return top.locator('.password-entry').getByRole('button', { name: /关闭|返回/ }).tap(quickly)
    }
    const label = await top.locator('.password-boxes .boxes').getAttribute('aria-label', quickly)
    for (let entered = Number(/已输入(\d)位/.exec(label ?? '')?.[1] ?? 0); entered; entered--) await key('删除')
    tell('enters the password')
    self.tried = true
    pays()
    for (const digit of password) await key(digit)
    afterTap()
  }

  const hasPaid = () => [...tradesOf(world).values()].some(({ status }) => status === 'paid')

  async function useCashier() {
    const method = top.getByRole('radio').filter({ hasText: plan.method })
    if (await method.getAttribute('aria-checked', quickly) !== 'true') await method.tap(quickly)
    if (plan.method !== '余额支付') self.tried = true
    await tapButton(/^确认支付/)
  }

  /** Reads from the screen if the payment is done: true, false, or undefined if it says nothing. */
  function says(screen: Screen, isNews: boolean) {
    const { path, notice, title, text } = screen
    if (notice) return notice.startsWith('支付成功') ? true : notice.startsWith('支付失败') ? false : undefined
    if (path === resultPage) return title === '支付成功' ? true : title === '支付失败' || text.includes('已取消支付') ? false : undefined
    return scenario.isPaid[path]?.(screen, self.tried && isNews)
  }

  /** Does the next thing that the screen offers. For `stood` ms the screen hasn't changed. */
  async function act(screen: Screen, stood: number): Promise<unknown> {
    const { path, app, modal, notice, keypad, keypadReady, busy, text, toast } = screen
    // The payment app has shown the resident whether they have paid.
    self.knowsPaid ||= !plan.trustsApp && hasPaid()
    if (app) return useApp()
    if (modal) {
      tell(`dialog: ${modal}`)
      // The resident has tapped the button to cancel the order by mistake, and declines.
      if (/(确定|确认|是否)要?取消/.test(modal)) return page.locator('.van-dialog__cancel').last().tap(quickly)
      const isWarning = modal.includes('再付一次可能重复扣款') || (modal.includes('已支付的请稍候') && hasPaid())
      if (isWarning && (self.knowsPaid || random.chance(0.5))) return page.getByRole('button', { name: '继续查询' }).tap(quickly)
      isWarned ||= isWarning
      return page.locator('.van-dialog__confirm').last().tap(quickly)
    }
    if (notice) return tap(top.getByRole('alertdialog').getByRole('button'), notice)
    if (keypad) return enterPassword(keypadReady)
    if (path.endsWith('makePricePay') && toast.includes('请重新选择')) return page.goBack()
    if (busy) {
      if (plan.doesOtherThings && stood > 2000 && !hasPendingPayment(world)) await moveClock(5000)
      if (path !== cashier || Math.min(stood, Date.now() - lastTap) < plan.patience) return
      tell('waits no longer and presses back')
      return leaveCashier.tap(quickly)
    }
    const again = /^重新(加载|查询)$/
    if (await top.getByRole('button', { name: again }).count()) return tapButton(again)
    const isDoubtful = text.includes('已支付的请稍候') && hasPaid()
    // The app asks the resident to wait for the result, and they do.
    if (isDoubtful && self.knowsPaid) return moveClock(1000)
    isWarned ||= isDoubtful
    if (path === 'pagesSub/pay/paymentWebview') return usePaymentPage()
    if (path === cashier) return text.includes('支付已超时') ? leaveCashier.tap(quickly) : useCashier()
    if (path === resultPage) return tapButton(await top.getByRole('button', { name: '重新支付' }).count() ? '重新支付' : '返回首页')
    const way = scenario.pay[path]
    if (way && scenario.orders && self.knowsPaid && `/${path}` !== scenario.orders.split('?')[0]) {
      tell('knows better and looks among the orders')
      return goTo(scenario.orders)
    }
    if (typeof way === 'function') return tap(await way(top, screen, plan.method), 'on in the form')
    if (way) return tapButton(way)
    tell(`somewhere else: ${path}`)
    return goTo(self.knowsPaid && scenario.orders || start)
  }
  return self
}
