/*
 * Simulates the assistant's HTTP service, with conversations, shares and pace kept per world. A
 * chat request finds or creates the user's conversation, stores what was said, lets `answer` work
 * out the reply and then streams it in small pieces as server-sent events. The other paths read or
 * change the same stored conversations and answer with one JSON body. Flows act on the sandbox
 * through its own HTTP interface, as the user who is talking.
 */
import { randomUUID } from 'node:crypto'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { setTimeout as pause } from 'node:timers/promises'
import type { AssistantMessage, Conversation, MessageData, StreamFrame, TurnRequest } from '../../src/features/assistant/api/assistant.ts'
import { readAnswer } from '../../src/utils/answer.ts'
import { parseJson } from '../../src/utils/parseJson.ts'
import { readBody, type Sandbox } from '../http.ts'
import { perWorld, type User, type World } from '../world.ts'
import { dailyQuestions } from './assistant/answers.ts'
import { toMessages, type UserInput, type FlowContext } from './assistant/flow.ts'
import { answer, type ActiveFlow } from './assistant/talk.ts'

interface StoredConversation extends Conversation {
  userId: string
  agentType: string
  messages: AssistantMessage[]
  /**
   * This is set while a flow is under way and undefined in plain chat. It is handed to `answer`
   * with the next message.
   */
  business?: ActiveFlow
  /** When the user speaks next, the simulated speech recognition returns this text. */
  next?: string
}

export const conversationsOf = perWorld((): StoredConversation[] => [])
/** The keys are the codes in the links that users share. */
export const sharesOf = perWorld(() => new Map<string, AssistantMessage[]>())
/** The time in ms between two pieces of an answer. */
export const paceOf = perWorld(() => ({ pause: 30 }))

const now = () => new Date().toISOString()
const messageOf = (role: AssistantMessage['role'], more: Omit<AssistantMessage, 'id' | 'role' | 'createdAt'>): AssistantMessage =>
  ({ id: randomUUID(), role, createdAt: now(), ...more })

/**
 * An id that is unknown or belongs to another user starts a new conversation under a fresh id,
 * placed first in the list. The client learns that id from the first frame of the stream.
 */
function conversationFor(world: World, { userId }: User, id: string, agentType: string, title: string) {
  const existing = conversationsOf(world).find(one => one.id === id && one.userId === userId)
  if (existing) return existing
  const created: StoredConversation = { id: randomUUID(), userId, agentType, title: title.slice(0, 20), messages: [] }
  conversationsOf(world).unshift(created)
  return created
}

/**
 * A text of ten characters becomes pieces of 4, 4 and 2. The `u` flag keeps emoji from being cut
 * between their surrogates, and `[^]` also takes line breaks.
 */
const splitTexts = (frames: StreamFrame[]) => frames.flatMap(frame => frame.type === 'delta'
  ? [...(frame.data?.content ?? '').matchAll(/[^]{1,4}/gu)].map(([content]): StreamFrame => ({ type: 'delta', data: { content } }))
  : frame)

/**
 * Decides whether the message answers the last card. The text counts only if it stands in quotes
 * in the card's JSON, so a part of a longer label isn't enough. Cards for an address, a time or a
 * payment are recognised by the data sent along.
 */
function isChoice({ text, data }: UserInput, last?: AssistantMessage) {
  const card = Object(last?.data) as MessageData
  if (last?.messageType !== 'widget') return text === '确认'
  return text === '确认' || JSON.stringify(card).includes(`"${text}"`)
    || (['address_input', 'time_select', 'payment'].includes(card.cardType!) && Boolean(data.address ?? data.timeRange ?? data.orderId))
}

async function talk(
  { world, toJson }: Sandbox, user: User, request: TurnRequest, agentType: string, origin: string, response: ServerResponse,
) {
  const { content, params, images, enableThinking } = request
  const conversation = conversationFor(world, user, request.conversationId, agentType, content || '图片')
  const said: UserInput = { text: content.trim(), params, data: params?.selectedFieldData ?? {} }
  const callServer: FlowContext['callServer'] = async (method, path, data = {}) => {
    // The JSON round trip drops undefined fields, which `URLSearchParams` would otherwise write as
    // the text "undefined".
    const query = method === 'GET' ? `?${new URLSearchParams(JSON.parse(JSON.stringify(data)))}` : ''
    const reply = await fetch(`${origin}/app-api${path}${query}`, {
      method,
      headers: {
        'content-type': 'application/json', 'authorization': `Bearer ${world.createToken(user.phonenumber)}`, 'x-partner': 'assistant',
      },
      body: method === 'POST' ? JSON.stringify(data) : undefined,
    })
    const body = readAnswer(parseJson(await reply.text()))
    // What is thrown is the answer itself, not an `Error`, so a caller that catches it can read
    // its code.
    if (Number(body.code) !== 200) throw body
    return 'rows' in body ? body : body.data
  }
  // This must come before the push below, or the last message would be the user's own.
  const messageType = isChoice(said, conversation.messages.at(-1)) ? 'actionButton' : 'delta'
  conversation.messages.push(messageOf('user', { messageType, content, images }))
  const context = { world, user, request, callServer }
  // The whole reply is worked out before the headers go out, so a failure here can't break off a
  // stream that has begun.
  const { answer: { frames, state = 'chat', next }, business } = await answer(context, said, conversation.business)
  // Undefined values are copied too: that is how a finished flow and an old `next` are cleared.
  Object.assign(conversation, { business, next, lastMessageAt: now() })
  const about = business ? `这是在办理${business.name}，` : ''
  const reasoningContent = enableThinking ? `用户说“${content}”。${about}我先确认需要什么，再给出下一步。` : undefined
  // The reply is stored before it is streamed, so the history is complete even if the client
  // disconnects. Only the first message carries the reasoning.
  conversation.messages.push(...toMessages(frames).map((message, place) =>
    messageOf('assistant', { ...message, reasoningContent: place ? undefined : reasoningContent })))

  response.writeHead(200, { 'Content-Type': 'text/event-stream; charset=utf-8', 'Cache-Control': 'no-cache' })
  const send = (frame: StreamFrame) => response.write(`data: ${toJson(frame, origin)}\n\n`)
  send({ conversationId: conversation.id, currentState: state, currentInteractiveMode: business ? 'interactive' : 'chat' })
  for (const frame of splitTexts(frames)) {
    if (response.destroyed) return
    // With the default pace of 30, a piece of text waits 30 ms, and a `process` frame 300 ms
    // before and again after it.
    await pause(frame.type === 'process' ? paceOf(world).pause * 10 : paceOf(world).pause)
    send(frame)
    if (frame.type === 'process') await pause(paceOf(world).pause * 10)
  }
  response.end()
}

