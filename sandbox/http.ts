import { randomUUID } from 'node:crypto'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { gzipSync } from 'node:zlib'
import { readAnswer } from '../src/utils/answer.ts'
import { calls } from './calls.ts'
import { noVariation, stableNumber, type AnswerVariation } from './guarantees.ts'
import { findMistakes, isForm } from './callSpec.ts'
import { createCallRunner } from './callRunner.ts'
import { toPromisedAnswer } from './promisedAnswer.ts'
import { toVariedJson } from './variedJson.ts'
import { createWorld, type User, type World } from './world.ts'

/** A refused call. Its HTTP status is 200, because the real server puts the error code in the body. */
export class Refusal extends Error {
  msg: string
  code: number | string
  data: unknown

  constructor(msg: string, code: number | string = 500, data?: unknown) {
    super(msg)
    this.msg = msg
    this.code = code
    this.data = data
  }
}

/** Some calls answer with other fields than `data`, such as `rows`. */
export class FullAnswer {
  fields: Record<string, unknown>

  constructor(fields: Record<string, unknown>) {
    this.fields = fields
  }
}

export function pageOf<Row>(list: Row[], { pageNum = '1', pageSize = '10' }: Record<string, string>) {
  const start = (Number(pageNum) - 1) * Number(pageSize)
  return new FullAnswer({ rows: list.slice(start, start + Number(pageSize)), total: list.length })
}

export interface Call {
  params: Record<string, string>
  query: Record<string, string>
  body: any // eslint-disable-line @typescript-eslint/no-explicit-any
  sent: unknown
  headers: IncomingMessage['headers']
  origin: string
  readonly visitor?: User
  /** If nobody is signed in, reading this field refuses the call with 401. */
  readonly user: User
}

export function pageOfUserRecords<Row extends { userId: string }>(
  list: Row[], { user, query }: Call, stateField: keyof Row & string, wantedState = query[stateField],
) {
  return pageOf(list.filter(row => row.userId === user.userId && (!wantedState || row[stateField] === wantedState)), query)
}

export function refuseOutdated<Row extends object>(sent: Partial<Row>, record: Row, ...fields: (keyof Row)[]) {
  const isOutdated = fields.some(field => sent[field] !== undefined && String(sent[field] ?? '') !== String(record[field] ?? ''))
  if (isOutdated) throw new Refusal('内容有变化，请核对后再操作')
}

/** The result becomes the answer's `data`, unless it is a `FullAnswer` or a `Response`. */
type Handler = (call: Call) => unknown
type Site = (request: IncomingMessage, response: ServerResponse, url: URL) => unknown

export interface Sandbox {
  world: World
  get: (path: string, handler: Handler) => void
  post: (path: string, handler: Handler) => void
  put: (path: string, handler: Handler) => void
  delete: (path: string, handler: Handler) => void
  site: (prefix: string, site: Site) => void
  toJson: (body: object, origin: string) => string
}

const api = '/app-api'

export async function readBody(request: IncomingMessage) {
  const chunks: Buffer[] = []
  for await (const chunk of request) chunks.push(chunk)
  const bytes = Buffer.concat(chunks)
  const type = request.headers['content-type'] ?? ''
  if (!bytes.length) return {}
  if (type.includes('multipart/form-data')) {
    return new Request('http://sandbox', { method: 'POST', headers: { 'content-type': type }, body: bytes }).formData()
  }
  if (type.includes('x-www-form-urlencoded')) return Object.fromEntries(new URLSearchParams(bytes.toString()))
  return JSON.parse(bytes.toString())
}

/** Partners' pages must be on another site than the app, and browsers treat 127.0.0.1 and localhost as different sites. */
export const partnerOrigin = (origin: string) => origin.includes('//127.0.0.1')
  ? origin.replace('//127.0.0.1', '//localhost')
  : origin.replace('//localhost', '//127.0.0.1')

