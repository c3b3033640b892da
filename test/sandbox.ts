import { createServer, type IncomingMessage } from 'node:http'
import type { AddressInfo } from 'node:net'
import { relative } from 'node:path'
import { beforeEach, expect, vi } from 'vitest'
import { createSandbox } from '../sandbox'
import { guarantees, type Guarantee } from '../sandbox/guarantees'
import { tokenOf } from '../sandbox/world'
import { parseJson } from '../src/utils/parseJson'
import { keepContent } from './keepContent'

/** To find out which guarantee a failing test needs, run the test with some of them, for example with KEEP=fields,pages. */
const keptGuarantees = (process.env.KEEP ?? '').split(',')
const missingGuarantees = new Set(guarantees.filter(name => !keptGuarantees.includes(name)))
export const sandbox = createSandbox({ seed: relative('.', expect.getState().testPath!), missingGuarantees })

/** Each test begins with the records, answers and guarantees that the sandbox had at the end of the file's `beforeAll`. */
let restoreSandbox: (() => void) | undefined
beforeEach(() => {
  vi.useRealTimers()
  if (restoreSandbox) restoreSandbox()
  else restoreSandbox = keepContent([sandbox, missingGuarantees])
  sandbox.omittedFields.clear()
  // Vitest prints this only if the test fails.
  console.info(`The sandbox doesn't give these guarantees: ${[...missingGuarantees].join(', ')}`)
})

/** If the app needs one of these fields, add the field to `calls.ts`. */
export const listOmittedFields = () =>
  [...sandbox.omittedFields].map(([call, fields]) => `\n${call} left out: ${[...fields].join(', ')}`).join('')

export const restoreGuarantees = (...kept: Guarantee[]) => kept.forEach(name => missingGuarantees.delete(name))

// If the server closed idle connections, the app might send a call through a closed connection.
const server = createServer({ keepAliveTimeout: 0 }, (request, response) => {
  void sandbox.handle(request, response, () => response.writeHead(404).end())
})
await new Promise<void>(resolve => server.listen(0, 'localhost', resolve))
server.unref()

export const origin = `http://localhost:${(server.address() as AddressInfo).port}`

const isAt = (path: string, { method, url }: IncomingMessage) =>
  method !== 'OPTIONS' && [url, url?.split('?')[0]].some(address => address?.endsWith(path))

/** The server carries out these calls, but their answers get lost. */
export function loseAnswers(path: string, count: number) {
  const { handle } = sandbox
  let left = count
  let end = () => {}
  const lost = new Promise<void>(resolve => (end = resolve))
  sandbox.handle = (request, response, next) => {
    if (left && isAt(path, request)) {
      left--
      response.end = () => {
        if (!left) end()
        return response.destroy()
      }
    }
    return handle(request, response, next)
  }
  return lost
}

/** A proxy answers the next call, by default because the server is busy. The server never receives the call. */
export function turnAwayNext(path: string, status = 503) {
  const { handle } = sandbox
  sandbox.handle = async (request, response, next) => {
    if (!isAt(path, request)) return handle(request, response, next)
    sandbox.handle = handle
    response.setHeader('Access-Control-Allow-Origin', request.headers.origin ?? '*')
    response.setHeader('Access-Control-Allow-Credentials', 'true')
    response.writeHead(status).end(`<html>${status}</html>`)
  }
}

/** The returned function repairs the network. If you pass `false` to it, the app's check of the network continues to fail. */
export function goOfflineAfter(path: string) {
  const { handle } = sandbox
  let isOffline = false
  sandbox.handle = async (request, response, next) => {
    if (isOffline) return void response.destroy()
    isOffline = isAt(path, request)
    if (isOffline) response.end = () => response.destroy()
    return handle(request, response, next)
  }
  return (isNoticed = true) => void (sandbox.handle = isNoticed ? handle : async (request, response, next) =>
    isAt('/navigation/config', request) ? void response.destroy() : handle(request, response, next))
}

/** The answers wait until the returned function is called. */
export function delayAnswers(path: string, count = Infinity) {
  const { handle } = sandbox
  let left = count
  let letThrough = () => {}
  const held = new Promise<void>(resolve => (letThrough = resolve))
  sandbox.handle = (request, response, next) => {
    if (left && request.method !== 'OPTIONS' && request.url?.split('?')[0].endsWith(path)) {
      left--
      const end = response.end.bind(response) as (text?: unknown) => typeof response
      response.end = (text?: unknown) => (void held.then(() => end(text)), response)
    }
    return handle(request, response, next)
  }
  return letThrough
}

export function rewriteAnswers(path: string, rewrite: (data: any) => unknown) { // eslint-disable-line @typescript-eslint/no-explicit-any
  const { handle } = sandbox
  sandbox.handle = (request, response, next) => {
    if (isAt(path, request)) {
      delete request.headers['accept-encoding']
      const end = response.end.bind(response) as (text?: string) => typeof response
      response.end = (text?: unknown) => {
        const answer = parseJson(String(text))
        const place = answer.rows ? 'rows' : 'data'
        const records = answer[place]
        return end(JSON.stringify({ ...answer, [place]: Array.isArray(records) ? records.map(rewrite) : rewrite(records) }))
      }
    }
    return handle(request, response, next)
  }
  return () => void (sandbox.handle = handle)
}

let orderCount = 0
/** The app remembers which orders were paid. So if several tests pay the same order, it needs a new number in each of them. */
export function renumber(...orders: { id: string, orderId?: string }[]) {
  for (const order of orders) {
    order.id = String(5000 + ++orderCount)
    order.orderId &&= order.orderId.replace(/\d+$/, order.id)
  }
}

export const refusalPattern = (words: string) => new RegExp(`^(${words}|操作失败|Read timed out)`)

export async function callFromOtherPhone(phone: string, method: string, path: string, data: unknown) {
  const headers = { 'content-type': 'application/json', 'authorization': `Bearer ${tokenOf(phone)}` }
  const { code, msg } = await (await fetch(`${origin}/app-api${path}`, { method, headers, body: JSON.stringify(data) })).json()
  if (code !== 200) throw new Error(msg)
}
