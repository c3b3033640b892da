/** The calls to the assistant's own server, whose headers and answers differ from those of the app's main server. */
import { ApiError, createCancelError } from '@/api/failures'
import type { UserHouseInfo } from '@/api/house'
import { askToSignIn, token, whileSignedIn } from '@/api/token'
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

/** If `content` is missing, the app sends the name of the choice as the user's words. */
export interface ChoiceParams {
  content?: string | number | null
  selectedFieldData?: Record<string, unknown> | null
  /** With "guidance", this choice tells the user about other ways to do the same task. */
  interactiveMode?: string
  /**
   * Choices may carry further fields that the app doesn't know by name.
   */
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
  /** Says which picker the message shows, for example "myHouseList" for a list of the user's houses. */
  actionType?: string
  actionOptions?: Choice[]
  disableInputText?: boolean
  /** Says what the app sends when the user picks an option: the text in `displayField` and the fields in `submitFields`. */
  fieldConfig?: { displayField?: string, submitFields?: string[], [setting: string]: unknown } | null
  fieldOptions?: Record<string, unknown>[]
  cardType?: string
  interaction?: { defaultPrompt?: string }
}

export interface AssistantMessage {
  id: string
  role: 'user' | 'assistant'
  messageType: string
  content?: string
  reasoningContent?: string
  processContent?: string
  images?: { url: string }[]
  createdAt?: string
  /**
   * Either the details of a message or a plain list of addresses, so code must tell the two apart
   * before reading a field.
   */
  data?: MessageData | { url: string }[]
}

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
  houseInfo?: Partial<UserHouseInfo>
  locationInfo: { longitude?: number, latitude?: number, addressDetail?: string }
  images?: SentPicture[]
}

interface ServiceState {
  serviceState?: string
  interactiveMode?: string
  serviceName?: string
}

/**
 * The code may arrive as a number or as text, so it is converted with `Number` before each
 * comparison.
 */
interface Reply<Data> { code?: number | string, data?: Data, message?: string }

/**
 * Inserts the path as it is; a caller that puts a variable value into it must encode that value
 * first, as `getShare` does.
 */
const address = (path: string) => `${envConfig.AI_URL}/api/v1/${path}`
const provider = { 'X-Provider-Id': envConfig.WEBVIEW_BRIDGE_APP_CODE }
/**
 * A function and not a constant, so that each call reads the current token. With the prefix
 * "Bearer " and the token "abc", `Token` is "abc" and `X-User-Token` is "Bearer abc".
 */
const identity = (prefix = '') => ({ ...provider, 'Token': token.value, 'X-User-Token': prefix + token.value })

/**
 * Sends one request and returns the raw reply, whatever its status, except that an expired sign-in
 * ends the call here. The callers judge all other failures themselves.
 */
async function send(path: string, method: string, data?: object, headers: Record<string, string> = identity()) {
  // A form gets no content type here, because the platform has to add the boundary between the
  // form's parts to that header itself.
  const isForm = data instanceof FormData
  const reply = await whileSignedIn(http({
    url: address(path), method, data, headers: { ...headers, ...(!isForm && { 'Content-Type': 'application/json' }) },
  }))
  // The server may report an expired sign-in by the HTTP status or by the code in the body: status
  // 200 with the code "401" counts as well. A body without a code gives NaN, which matches
  // nothing. Requests without a token, such as the one for a shared conversation, skip this, since
  // signing in wouldn't help them.
  if (headers.Token && [reply.status, Number(readJson<Reply<unknown>>(reply.text)?.code)].includes(401)) {
    // Passes on the token that this request used, which may no longer be the current one when the
    // answer arrives.
    askToSignIn(headers.Token)
    // Ends the call as cancelled and not as an `ApiError`, since the user is already being asked
    // to sign in.
    throw createCancelError()
  }
  return reply
}

/** If the answer has no `code`, the HTTP status says whether the call succeeded. */
async function callServer<Data>(path: string, method = 'GET', data?: object, headers?: Record<string, string>): Promise<Reply<Data>> {
  const { status, text } = await send(path, method, data, headers)
  const reply = asRecord<Reply<Data>>(readAnswer(parseJson(text)))
  return { ...reply, code: reply.code ?? status }
}

/**
 * For calls that are useless without data: even an answer with the code 200 fails if its data is
 * missing or empty.
 */
