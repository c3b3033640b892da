import { configure } from '@testing-library/dom'
import { TextDecoderStream } from 'node:stream/web'
import { Worker as Thread } from 'node:worker_threads'
import { afterAll } from 'vitest'
import { listOmittedFields, origin, sandbox } from './sandbox'

const textOf = (selector: string) => document.querySelector(selector)?.textContent ?? ''

const describeApp = () =>
  `\nThe page was ${location.hash}: ${textOf('.page.top').slice(0, 300)}\nThe dialog was: ${textOf('.dialog-host')}${listOmittedFields()}`

configure({
  // In ms. Set WAIT=15000 to let a test fail sooner. With less, sound tests fail too, because `awaitArrival` alone takes 12 seconds.
  asyncUtilTimeout: Number(process.env.WAIT ?? 30_000),
  // `findBy…` calls this again with the finished message, which needs no second description.
  getElementError: message => new Error(message?.includes('\nThe page was ') ? message : message + describeApp()),
  defaultIgnore: 'script, style, [class*="-leave-active"], [class*="-leave-active"] *',
})

import.meta.env.VITE_SERVER = origin

localStorage.setItem('notifications_asked', 'true')
// Otherwise the home page would offer the daily check-in to whoever opens it first.
for (const { userId } of sandbox.world.users) localStorage.setItem(`user:${userId}:signInDate`, `"${new Date().toLocaleDateString('sv')}"`)

/** jsdom has no layout, so these observers have nothing to report. */
class SilentObserver {
  observe() {}
  unobserve() {}
  disconnect() {}
}

class Worker {
  onmessage?: (event: { data: unknown }) => void
  onerror?: (error: unknown) => void
  private thread: Thread

  constructor(address: string) {
    this.thread = new Thread(`${process.cwd()}/test/thread.js`, { workerData: process.cwd() + new URL(address, location.href).pathname })
    this.thread.on('message', data => this.onmessage?.({ data })).on('error', error => this.onerror?.(error)).unref()
  }

  postMessage(message: unknown) { this.thread.postMessage(message) }
  terminate() { void this.thread.terminate() }
}
Object.assign(globalThis, { IntersectionObserver: SilentObserver, ResizeObserver: SilentObserver, TextDecoderStream, Worker })
Element.prototype.scrollTo = Element.prototype.scrollIntoView = () => {}
// Without a layout, elements have no `offsetParent`, and the app would treat them as hidden.
Object.defineProperty(HTMLElement.prototype, 'offsetParent', { get(this: HTMLElement) { return this.parentElement } })

const coords = { longitude: 120.205756, latitude: 30.210824, accuracy: 20 }
Object.assign(navigator, { geolocation: { getCurrentPosition: (found: PositionCallback) => found({ coords } as GeolocationPosition) } })

// After the last test, the page no longer exists, so all timers must stop.
const timers = new Set<unknown>()
let isOver = false
for (const name of ['setTimeout', 'setInterval'] as const) {
  const start = globalThis[name] as (...args: unknown[]) => unknown
  Object.assign(globalThis, {
    [name]: (...args: unknown[]) => {
      const timer = start(...args)
      if (isOver) clearTimeout(timer as number)
      timers.add(timer)
      return timer
    },
  })
}
afterAll(() => {
  isOver = true
  timers.forEach(timer => clearTimeout(timer as number))
})
