import type { Page } from '@playwright/test'
import { setTimeout as sleep } from 'node:timers/promises'
import type { ChangingScenario, Step } from './changedOrders.ts'
import type { MindPlan } from './plan.ts'

const timeLimit = { timeout: 3000 }

/** The resident goes from the cashier back to the form, changes the planned entries there, and then pays again. */
export function changeOfMind(page: Page, plan: MindPlan, { start, scenario: { changes, pay, again }, isPaying, tell }: {
  start: string
  scenario: ChangingScenario
  /** Whether the resident pays on this page. */
  isPaying: (path: string) => boolean
  tell: (line: string) => void
}) {
  const top = page.locator('.page.top')
  const pages = Object.keys(pay)
  const left = Object.keys(changes).filter(name => plan.changes.includes(name))
  /** The steps of the present change. */
  let steps: Step[] = []
  /** What the resident still taps to get to the form when they begin anew. */
  let tapsToForm: Step[] = []
  let mustLeave = plan.beginsAnew
  let hasDoubts = false
  const self = {
    /** The provider reports the payments after the resident has looked at the screen this many times. */
    silence: Infinity,
    /** True from the last change, or from beginning anew, to the next payment. */
    isNewChoice: false,
    hasChanged: () => !left.length && !mustLeave,
    hasPaidAgain: () => self.hasChanged() && !self.isNewChoice,
    act, notePayment,
  }

  function notePayment() {
    if (!self.isNewChoice) return
    self.isNewChoice = false
    self.silence = Math.min(self.silence, 5)
  }

  const find = (step: Step) => {
    if (Array.isArray(step)) return top.getByPlaceholder(step[0])
    return typeof step === 'function' ? step(top) : top.getByText(step).last()
  }

  function finishChange() {
    self.silence = plan.silence
    self.isNewChoice = self.hasChanged()
  }

  async function beginAnew(path: string) {
    const { ownPage, second } = plan
    const way = second ? second.way : again
    if (ownPage && path !== ownPage) return page.goBack()
    mustLeave = false
    finishChange()
    tell(`goes ${ownPage ? 'back' : 'home'}, and begins anew`)
    if (ownPage) return
    await page.evaluate(() => void (location.hash = '/pages/home/home'))
    await sleep(1500)
    await page.evaluate(address => void (location.hash = address), way?.list ?? start)
    tapsToForm = [...way?.taps ?? []]
  }

  async function take(steps: Step[]) {
    const [step] = steps
    await (Array.isArray(step) ? find(step).fill(step[1], timeLimit) : find(step).tap(timeLimit))
    steps.shift()
  }

  /** Returns false if the resident must first go on to the page or the step with the entry. */
  async function changeNext(path: string) {
    const [name] = left
    const { on } = changes[name]
    if (pages.indexOf(path) > pages.indexOf(on)) return page.goBack()
    if (path !== on) return false
    if (!steps.length) {
      if (!await find(changes[name].steps[0]).isVisible()) {
        const previous = top.getByRole('button', { name: '上一步' })
        return await previous.isVisible() && previous.tap(timeLimit)
      }
      tell(`changes their mind: ${name}`)
      steps = [...changes[name].steps]
    }
    await take(steps)
    if (steps.length) return
    left.shift()
    finishChange()
  }

  /** Returns false if the resident has nothing to change on this page. */
  async function act(path: string, hasTried: boolean) {
    if (tapsToForm.length) return take(tapsToForm)
    if (self.hasChanged()) return false
    if (!hasDoubts) {
      if (!hasTried && !(plan.leavesUnpaid && isPaying(path))) return false
      hasDoubts = true
      self.silence = 60
    }
    if (isPaying(path)) {
      tell('leaves the cashier')
      return page.goBack()
    }
    return mustLeave ? beginAnew(path) : changeNext(path)
  }
  return self
}