async function dataOf<Data>(reply: Promise<Reply<Data>>): Promise<Data> {
  const { code, data, message = '' } = await reply
  if (Number(code) !== 200 || !data) throw new ApiError({ code, msg: message })
  return data
}

/**
 * Unlike `dataOf`, this accepts a success without data and returns undefined for it. It throws
 * only if the code isn't 200 and there is no data either.
 */
async function optionalDataOf<Data>(reply: Promise<Reply<Data>>): Promise<Data | undefined> {
  const { code, data, message = '' } = await reply
  if (Number(code) !== 200 && !data) throw new ApiError({ code, msg: message })
  return data
}

type UserId = { userId: string }
type ConversationIds = UserId & { conversationId: string }

export const listConversations = async (params: UserId & { agentType?: string }) =>
  asList<Conversation>(await optionalDataOf(callServer('conversations/list', 'GET', params)))

/**
 * Undefined means that the server sent no data, while a conversation without messages gives an
 * empty list.
 */
export async function getConversation(params: ConversationIds) {
  const data = await optionalDataOf(callServer('conversations/context', 'GET', params))
  return data ? asList<AssistantMessage>(data) : undefined
}

export const getServiceState = async (params: ConversationIds) =>
  asRecord<ServiceState>(await optionalDataOf(callServer('conversations/state', 'GET', params)))
export const leaveBusiness = async (data: ConversationIds) => asFlag(await dataOf(callServer('conversations/state/cancel', 'POST', data)))

export async function deleteConversations(data: UserId & { conversationIds: string[] }) {
  const { status } = await send('conversations/delete', 'POST', data)
  // Apart from an expired sign-in, the HTTP status alone decides here; the body isn't read for a
  // code.
  if (status !== 200) throw new Error(`the conversations aren't deleted, status ${status}`)
}

export const listDailyQuestions = async () =>
  asList<string>((await dataOf(callServer<{ recommendations?: string[] }>('recommendation/today'))).recommendations)

/** Returns nothing if the server hasn't understood the user. */
export async function recogniseSpeech(voice: File, fields: ConversationIds & { type: string }) {
  const form = new FormData()
  form.append('file', voice)
  // The server expects the ids and the type as fields of the form, next to the file.
  for (const [name, value] of Object.entries(fields)) form.append(name, value)
  const { status, text } = await send('speech/dotcasr', 'POST', form)
  // A failed recognition isn't thrown but looks the same as speech that wasn't understood. An
  // expired sign-in still throws, because `send` has dealt with it before.
  if (status !== 200) return
  return asRecord<Reply<{ recognizedText?: string }>>(readAnswer(parseJson(text))).data?.recognizedText
}

export const createShare = async (data: ConversationIds & { messageIds: string[] }) =>
  (await dataOf(callServer<{ shareCode: string }>('share/create', 'POST', data, identity('Bearer ')))).shareCode

/** Everybody who has the code can read the conversation, even without an account. */
export async function getShare(code: string) {
  // Sends the provider's header without any token, so it works for readers who aren't signed in.
  // Encoding keeps the code within one segment of the path: "a/b" becomes "a%2Fb".
  const { messages } = await dataOf(callServer<{ messages?: unknown }>(`share/${encodeURIComponent(code)}`, 'GET', undefined, provider))
  return asList<AssistantMessage>(messages)
}

/**
 * Sends the user's words and passes each readable piece of the streamed answer to `onFrame`.
 * `isGuide` chooses between two addresses, and the one for guidance also needs the provider's id
 * in the body.
 */
export function sendTurn(request: TurnRequest, isGuide: boolean, onFrame: (frame: StreamFrame) => void) {
  return postForEvents(address(isGuide ? 'convenience/chat' : 'interactive/chat'), {
    headers: identity('Bearer '),
    data: isGuide ? { ...request, providerId: envConfig.WEBVIEW_BRIDGE_APP_CODE } : request,
    onText(text) {
      let frame
      // Covers the parsing alone, so an error thrown by `onFrame` isn't mistaken for an unreadable
      // frame.
      try {
        frame = readAnswer(parseJson(text))
      } catch {
        // Skips just this frame; the ones after it are still handled.
        return console.warn('a frame that is no JSON')
      }
      onFrame(asRecord<StreamFrame>(frame))
    },
  })
}
