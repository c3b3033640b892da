/** Takes what a page from outside says, lets it do what it may, and answers. */
import { createUserCheck } from '@/api/token'
import { isTrustedPageUrl, waitForSecurityConfig } from '@/services/links/trustedSites'
import { store } from '@/store'
import { isLegacyAction, runLegacyAction } from './legacy'
import {
  createBridgeError, createCallbackMessage, toBridgeError, type BridgeError, type BridgeInvoke, type Outcome,
} from './protocol'
import { getCapability, type BridgeCapability, type BridgeContext } from './registry'

/** Methods of the whole app, such as a scan, which is in every page's way, and sites that show something over it. */
const running = new Set<string>()

/** A page may send a call over more than one channel: it runs once. Another site can't use up its ids. */
const seen = new Map<string, number>()
const memory = 300000

function isRepeated(id: string) {
  const now = performance.now()
  // The oldest come first.
  for (const [other, time] of seen) {
    if (now - time < memory) break
    seen.delete(other)
  }
  if (seen.has(id)) return true
  seen.set(id, now)
  return false
}

async function refusalOf({ level }: BridgeCapability, { origin }: BridgeContext): Promise<BridgeError | undefined> {
  if (level === 'public') return undefined
  if (!store.token.trim()) return createBridgeError('NO_AUTH', '请先登录')
  if (level === 'login') return undefined
  await waitForSecurityConfig()
  return isTrustedPageUrl(origin) ? undefined : createBridgeError('NO_AUTH', '当前页面不在可信域名白名单')
}

async function runCapability(
  { method, single, covers, shared, unseen, handler }: BridgeCapability, params: BridgeInvoke['params'], context: BridgeContext,
) {
  // Nobody vouches that such a page ever lets the user go.
  const isForced = covers && !isTrustedPageUrl(context.origin)
  const turns = [...isForced && !shared ? [context.origin] : [], ...single ? [method] : []]
  if (turns.some(turn => running.has(turn))) throw createBridgeError('BUSY', `${method} 进行中，请勿重复操作`)
  turns.forEach(turn => running.add(turn))
  try {
    if (!unseen && !await (isForced ? context.isFree() : context.isInView())) throw createBridgeError('NO_AUTH', '当前页面不在前台')
    return await handler(params ?? {}, context)
  } finally {
    turns.forEach(turn => running.delete(turn))
  }
}

const underWay = new Map<string, Promise<unknown>>()

/** A site that asks the same again meanwhile gets the same answer, and the user isn't asked twice. */
function runShared(capability: BridgeCapability, params: BridgeInvoke['params'], context: BridgeContext) {
  if (!capability.shared) return runCapability(capability, params, context)
  const key = `${context.origin} ${capability.method}`
  const answer = underWay.get(key) ?? runCapability(capability, params, context).finally(() => underWay.delete(key))
  underWay.set(key, answer)
  return answer
}

async function runInvoke({ method, params }: BridgeInvoke, context: BridgeContext): Promise<Outcome> {
  try {
    if (!method) throw createBridgeError('INVALID_PARAMS', '缺少 method')
    const capability = getCapability(method)
    if (!capability) throw createBridgeError('NOT_SUPPORTED', `不支持的能力: ${method}`)
    const isSameUser = createUserCheck()
    const refusal = await refusalOf(capability, context)
    if (refusal) throw refusal
    const data = await runShared(capability, params, context)
    // What was asked for one user is no answer for the next.
    if (capability.level !== 'public' && !isSameUser()) throw createBridgeError('NO_AUTH', '请先登录')
    return { ok: true, data: Object(data ?? {}) }
  } catch (failure) {
    return { ok: false, error: toBridgeError(failure) }
  }
}

const isInvoke = ({ type, method, v }: Partial<BridgeInvoke>) => type === 'invoke' || Boolean(method && v)

/** `answer` reaches only a page of the origin that asked. Nothing of what passes is logged but its kind and id. */
export async function handlePayload(message: unknown, context: BridgeContext, answer: (reply: object) => void) {
  const record = Object(typeof message === 'string' ? { action: message } : message) as Partial<BridgeInvoke> & { action?: unknown }
  if (isInvoke(record)) {
    const { id = '', method = '', params } = record
    if (id && isRepeated(`${context.origin} ${id}`)) return
    console.info('invoke', method, id)
    const outcome = await runInvoke({ method, params }, context)
    if (id) answer(createCallbackMessage(id, outcome))
  } else if (isLegacyAction(record)) {
    const reply = await runLegacyAction(record, invoke => runInvoke(invoke, context))
    if (reply) answer({ type: 'legacy', reply })
  } else console.warn('忽略未知消息', typeof record.action === 'string' ? record.action : '')
}
