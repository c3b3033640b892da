import type { Locator, Page } from '@playwright/test'
import dayjs from 'dayjs'
import { setTimeout as sleep } from 'node:timers/promises'
import { endTrade, tradesOf } from '../../sandbox/ground/payments.ts'
import type { World } from '../../sandbox/world.ts'
import type { ChangingScenario } from './changedOrders.ts'
import { changeOfMind } from './changeOfMind.ts'
import type { Plan } from './plan.ts'
import { randomOf } from '../../sandbox/random.ts'
import type { Scenario } from './scenarios.ts'
import { readScreen, type Screen } from './screen.ts'

const cashier = 'pagesSub/pay/paymentAllinpayCashier'
export const resultPage = 'pagesSub/pay/paymentResult'
const password = '135790'
export const hasPendingPayment = (world: World) =>
  [...tradesOf(world).values()].some(({ status, isReported }) => status === 'paid' && !isReported)

/** The provider reports all payments to the server now. */
export function reportPayments(world: World) {
  for (const trade of tradesOf(world).values()) {
    if (trade.status !== 'paid' || trade.isReported) continue
    trade.isReported = true
    trade.payable.onPaid({ payChannel: '1', channelCode: trade.channelCode, payTime: dayjs().format('YYYY-MM-DD HH:mm:ss') })
  }
}

const timeLimit = { timeout: 3000 }

