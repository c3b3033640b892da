/** The calls to the assistant's own server. It has other headers and answers than the server, and sends its messages as a stream. */
import type { UserHouseInfo } from '@/api/house'
import { askToSignIn, createCancelError, whileSignedIn } from '@/api/request'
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

/**
 * The fields that the app sends back unchanged when the user makes this choice. `content` holds the words to send. Without it, the name of
 * the choice is sent.
 */
export interface ChoiceParams {
  content?: string | number | null
  selectedFieldData?: Record<string, unknown> | null
  /** With "guidance" the choice leads to information about other ways to do the same. */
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
  /** The code of the picker in which the user chooses. */
  actionType?: string
  actionOptions?: Choice[]
  /** If true, the user can't type. They can only answer with the card or the options. */
  disableInputText?: boolean
  /**
   * The user chooses an entry from a list. `displayField` names the field with the words to send, `submitFields` the fields to send with
   * them.
   */
  fieldConfig?: { displayField?: string, submitFields?: string[], [setting: string]: unknown } | null
  fieldOptions?: Record<string, unknown>[]
  /** The type of a service card. The other fields are its content. */
  cardType?: string
  interaction?: { defaultPrompt?: string }
}

/** A message that the server has stored. */
export interface AssistantMessage {
  id: string
  role: 'user' | 'assistant'
  messageType: string
  content?: string
  reasoningContent?: string
  processContent?: string
  images?: { url: string }[]
  createdAt?: string
  /** The content. If the message consists of pictures, this is a list of them. */
  data?: MessageData | { url: string }[]
}

/** A piece of an answer. The answer is complete when the stream ends. */
export interface StreamFrame {
  conversationId?: string
  currentState?: string
  currentInteractiveMode?: string
  type?: string
  data?: MessageData
}

export interface TurnRequest {
  userId: string
  /** Empty for a new conversation. */
  conversationId: string
  enableThinking: boolean
  content: string
  currentState?: string
  params: ChoiceParams
  /** The house of the user, with the fields as the server sends them. */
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
    throw createCancelError()
  }
  return reply
}

/**
 * Calls the server. The `code` in the answer says whether the call succeeded. A proxy may answer without it: then the HTTP status decides.
 */
async function callServer<Data>(path: string, method = 'GET', data?: object, headers?: Record<string, string>): Promise<Reply<Data>> {
  const { status, text } = await send(path, method, data, headers)
  const reply = asRecord<Reply<Data>>(readAnswer(parseJson(text)))
  return { ...reply, code: reply.code ?? status }
}

/** Calls the server where an answer has no `code`: the HTTP status shows whether the call succeeded. */
async function callByStatus<Data>(path: string, data: object) {
  const { status, text } = await send(path, 'POST', data)
  if (status !== 200) throw new Error(`${path} answered ${status}`)
  return asRecord<Reply<Data>>(readAnswer(readJson(text)))
}

/** Returns the data of the reply. A refusal rejects with its reason. */
async function dataOf<Data>(reply: Promise<Reply<Data>>): Promise<Data> {
  const { code, data, message = '' } = await reply
  if (Number(code) !== 200 || !data) throw { code, msg: message }
  return data
}

/** Returns the data of a reply that can succeed without data. A refusal rejects with its reason. */
async function optionalDataOf<Data>(reply: Promise<Reply<Data>>): Promise<Data | undefined> {
  const { code, data, message = '' } = await reply
  if (Number(code) !== 200 && !data) throw { code, msg: message }
  return data
}

type Own = { userId: string }
type OfOne = Own & { conversationId: string }

export const listConversations = async (params: Own & { agentType?: string }) =>
  asList<Conversation>(await optionalDataOf(callServer('conversations/list', 'GET', params)))

/** Loads a conversation. Returns nothing if the server has none with this id. */
export async function getConversation(params: OfOne) {
  const data = await optionalDataOf(callServer('conversations/context', 'GET', params))
  return data ? asList<AssistantMessage>(data) : undefined
}

export const getServiceState = async (params: OfOne) =>
  asRecord<ServiceState>(await optionalDataOf(callServer('conversations/state', 'GET', params)))
export const leaveBusiness = async (data: OfOne) => asFlag(await dataOf(callServer('conversations/state/cancel', 'POST', data)))
export const deleteConversations = (data: Own & { conversationIds: string[] }) => callByStatus('conversations/delete', data)

export const listDailyQuestions = async () =>
  asList<string>((await dataOf(callServer<{ recommendations?: string[] }>('recommendation/today'))).recommendations)

/** Turns a recording into text. */
export async function recogniseSpeech(voice: File, fields: OfOne & { type: string }) {
  const form = new FormData()
  form.append('file', voice)
  for (const [name, value] of Object.entries(fields)) form.append(name, value)
  return (await callByStatus<{ recognizedText?: string }>('speech/dotcasr', form)).data?.recognizedText
}

export const createShare = async (data: OfOne & { messageIds: string[] }) =>
  (await dataOf(callServer<{ shareCode: string }>('share/create', 'POST', data, identity('Bearer ')))).shareCode

/** Returns a shared conversation to everybody who has its code. */
export async function getShare(code: string) {
  const { messages } = await dataOf(callServer<{ messages?: unknown }>(`share/${encodeURIComponent(code)}`, 'GET', undefined, provider))
  return asList<AssistantMessage>(messages)
}

/** Sends the user's words. Each piece of the answer goes to `onFrame`. Unreadable pieces are left out. */
export function sendTurn(request: TurnRequest, isGuide: boolean, onFrame: (frame: StreamFrame) => void) {
  return postForEvents(address(isGuide ? 'convenience/chat' : 'interactive/chat'), {
    headers: identity('Bearer '),
    data: isGuide ? { ...request, providerId: envConfig.WEBVIEW_BRIDGE_APP_CODE } : request,
    onText(text) {
      let frame
      try {
        frame = readAnswer(parseJson(text))
      } catch {
        return console.warn('a frame that is no JSON')
      }
      onFrame(asRecord<StreamFrame>(frame))
    },
  })
}