/** The app needs whole addresses, not "sandbox:/…", "partner:/…" or "/cdn/…". */
export const withOrigin = (text: string, origin: string) =>
  text.replace(/sandbox:(?=\/)|(?<=[",\s])(?=\/cdn\/)/g, origin).replace(/partner:(?=\/)/g, partnerOrigin(origin))

function originOf(request: IncomingMessage) {
  return `http://${request.headers.host ?? 'localhost'}`
}

export function sendText(text: string, request: IncomingMessage, response: ServerResponse) {
  if (!request.headers['accept-encoding']?.includes('gzip')) return response.end(text)
  response.setHeader('Content-Encoding', 'gzip')
  response.end(gzipSync(text))
}

/** Each browser counts as one phone, and a cookie identifies it. */
function namePhone(request: IncomingMessage, response: ServerResponse) {
  const { cookie = '' } = request.headers
  if (cookie.includes('phone=')) return
  const phone = `phone=${randomUUID().replaceAll('-', '')}`
  request.headers.cookie = [cookie, phone].filter(Boolean).join('; ')
  response.setHeader('Set-Cookie', `${phone}; Path=/; SameSite=Lax`)
}

function readSentValues(body: object) {
  const values = JSON.parse(JSON.stringify(readAnswer(body)))
  if (Array.isArray(body)) return values
  const emptyFields = Object.entries(body).filter(([, value]) => value === null || value === '')
  return { ...Object.fromEntries(emptyFields), ...values }
}

const patternOf = (path: string) => new RegExp(`^${path.replace(/:\w+/g, '([^/]+)')}$`)

/** Calls with fewer parameters come first, so that "/list" isn't taken for an id. */
const acceptedCalls = Object.entries(calls)
  .sort(([one], [other]) => one.split(':').length - other.split(':').length)
  .map(([name, accepted]) => ({ name, accepted, method: name.split(' ')[0], pattern: patternOf(name.split(' ')[1]) }))
const findCall = (requestMethod: string, path: string) =>
  acceptedCalls.find(({ method, pattern }) => method === requestMethod && pattern.test(path))

/** If several routes fit a call, the route that was added last handles it, but "/list" comes before "/:id". */
export function createSandbox(modules: ((sandbox: Sandbox) => void)[], variation: AnswerVariation = noVariation) {
  const world = createWorld()
  const routes: { method: string, pattern: RegExp, names: string[], handler: Handler }[] = []
  const sites: { prefix: string, site: Site }[] = []
  let answerCount = 0
  const runCall = createCallRunner(world, variation)
  /** Names of fields that the sandbox has sent. The app may send these fields back as part of a whole record. */
  const sentNames = new Set<string>()
  const noteName = (name: string, value: unknown) => (sentNames.add(name), value)

  const on = (method: string) => (path: string, handler: Handler) => {
    const names = [...path.matchAll(/:(\w+)/g)].map(match => match[1])
    routes.unshift({ method, pattern: patternOf(path), names, handler })
  }
  const sandbox: Sandbox = {
    world,
    get: on('GET'),
    post: on('POST'),
    put: on('PUT'),
    delete: on('DELETE'),
    site: (prefix, site) => sites.unshift({ prefix, site }),
    toJson(body, origin) {
      const written = JSON.parse(JSON.stringify(body, noteName))
      answerCount++
      return withOrigin(variation.missingGuarantees.has('writing') ? toVariedJson(written, answerCount) : JSON.stringify(written), origin)
    },
  }
  const omittedFields = new Map<string, Set<string>>()
  const noteOmittedField = (call: string, field: string) => void omittedFields.set(call, new Set(omittedFields.get(call)).add(field))

  modules.forEach(addRoutes => addRoutes(sandbox))
  /** Tests may add other routes later. */
  const moduleRoutes = new Set(routes)

  async function answer(request: IncomingMessage, url: URL) {
    const path = url.pathname.slice(api.length)
    const matching = routes.filter(({ method, pattern }) => method === request.method && pattern.test(path))
    const route = matching.find(({ names }) => !names.length) ?? matching[0]
    if (!route) throw new Refusal(`没有这个接口：${request.method} ${path}（sandbox/modules.ts）`, 404)
    const [, ...values] = route.pattern.exec(path)!
    const [query, body] = [Object.fromEntries(url.searchParams), await readBody(request)]
    const sent = { query, body, contentType: request.headers['content-type'] ?? '' }
    const acceptedCall = findCall(request.method!, path)
    const accepted = acceptedCall?.accepted
    // Calls that a test has added, and calls below `/sandbox/`, aren't checked because `calls.ts` doesn't list them.
    const isUnchecked = path.startsWith('/sandbox/') || (!accepted && !moduleRoutes.has(route))
    const mistakes = isUnchecked ? [] : findMistakes(accepted, sent, name => sentNames.has(name))
    if (mistakes.length) throw new Refusal(`${request.method} ${path}：${mistakes.join('，')}（请查看 sandbox 中该功能的 calls.ts）`, 400)
    const runHandler = (query: Call['query']) => route.handler({
      params: Object.fromEntries(route.names.map((name, index) => [name, decodeURIComponent(values[index])])),
      query,
      body: isForm(body) ? body : readSentValues(body),
      sent: body,
      headers: request.headers,
      origin: originOf(request),
      get visitor() {
        return world.userOfToken(request.headers.authorization?.replace(/^Bearer /, ''))
      },
      get user() {
        if (!this.visitor) throw new Refusal('登录状态已过期', 401)
        return this.visitor
      },
    })
    // Answers that a test has written, and answers to a partner's server, come unchanged and without delay.
    const result = acceptedCall && moduleRoutes.has(route) && !request.headers['x-partner']
      ? await runCall(
          { call: acceptedCall.name, visitor: request.headers.authorization, url: url.pathname + url.search, query, body }, runHandler,
        )
      : await runHandler(query)
    if (result instanceof Response) return result
    return { code: 200, msg: '操作成功', ...(result instanceof FullAnswer ? result.fields : { data: result }) }
  }

  async function handle(request: IncomingMessage, response: ServerResponse, next: () => void) {
    const url = new URL(request.url ?? '/', originOf(request))
    response.setHeader('Access-Control-Allow-Origin', request.headers.origin ?? '*')
    response.setHeader('Access-Control-Allow-Credentials', 'true')
    response.setHeader('Access-Control-Expose-Headers', 'Date')
    // A test may set `Date.now`, so the header has to use it too.
    response.setHeader('Date', new Date(Date.now()).toUTCString())
    if (request.method === 'OPTIONS') {
      response.setHeader('Access-Control-Allow-Methods', 'GET, POST, PUT, DELETE')
      response.setHeader('Access-Control-Allow-Headers', request.headers['access-control-request-headers'] ?? '*')
      return response.writeHead(204).end()
    }
    namePhone(request, response)
    if (url.pathname.startsWith(`${api}/`)) {
      const body = await answer(request, url).catch((error) => {
        if (error instanceof Refusal) return { code: error.code, msg: error.msg, data: error.data }
        console.error(`at sandbox: ${request.method} ${url.pathname}`, error)
        return { code: 500, msg: '系统异常' }
      })
      if (body instanceof Response) {
        response.setHeader('Content-Type', body.headers.get('Content-Type') ?? 'application/octet-stream')
        return response.end(Buffer.from(await body.arrayBuffer()))
      }
      response.setHeader('Content-Type', 'application/json; charset=utf-8')
      // A partner's server gets all fields, not only the promised ones.
      const call = request.headers['x-partner'] ? undefined : findCall(request.method!, url.pathname.slice(api.length))?.name
      const promised = call
        ? toPromisedAnswer(call, body, variation.missingGuarantees, stableNumber(variation, call), field => noteOmittedField(call, field))
        : body
      return sendText(sandbox.toJson(promised, originOf(request)), request, response)
    }
    const [found] = sites.filter(({ prefix }) => url.pathname.startsWith(prefix)).sort((a, b) => b.prefix.length - a.prefix.length)
    if (found) return found.site(request, response, url)
    // Only this header, not a tag in the start page, can forbid other sites to show the app in a frame.
    response.setHeader('Content-Security-Policy', 'frame-ancestors \'self\'')
    next()
  }

  return { ...sandbox, handle, omittedFields, routes, sites }
}