export function residentOf(page: Page, { seed, plan, scenario, world, start, tell, abandonOrder }: {
  seed: number
  plan: Plan
  scenario: Scenario
  world: World
  start: string
  tell: (line: string) => void
  /** Lets weeks pass without a payment, after which nobody can pay the order any more. */
  abandonOrder: () => void
}) {
  const top = page.locator('.page.top')
  /** Finds only the back button of the cashier page, because the result page may open just before the tap. */
  const cashierBackButton = page.locator(`.page.top[data-page="${cashier}"] .van-nav-bar__left`)
  const random = randomOf(seed, 'hand')
  const choices = [...plan.paymentAppChoices]
  const isPaying = (path: string) => [cashier, resultPage, 'pagesSub/pay/paymentWebview'].includes(path)
  const mind = plan.mind && changeOfMind(page, plan.mind, { start, scenario: scenario as ChangingScenario, isPaying, tell })
  const self = {
    hasTried: false,
    knowsPaid: false,
    /** How often the resident has paid again although the app had warned them. */
    repeatedPayments: 0,
    /** How often the resident wanted another order though they knew of an unpaid one. */
    extraOrders: 0,
    /** The app has called an order unpaid for which the resident has paid. */
    wasMisled: false,
    lastFault: Date.now(),
    says, openAgain, findsPaidOrder,
    act: (screen: Screen, unchangedFor: number) => inTurn(() => act(screen, unchangedFor)),
  }
  /** How often the resident has paid, cancelled the payment, or closed the payment app. */
  let tries = 0
  /**
   * Each action waits until the previous action has ended, because a busy browser ignores taps that come together. An action may never end
   * if the page reloads meanwhile.
   */
  let latestAction: Promise<unknown> = Promise.resolve()
  const inTurn = (action: () => Promise<unknown>) =>
    (latestAction = Promise.race([latestAction.catch(() => {}), sleep(60000, undefined, { ref: false })]).then(action))
  let taps = 0
  let lastTap = 0
  let shownTrade = ''
  /** The resident pays in the payment app, and then taps the next button in our app at once. */
  let paysBeforeTap = false
  page.on('request', request => (shownTrade = /\/allinpay\/order\?reqsn=(\w+)/.exec(request.url())?.[1] ?? shownTrade))

  /** The cashier has said that nobody can pay this order any more. */
  let mustOrderAgain = false
  let isWarned = false
  function notePayment() {
    if (isWarned) self.repeatedPayments++
    isWarned = false
    mind?.notePayment()
  }

  async function goTo(address: string) {
    self.lastFault = Date.now()
    await page.evaluate(address => void (location.hash = address), address)
    await page.reload()
  }

  async function openAgain() {
    const retry = page.getByRole('link', { name: '打开失败，点此重试' }).or(page.locator('.start-screen').getByRole('button', { name: '重试' }))
    if (!await retry.isVisible()) return
    self.lastFault = Date.now()
    tell('opens the app again')
    await retry.tap(timeLimit)
  }

  const moveClock = (ms: number) => page.evaluate(`moveClock(${ms})`)

  function afterTap() {
    taps++
    lastTap = Date.now()
    const { reload, leave, closes } = plan
    if (closes?.after === taps) {
      plan.closes = undefined
      void sleep(closes.wait).then(async () => {
        // The success may have shown since the resident's last look at the screen.
        if (self.knowsPaid || says(await page.evaluate(readScreen), true)) return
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
        await cashierBackButton.tap(timeLimit)
      })).catch(() => {})
    }
  }

  async function tap(target: Locator, name: string) {
    // An element at the edge of the screen may be covered, so it is first scrolled to the middle.
    await target.first().evaluate(node => node.scrollIntoView({ block: 'center' }), undefined, timeLimit)
    const box = await target.first().boundingBox(timeLimit)
    if (!box) return
    tell(`taps ${name}`)
    const [x, y] = [box.x + box.width / 2, box.y + box.height / 2]
    await page.touchscreen.tap(x, y)
    afterTap()
    if (!plan.doubleTaps || !random.chance(0.6)) return
    await sleep(random.between(0, 160))
    // On a real phone, a double tap in our app can't hit the payment app, so the second tap is left out.
    if (!await page.locator('.payment-app').count()) await page.touchscreen.tap(x, y)
  }
  const tapButton = (name: string | RegExp) => tap(top.getByRole('button', { name }), String(name))

  /** The payment app ignores taps while it opens. The resident then makes the same choice again. */
  async function leavePaymentApp(choice: 'close' | 'cancel', button: Locator) {
    await button.tap(timeLimit)
    await page.locator('.payment-app').waitFor({ state: 'hidden', timeout: 1000 }).catch(() => choices.unshift(choice))
  }

  function payOutside() {
    const isPayable = tradesOf(world).get(shownTrade)?.status === 'open'
    tell(`pays outside our app${isPayable ? '' : ', but the payment is closed'}`)
    if (isPayable) endTrade(world, shownTrade, true)
  }

  async function usePaymentApp() {
    const close = page.getByRole('button', { name: '关闭，不答复' })
    if (await page.locator('.payment-app').getByText('交易已关闭').count()) {
      tell('finds the payment closed in the payment app')
      return close.tap(timeLimit)
    }
    const choice = choices.shift() ?? 'pay'
    tries++
    tell(`in the payment app: ${choice}${plan.paymentAppTime ? `, after ${Math.round(plan.paymentAppTime / 60000)} minutes` : ''}`)
    await moveClock(plan.paymentAppTime)
    lastTap = self.lastFault = Date.now()
    if (choice === 'close') {
      abandonOrder()
      return leavePaymentApp(choice, close)
    }
    if (choice === 'later' || choice === 'just before') {
      paysBeforeTap = choice === 'just before'
      await close.tap(timeLimit)
      return goTo(start)
    }
    if (choice === 'cancel') return leavePaymentApp(choice, page.getByRole('button', { name: '取消付款' }))
    notePayment()
    if (choice === 'pay') return page.getByRole('button', { name: '确认付款' }).tap(timeLimit)
    self.lastFault += Math.abs(plan.outsideWait)
    if (plan.outsideWait < 0) {
      await page.goto('about:blank')
      payOutside()
      await page.goBack()
    } else {
      await page.reload()
      await sleep(plan.outsideWait)
      await page.evaluate('leaveApp(true)')
      payOutside()
      await sleep(300)
      await page.evaluate('leaveApp(false)')
    }
  }

  async function usePaymentPage() {
    const site = top.frameLocator('iframe')
    if (await site.getByText('交易已关闭').count()) {
      tell('finds the payment closed on the provider\'s page')
      return page.goBack()
    }
    const choice = choices.shift() ?? 'pay'
    tries++
    tell(`on the provider's page: ${choice}`)
    if (choice === 'pay') {
      notePayment()
      return site.getByRole('button', { name: '确认付款' }).tap(timeLimit)
    }
    if (choice === 'cancel') return site.getByRole('button', { name: '取消付款' }).tap(timeLimit)
    return page.goBack()
  }

  async function enterPassword(isReady: boolean) {
    const key = (name: string) => top.locator('.number-keypad').getByRole('button', { name, exact: true }).tap(timeLimit)
    if (!isReady) {
      const error = await top.locator('.password-boxes .error').innerText(timeLimit)
      if (!error) return
      tell(`keypad off: ${error}`)
      return top.locator('.password-entry').getByRole('button', { name: /关闭|返回/ }).tap(timeLimit)
    }
    const label = await top.locator('.password-boxes .boxes').getAttribute('aria-label', timeLimit)
    for (let entered = Number(/已输入(\d)位/.exec(label ?? '')?.[1] ?? 0); entered; entered--) await key('删除')
    tell('enters the password')
    self.hasTried = true
    tries++
    notePayment()
    for (const digit of password) await key(digit)
    afterTap()
  }

  const hasPaid = () => [...tradesOf(world).values()].some(({ status }) => status === 'paid')

  async function useCashier() {
    const method = top.getByRole('radio').filter({ hasText: plan.method })
    if (await method.getAttribute('aria-checked', timeLimit) !== 'true') await method.tap(timeLimit)
    if (plan.method !== '余额支付') self.hasTried = true
    await tapButton(/^确认支付/)
  }

  /** The app asks what the resident wants to do about an order that they have left unpaid. */
  function decideOnUnpaid(question: string) {
    self.wasMisled ||= question.includes('待支付') && hasPendingPayment(world)
    const mayRepeat = Boolean(plan.mind) && !(scenario as ChangingScenario).keepsTakenHours && !self.knowsPaid
    const wantsAnother = Boolean(plan.mind?.second) || (mayRepeat && random.chance(0.4))
    self.extraOrders += Number(wantsAnother)
    isWarned ||= wantsAnother && hasPaid()
    if (mind && !wantsAnother) mind.isNewChoice = false // From now on, all notes are about the earlier order.
    return page.locator(wantsAnother ? '.van-dialog__cancel' : '.van-dialog__confirm').last().tap(timeLimit)
  }

  /** Returns whether the screen says that the resident has paid, or undefined if the screen doesn't say. */
  function says(screen: Screen, neverShownPaid: boolean) {
    const { path, notice, title, text } = screen
    if (notice) {
      if (notice.startsWith('支付成功')) return true
      return notice.startsWith('支付失败') ? false : undefined
    }
    if (path === resultPage) {
      if (title === '支付成功') return true
      return title === '支付失败' || text.includes('已取消支付') ? false : undefined
    }
    return scenario.isPaid[path]?.(screen, self.hasTried && neverShownPaid)
  }

  /** Returns false if the result page is open, but its button doesn't lead to a page that shows the order as paid. */
  async function findsPaidOrder() {
    if (!page.url().includes(resultPage)) return true
    await page.unrouteAll({ behavior: 'ignoreErrors' }) // so that no more calls fail
    await top.getByRole('button', { name: /^查看/ }).tap(timeLimit).catch(() => {})
    const isShown = () => page.evaluate(readScreen).then(screen => scenario.isPaid[screen.path]?.(screen, false), () => false)
    for (let looks = 0; looks < 20; looks++, await sleep(500)) if (await isShown()) return true
    return false
  }

  async function act(screen: Screen, unchangedFor: number): Promise<unknown> {
    const { path, app, modal, notice, keypad, keypadReady, busy, text, toast } = screen
    // A resident who doesn't trust our app believes the payment app, which shows whether they have paid.
    self.knowsPaid ||= !plan.trustsApp && hasPaid()
    if (app) return usePaymentApp()
    if (mind && hasPendingPayment(world)) {
      if (mind.silence-- < 0) {
        tell('the provider reports the payments')
        reportPayments(world)
      } else if (mind.hasPaidAgain()) {
        return
      }
    }
    if (modal) {
      tell(`dialog: ${modal}`)
      if (/^您还有一[个笔]/.test(modal)) return decideOnUnpaid(modal)
      const isWarning = /再付一次(可能|会)重复扣款/.test(modal) || (modal.includes('已支付的请稍候') && hasPaid())
      // The resident doesn't want to cancel the order.
      const isDeclined = /(确定|确认|是否)要?取消/.test(modal) || (isWarning && (self.knowsPaid || random.chance(0.5)))
      if (isDeclined) return page.locator('.van-dialog__cancel').last().tap(timeLimit)
      isWarned ||= isWarning
      return page.locator('.van-dialog__confirm').last().tap(timeLimit)
    }
    if (notice) mustOrderAgain = notice.includes('请重新下单')
    if (notice) return tap(top.getByRole('alertdialog').getByRole('button'), notice)
    if (keypad) return enterPassword(keypadReady)
    if (path.endsWith('makePricePay') && toast.includes('请重新选择')) return page.goBack()
    const patience = plan.mind && tries && !mind?.hasChanged() ? plan.mind.patience : plan.patience
    if (busy) {
      if (plan.doesOtherThings && unchangedFor > 2000 && !hasPendingPayment(world)) await moveClock(5000)
      if (path !== cashier || Math.min(unchangedFor, Date.now() - lastTap) < patience) return
      tell('waits no longer and presses back')
      return cashierBackButton.tap(timeLimit)
    }
    // While a sheet covers this button, the resident goes on in the sheet.
    const retryButton = top.getByRole('button', { name: /^重新(加载|查询)$|点击重试$/ }).first()
    const hasRetried = await retryButton.count() && await retryButton.tap({ timeout: 500 }).then(() => true, () => false)
    if (hasRetried) return tell('tries again')
    if (mind && !self.knowsPaid && await mind.act(path, tries > 0) !== false) return
    const isDoubtful = text.includes('已支付的请稍候') && hasPaid()
    if (isDoubtful && self.knowsPaid) return moveClock(1000)
    // The note is about the order before the change. A message that the order is paid is enough in any case.
    isWarned ||= (isDoubtful && !mind?.isNewChoice) || (toast.includes('订单已支付') && hasPaid())
    if (path === 'pagesSub/pay/paymentWebview') return usePaymentPage()
    if (path === cashier) {
      const mustLeave = mustOrderAgain || text.includes('支付已超时')
      mustOrderAgain = false
      return mustLeave ? cashierBackButton.tap(timeLimit) : useCashier()
    }
    if (path === resultPage) return tapButton(await top.getByRole('button', { name: '重新支付' }).count() ? '重新支付' : '返回首页')
    const nextButton = scenario.pay[path]
    if (nextButton && scenario.orders && self.knowsPaid && `/${path}` !== scenario.orders.split('?')[0]) {
      tell('knows that the money was taken, and looks at the orders')
      return goTo(scenario.orders)
    }
    if (nextButton && paysBeforeTap) {
      paysBeforeTap = false
      payOutside()
    }
    if (typeof nextButton === 'function') return tap(await nextButton(top, screen, plan.method), 'the next button')
    if (nextButton) return tapButton(nextButton)
    tell(`somewhere else: ${path}`)
    return goTo(self.knowsPaid && scenario.orders || start)
  }
  return self
}
