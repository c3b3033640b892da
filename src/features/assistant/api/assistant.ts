/** The assistant's own server. It isn't the service's: other headers, other answers, and its talk comes as a stream. */
import type { UserHouseInfo } from '@/api/house'
import { askToSignIn, callOffError, whileSignedIn } from '@/api/request'
import { token } from '@/api/token'
import { envConfig } from '@/envConfig'
import { postForEvents } from '@/platform/eventStream'
import { http } from '@/platform/http'
import { asFlag, readAnswer } from '@/utils/answer'
import { parseJson } from '@/utils/parseJson'
import { readJson } from '@/utils/readJson'
import { asList, asRecord } from '@/utils/shapes'

export interface Conversation {
  id: string
  title?: string
  lastMessageAt?: string
}

export interface SentPicture {
  url: string
  ossId: string
  sourceType: 'oss'
}

/** What lies behind a choice; it goes back as it came. Without a `content` the choice's name is what the user says. */
export interface ChoiceParams {
  content?: string | number | null
  selectedFieldData?: Record<string, unknown> | null
  /** "guidance": a hint at other ways, not an answer. */
  interactiveMode?: string
  [field: string]: unknown
}

export interface Choice {
  displayName?: string
  name?: string
  label?: string
  params?: ChoiceParams
}

export interface QuickReply { label: string, content: string }

export interface MessageData {
  content?: string
  title?: string
  /** Which picker the options use. */
  actionType?: string
  actionOptions?: Choice[]
  /** The user answers with the card or the options, not by typing. */
  disableInputText?: boolean
  /** `displayField` of a chosen entry is what the user says, `submitFields` go along. Both are named as the entries came. */
  fieldConfig?: { displayField?: string, submitFields?: string[], [setting: string]: unknown } | null
  fieldOptions?: Record<string, unknown>[]
  /** The kind of service card; the other fields are what it shows. */
  cardType?: string
  interaction?: { defaultPrompt?: string }
}

/** A message as the server keeps it. */
export interface AssistantMessage {
  id: string
  role: 'user' | 'assistant'
  messageType: string
  content?: string
  reasoningContent?: string
  processContent?: string
  images?: { url: string }[]
  createdAt?: string
  /** A list for messages that are pictures. */
  data?: MessageData | { url: string }[]
}

/** A piece of an answer. It never ends one: that does the end of the stream. */
export interface StreamFrame {
  conversationId?: string
  currentState?: string
  currentInteractiveMode?: string
  type?: string
  data?: MessageData
}

export interface TurnRequest {
  userId: string
  /** Empty for a new one. */
  conversationId: string
  enableThinking: boolean
  content: string
  currentState?: string
  params: ChoiceParams
  /** As the service has it. */
  houseInfo?: Partial<UserHouseInfo>
  locationInfo: { longitude?: number, latitude?: number, addressDetail?: string }
  images?: SentPicture[]
}

interface ServiceState {
  serviceState?: string
  interactiveMode?: string
  serviceName?: string
}

interface Reply<Data> { code?: number | string, data?: Data, message?: string }

const address = (path: string) => `${envConfig.AI_URL}/api/v1/${path}`
const provider = { 'X-Provider-Id': envConfig.WEBVIEW_BRIDGE_APP_CODE }
const identity = (prefix = '') => ({ ...provider, 'Token': token.value, 'X-User-Token': prefix + token.value })

async function send(path: string, method: string, data?: object, headers: Record<string, string> = identity()) {
  const isForm = data instanceof FormData
  const reply = await whileSignedIn(http({
    url: address(path), method, data, headers: { ...headers, ...(!isForm && { 'Content-Type': 'application/json' }) },
  }))
  if (headers.Token && [reply.status, Number(readJson<Reply<unknown>>(reply.text)?.code)].includes(401)) {
    askToSignIn(headers.Token)
    throw callOffError()
  }
  return reply
}

/** The answer's own code says how it went. The HTTP status counts only where there is none, as when somebody in between has answered. */
async function ask<Data>(path: string, method = 'GET', data?: object, headers?: Record<string, string>): Promise<Reply<Data>> {
  const { status, text } = await send(path, method, data, headers)
  const reply = asRecord<Reply<Data>>(readAnswer(parseJson(text)))
  return { ...reply, code: reply.code ?? status }
}

/** For the two calls whose HTTP status says how it went. */
async function askByStatus<Data>(path: string, data: object) {
  const { status, text } = await send(path, 'POST', data)
  if (status !== 200) throw new Error(`${path} answered ${status}`)
  return asRecord<Reply<Data>>(readAnswer(readJson(text)))
}

/** The answer's data; a refusal rejects with its reason. */
async function dataOf<Data>(reply: Promise<Reply<Data>>): Promise<Data> {
  const { code, data, message = '' } = await reply
  if (Number(code) !== 200 || !data) throw { code, msg: message }
  return data
}

/** The same, where there may be nothing: that isn't known before the server has answered. */
async function dataIn<Data>(reply: Promise<Reply<Data>>): Promise<Data | undefined> {
  const { code, data, message = '' } = await reply
  if (Number(code) !== 200 && !data) throw { code, msg: message }
  return data
}

type Own = { userId: string }
type OfOne = Own & { conversationId: string }

export const listConversations = async (params: Own & { agentType?: string }) =>
  asList<Conversation>(await dataIn(ask('conversations/list', 'GET', params)))

/** Nothing when the server doesn't know the conversation. */
export async function getConversation(params: OfOne) {
  const data = await dataIn(ask('conversations/context', 'GET', params))
  return data ? asList<AssistantMessage>(data) : undefined
}

export const getServiceState = async (params: OfOne) => asRecord<ServiceState>(await dataIn(ask('conversations/state', 'GET', params)))
export const leaveBusiness = async (data: OfOne) => asFlag(await dataOf(ask('conversations/state/cancel', 'POST', data)))
export const deleteConversations = (data: Own & { conversationIds: string[] }) => askByStatus('conversations/delete', data)

export const listDailyQuestions = async () =>
  asList<string>((await dataOf(ask<{ recommendations?: string[] }>('recommendation/today'))).recommendations)

/** What somebody has said, as text. */
export async function recogniseSpeech(voice: File, fields: OfOne & { type: string }) {
  const form = new FormData()
  form.append('file', voice)
  for (const [name, value] of Object.entries(fields)) form.append(name, value)
  return (await askByStatus<{ recognizedText?: string }>('speech/dotcasr', form)).data?.recognizedText
}

export const createShare = async (data: OfOne & { messageIds: string[] }) =>
  (await dataOf(ask<{ shareCode: string }>('share/create', 'POST', data, identity('Bearer ')))).shareCode

/** Open to everybody who has the code. */
export async function getShare(code: string) {
  const { messages } = await dataOf(ask<{ messages?: unknown }>(`share/${encodeURIComponent(code)}`, 'GET', undefined, provider))
  return asList<AssistantMessage>(messages)
}

/** Says something to the assistant and hears its answer frame by frame; what can't be read is left out. */
export function sendTurn(request: TurnRequest, isGuide: boolean, hear: (frame: StreamFrame) => void) {
  return postForEvents(address(isGuide ? 'convenience/chat' : 'interactive/chat'), {
    headers: identity('Bearer '),
    data: isGuide ? { ...request, providerId: envConfig.WEBVIEW_BRIDGE_APP_CODE } : request,
    hear(text) {
      let frame
      try {
        frame = readAnswer(parseJson(text))
      } catch {
        return console.warn('a frame that is no JSON')
      }
      hear(asRecord<StreamFrame>(frame))
    },
  })
}
