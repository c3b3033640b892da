/*
 * Turns a raw page message into a capability call or a legacy action and hands the reply to
 * `answer`. A call passes the check for repeats; then `runInvoke` finds the capability, checks its
 * level, runs it under its locks and turns a failure into an outcome instead of rejecting. Locks,
 * remembered ids and shared runs live at module level, so they hold across the web views of the
 * app.
 */
import { createUserCheck } from '@/api/token'
import { isTrustedPageUrl, waitForSecurityConfig } from '@/services/links/trustedSites'
import { store } from '@/store'
import { isLegacyAction, runLegacyAction } from './legacy'
import {
  createBridgeError, createCallbackMessage, toBridgeError, type BridgeError, type BridgeInvoke, type Outcome,
} from './protocol'
import { getCapability, type BridgeCapability, type BridgeContext } from './registry'

const locks = new Set<string>()

const callTimes = new Map<string, number>()
/** In ms. */
const rememberedTime = 300000

/**
 * A Map keeps insertion order and a repeat doesn't renew its time, so the oldest ids come first
 * and the loop can stop at the first one that is still remembered. An id first seen at 0 counts as
 * repeated at 299999 and as new at 300000.
 */
function isRepeated(id: string) {
  const now = performance.now()
  for (const [other, time] of callTimes) {
    if (now - time < rememberedTime) break
    callTimes.delete(other)
  }
  if (callTimes.has(id)) return true
  callTimes.set(id, now)
  return false
}

async function findRefusal({ level }: BridgeCapability, { origin }: BridgeContext): Promise<BridgeError | undefined> {
  if (level === 'public') return undefined
  // The token is checked before the wait below, so a signed-out user is refused without waiting
  // for the list of trusted sites.
  if (!store.token.trim()) return createBridgeError('NO_AUTH', '请先登录')
  if (level === 'login') return undefined
  await waitForSecurityConfig()
  return isTrustedPageUrl(origin) ? undefined : createBridgeError('NO_AUTH', '当前页面不在可信域名白名单')
}

async function runCapability(
  { method, single, covers, shared, evenCovered, handler }: BridgeCapability, params: BridgeInvoke['params'], context: BridgeContext,
) {
  // An untrusted page has to wait until no dialog is open, because the user couldn't leave if it showed one dialog after another.
  const couldTrapUser = covers && !isTrustedPageUrl(context.origin)
  // An untrusted page locks its whole origin for a covering call, so its next one fails with BUSY
  // instead of queuing. A `shared` call takes no such lock, and `single` locks the method for
  // every site.
  const neededLocks = [...couldTrapUser && !shared ? [context.origin] : [], ...single ? [method] : []]
  if (neededLocks.some(lock => locks.has(lock))) throw createBridgeError('BUSY', `${method} 进行中，请勿重复操作`)
  // No `await` separates the test from the taking, so two calls can't both find a lock free. The
  // throw above stays outside the `try`, or a refused call would release the locks of the one that
  // is running.
  neededLocks.forEach(lock => locks.add(lock))
  try {
    if (!evenCovered && !await (couldTrapUser ? context.isFree() : context.isInView())) throw createBridgeError('NO_AUTH', '当前页面不在前台')
    return await handler(params ?? {}, context)
  } finally {
    neededLocks.forEach(lock => locks.delete(lock))
  }
}

const sharedRuns = new Map<string, Promise<unknown>>()

function runShared(capability: BridgeCapability, params: BridgeInvoke['params'], context: BridgeContext) {
  if (!capability.shared) return runCapability(capability, params, context)
  const key = `${context.origin} ${capability.method}`
  // Params aren't part of the key: a call that joins gets the answer to the first call's params,
  // or its failure. The entry goes once the run settles, so a later call starts anew.
  const answer = sharedRuns.get(key) ?? runCapability(capability, params, context).finally(() => sharedRuns.delete(key))
  sharedRuns.set(key, answer)
  return answer
}

async function runInvoke({ method, params }: BridgeInvoke, context: BridgeContext): Promise<Outcome> {
  try {
    if (!method) throw createBridgeError('INVALID_PARAMS', '缺少 method')
    const capability = getCapability(method)
    if (!capability) throw createBridgeError('NOT_SUPPORTED', `不支持的能力: ${method}`)
    // Created before the first `await`, so that it stands for the user at the time of the call,
    // not for one who signs in while the checks or the handler run.
    const isSameUser = createUserCheck()
    const refusal = await findRefusal(capability, context)
    if (refusal) throw refusal
    const data = await runShared(capability, params, context)
    // Another user may have signed in meanwhile, and must not get this answer.
    if (capability.level !== 'public' && !isSameUser()) throw createBridgeError('NO_AUTH', '请先登录')
    return { ok: true, data: Object(data ?? {}) }
  } catch (failure) {
    return { ok: false, error: toBridgeError(failure) }
  }
}

/**
 * A call without a `type` needs both `method` and `v`, as in `{ v: 1, method: 'bridge.handshake'
 * }`.
 */
const isInvoke = ({ type, method, v }: Partial<BridgeInvoke>) => type === 'invoke' || Boolean(method && v)

/** The log must never contain the data of a call. */
export async function handlePayload(message: unknown, context: BridgeContext, answer: (reply: object) => void) {
  // A bare string counts as an action name: 'isWebview' becomes `{ action: 'isWebview' }`. `null`
  // becomes an empty object and ends at the warning below.
  const record = Object(typeof message === 'string' ? { action: message } : message) as Partial<BridgeInvoke> & { action?: unknown }
  if (isInvoke(record)) {
    const { id = '', method = '', params } = record
    // The origin keeps equal ids of different sites apart. A call without an id is neither checked
    // for repeats nor answered.
    if (id && isRepeated(`${context.origin} ${id}`)) return console.info('[webviewBridge] 忽略重复 invoke:', method, id)
    console.info('[webviewBridge] invoke:', method, id)
    const outcome = await runInvoke({ method, params }, context)
    if (id) answer(createCallbackMessage(id, outcome))
  } else if (isLegacyAction(record)) {
    const reply = await runLegacyAction(record, invoke => runInvoke(invoke, context))
    if (reply) answer({ type: 'legacy', reply })
  } else console.warn('[webviewBridge] 忽略未知消息：', [record.action, record.type].find(name => name && typeof name === 'string') ?? '')
}
