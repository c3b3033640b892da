/** The sandbox of this test file: a real server on a free port, with its own world. */
import { createServer, type IncomingMessage } from 'node:http'
import type { AddressInfo } from 'node:net'
import { relative } from 'node:path'
import { beforeEach, expect } from 'vitest'
import { createSandbox } from '../sandbox'
import { habits, type Habit } from '../sandbox/habits'
import { tokenOf } from '../sandbox/world'
import { parseJson } from '../src/utils/parseJson'

/** KEEP=fields,pages finds out by which of its habits a test passes. */
const kept = (process.env.KEEP ?? '').split(',')
const gone = new Set(habits.filter(habit => !kept.includes(habit)))
export const sandbox = createSandbox({ seed: relative('.', expect.getState().testPath!), habits: gone })
// Only those that fail show what they say.
beforeEach(() => console.info(`The sandbox goes without these habits: ${[...gone].join(', ')}`))

beforeEach(() => sandbox.leftOut.clear())

/** For a failing test: which fields its calls would have had, if `calls.ts` promised them. */
export const describeLeftOut = () =>
  [...sandbox.leftOut].map(([call, fields]) => `\n${call} left out: ${[...fields].join(', ')}`).join('')

/** The sandbox of this file keeps these habits: what its tests write is meant to the letter. */
export const keepHabits = (...kept: Habit[]) => kept.forEach(habit => gone.delete(habit))

// A busy machine notices too late that the server has closed an idle connection: it would send the next call into it.
const server = createServer({ keepAliveTimeout: 0 }, (request, response) => {
  void sandbox.handle(request, response, () => response.writeHead(404).end())
})
await new Promise<void>(resolve => server.listen(0, 'localhost', resolve))
server.unref()

export const origin = `http://localhost:${(server.address() as AddressInfo).port}`

/** With its query, or without. */
const isAt = (path: string, { method, url }: IncomingMessage) =>
  method !== 'OPTIONS' && [url, url?.split('?')[0]].some(address => address?.endsWith(path))

/** The service does what it is asked next at this path, so many times, and nobody hears of it. Answers once all are lost. */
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

/**
 * The service does what it is asked next at this path, and then the network is gone until the answer is called. With false, the
 * app doesn't notice yet that it is back.
 */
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

/** The service does at once what it is asked at this path, and its next answers, or so many, come when they are let through. */
export function holdAnswers(path: string, count = Infinity) {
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

/** The service does as usual what it is asked at this path, and writes each record of its answers otherwise, until this answer is called. */
export function rewriteAnswers(path: string, rewrite: (data: any) => unknown) { // eslint-disable-line @typescript-eslint/no-explicit-any
  const { handle } = sandbox
  sandbox.handle = (request, response, next) => {
    if (isAt(path, request)) {
      delete request.headers['accept-encoding']
      const end = response.end.bind(response) as (text?: string) => typeof response
      response.end = (text?: unknown) => {
        const answer = parseJson(String(text))
        const place = answer.rows ? 'rows' : 'data'
        const told = answer[place]
        return end(JSON.stringify({ ...answer, [place]: Array.isArray(told) ? told.map(rewrite) : rewrite(told) }))
      }
    }
    return handle(request, response, next)
  }
  return () => void (sandbox.handle = handle)
}

/** How the user is told that the service refuses: not each of them says why. */
export const refusal = (words: string) => new RegExp(`^(${words}|操作失败|Read timed out)`)

/** What somebody does on another phone, of which this one hears nothing. */
export async function onOtherPhone(phone: string, method: string, path: string, data: unknown) {
  const headers = { 'content-type': 'application/json', 'authorization': `Bearer ${tokenOf(phone)}` }
  const { code, msg } = await (await fetch(`${origin}/app-api${path}`, { method, headers, body: JSON.stringify(data) })).json()
  if (code !== 200) throw new Error(msg)
}
