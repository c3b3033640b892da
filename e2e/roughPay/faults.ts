/*
 * Spoils some of an app's network calls and file loads, following a plan and random numbers drawn
 * from the seed. A call is first checked against the deleted orders, then the refused list, then
 * the outage and the number of faults left, and goes on untouched if none applies. The counters
 * and end times live in one closure per run, so the returned functions can tell when the trouble
 * has ended.
 */
import type { Route } from '@playwright/test'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Plan } from './plan.ts'
import { randomOf } from '../../sandbox/random.ts'

async function actLater(route: Route, ms: number) {
  // The app sees a lost connection at once, while Node sends the same call itself after the delay.
  const call = route.request()
  // Names with a colon are HTTP/2 pseudo-headers, and the other dropped ones belong to the old
  // connection.
  const headers = Object.fromEntries(Object.entries(call.headers()).filter(([name]) => !/^(:|content-length|host|connection)/.test(name)))
  await route.abort('connectionreset')
  await sleep(ms)
  const answer = await fetch(call.url(), { method: call.method(), headers, body: call.postData(), signal: AbortSignal.timeout(20000) })
  await answer.text()
}

export function faultsOf(seed: number, plan: Plan, tell: (line: string) => void) {
  const lateCalls = new Set<Promise<unknown>>()
  const deletedOrders = new Set<string>()
  let isDeleting = false
  let missingFilesLeft = plan.missingFiles
  let faultsLeft = plan.calls
  let outageEnds = 0
  let runningFaults = 0
  let lastFault = 0
  const callCounts: Record<string, number> = {}
  const refusedList = { name: '', ends: 0 }
  let hidesOrders = false

  async function disturb(route: Route) {
    const [url, method] = [route.request().url(), route.request().method()]
    if (isDeleting && method === 'GET' && /order(Code=|\/)\w*\d{6}/i.test(url)) {
      isDeleting = false
      deletedOrders.add(url)
      tell('fault: the server has deleted the order')
    }
    // The whole address is compared, so a repeated request gets this refusal too.
    if (deletedOrders.has(url)) return route.fulfill({ json: { code: 500, msg: '订单不存在' } })
    const name = new URL(route.request().url()).pathname.replace('/app-api/app/', '').replace(/\d{3,}/, ':id')
    callCounts[name] = (callCounts[name] ?? 0) + 1
    // The draws depend on the name and its count, so calls to other addresses in between don't
    // change them.
    const random = randomOf(seed, `${name} ${callCounts[name]}`)
    // The name stays set after the refusal ends, so at most one list is hit per run.
    if (plan.listOutage && !refusedList.name && method === 'GET' && /list|page/i.test(name) && random.chance(0.4)) {
      Object.assign(refusedList, { name, ends: Date.now() + plan.listOutage })
      hidesOrders = true
      tell(`fault: ${name} is refused for ${Math.round(plan.listOutage / 1000)}s, and nothing else`)
    }
    if (name === refusedList.name && Date.now() < refusedList.ends) return route.fulfill({ json: { code: 500, msg: 'Read timed out' } })
    const inOutage = Date.now() < outageEnds
    const risk = /(pay|create|order)$/i.test(name) ? 0.6 : 0.25
    // In an outage calls fail without a draw, and don't use up the planned faults.
    if (!inOutage && (!faultsLeft || !random.chance(risk))) return route.continue()
    const kind = inOutage ? 'fails' : plan.answersSlowly ? 'drags' : random.pick([
      'fails', '500', '504', 'answer lost', 'answer lost', 'slow', 'slow', 'hangs', 'refuses', 'acts later', 'acts later',
    ])
    if (!inOutage) faultsLeft--
    if (!inOutage && plan.outage) outageEnds = Date.now() + plan.outage
    tell(`fault: ${name} ${kind}${inOutage ? ' (outage)' : ''}`)
    hidesOrders ||= !/\/pay\b/.test(name)
    runningFaults++
    lastFault = Date.now()
    try {
      if (kind === 'fails') return await route.abort('connectionfailed')
      if (kind === '500') return await route.fulfill({ status: 500, contentType: 'text/html', body: '<h1>500</h1>' })
      if (kind === 'hangs') {
        await sleep(random.pick([3000, 9000, 21000]))
        return await route.abort('timedout')
      }
      if (kind === 'acts later') {
        const ms = random.pick([1000, 5000, 15000, 60000])
        const act = actLater(route, ms).then(() => {
          lastFault = Date.now()
          tell(`the server acts on ${name}, ${ms / 1000}s late`)
        }).catch(() => {})
        // The handler doesn't wait for this, so `isOver` can be true while the server has yet to
        // act.
        void lateCalls.add(act)
        return
      }
      // From here on the server has received the call, unlike with the kinds above.
      const response = await route.fetch()
      if (kind === 'refuses') return await route.fulfill({ json: { code: 500, msg: '系统繁忙' } })
      // The server has carried out the call, but the gateway answers with an error.
      if (kind === '504') return await route.fulfill({ status: 504, json: { status: 504, error: 'Gateway Timeout' } })
      if (kind === 'answer lost') return await route.abort('connectionreset')
      await sleep(kind === 'drags' ? random.between(5000, 15000) : random.between(800, 5000))
      await route.fulfill({ response })
    } finally {
      runningFaults--
      lastFault = Date.now()
    }
  }

  return {
    /** Whether a fault has hit a call that makes orders or finds them. Then the app may make an order again. */
    hidesOrders: () => hidesOrders,
    waitForLateCalls: () => Promise.all(lateCalls),
    isOver: () => !runningFaults && Date.now() > Math.max(outageEnds, refusedList.ends),
    deleteNextOrder: () => void (isDeleting = plan.deletesUnpaidOrder),
    loadFile(route: Route) {
      if (!missingFilesLeft) return route.continue()
      missingFilesLeft--
      lastFault = Date.now()
      tell(`fault: ${route.request().url().split('/').at(-1)} doesn't load`)
      return route.abort('connectionfailed')
    },
    // An outage still going on counts as now, a finished one as its end. With a last fault at 1000
    // and an end at 6000, this gives 4000 at 4000, but 6000 at 9000.
    lastFaultTime: () => Math.max(lastFault, Math.min(Math.max(outageEnds, refusedList.ends), Date.now())),
    disturb: (route: Route) => disturb(route).catch(() => {}),
  }
}