/** An MP3 begins with eleven set bits. */
async function isMp3(file: File) {
  // 0xff gives eight bits and 0xe0 three more. In a file under two bytes `second` is undefined,
  // and the comparison is false.
  const [first, second] = new Uint8Array(await file.slice(0, 2).arrayBuffer())
  return first === 0xff && second >= 0xe0
}

const prefix = '/ai/api/v1/'

export function assistant(sandbox: Sandbox) {
  const { world, site, toJson } = sandbox
  site(prefix, async (request: IncomingMessage, response: ServerResponse, { pathname, searchParams }) => {
    const path = pathname.slice(prefix.length)
    const origin = `http://${request.headers.host}`
    const end = (data: unknown, code = 200, message = '') => {
      // Only the HTTP status becomes 201 here; the `code` in the body stays 200.
      response.statusCode = code === 200 && path === 'share/create' ? 201 : code
      response.setHeader('Content-Type', 'application/json; charset=utf-8')
      response.end(toJson({ code, data, message }, origin))
    }
    // Shares are answered before the login check, so a link opens without a token.
    if (path.startsWith('share/') && request.method === 'GET') {
      const messages = sharesOf(world).get(decodeURIComponent(path.slice('share/'.length)))
      return messages ? end({ messages }) : end(undefined, 404, '分享不存在或已失效')
    }
    const user = world.userOfToken(String(request.headers.token ?? ''))
    if (!user || request.headers['x-provider-id'] !== 'wlm') return end(undefined, 401, '登录状态已过期')

    const body = await readBody(request)
    // A form is read alone. Otherwise query and JSON body are merged, and the body wins where both
    // have a field.
    const sent = { ...Object.fromEntries(body instanceof FormData ? body : searchParams), ...(body instanceof FormData ? {} : body) }
    // The handlers look up ids in this list only, so another user's conversation is treated like
    // one that doesn't exist.
    const ownConversations = conversationsOf(world).filter(({ userId }) => userId === user.userId)
    const conversation = ownConversations.find(({ id }) => id === sent.conversationId)
    const agentType = path === 'convenience/chat' ? 'convenience' : 'interactive'

    const handlers: Record<string, () => unknown> = {
      'interactive/chat': () => talk(sandbox, user, sent, agentType, origin, response),
      'convenience/chat': () => talk(sandbox, user, sent, agentType, origin, response),
      'conversations/list': () => end(ownConversations.filter(({ agentType }) => !sent.agentType || sent.agentType === agentType)
        .map(({ id, title, lastMessageAt }) => ({ id, title, lastMessageAt }))),
      'conversations/context': () => end(conversation?.messages),
      'conversations/state': () => end(conversation && {
        serviceState: conversation.business?.state ?? 'chat', interactiveMode: conversation.business ? 'interactive' : '',
        serviceName: conversation.business?.name ?? '',
      }),
      'conversations/state/cancel': () => {
        // Only the flow ends; the messages stay.
        if (conversation) conversation.business = undefined
        end(Boolean(conversation))
      },
      'conversations/delete': () => {
        const all = conversationsOf(world)
        const deleted = ownConversations.filter(({ id }) => sent.conversationIds.includes(id))
        // The shared list is changed in place, while the loop runs over a separate array.
        for (const conversation of deleted) all.splice(all.indexOf(conversation), 1)
        end(true)
      },
      'recommendation/today': () => end({ recommendations: dailyQuestions }),
      'speech/dotcasr': async () => end({ recognizedText: await isMp3(sent.file) ? conversation?.next ?? '我想约个保洁' : '' }),
      'share/create': () => {
        const messages = conversation?.messages.filter(({ id }) => sent.messageIds.includes(id)) ?? []
        if (!messages.length) return end(undefined, 400, '没有可以分享的消息')
        const shareCode = randomUUID().slice(0, 8)
        sharesOf(world).set(shareCode, messages)
        end({ shareCode })
      },
    }
    // `hasOwn` keeps a path such as `constructor` from reaching an inherited function.
    if (!Object.hasOwn(handlers, path)) return end(undefined, 404, '没有这个接口')
    await handlers[path]()
  })
}
