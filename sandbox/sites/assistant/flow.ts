/*
 * Defines how a talk is written as a generator and what its answers consist of. A flow yields an
 * Answer, made of frames from the small builders, and is resumed with a UserInput. askUser wraps
 * this exchange for questions that need a usable reply, and toMessages joins the frames of an
 * answer into chat messages.
 */
import type {
  AssistantMessage, Choice, ChoiceParams, MessageData, StreamFrame, TurnRequest,
} from '../../../src/features/assistant/api/assistant.ts'
import type { User, World } from '../../world.ts'

export interface UserInput {
  text: string
  params: ChoiceParams
  data: Record<string, any> // eslint-disable-line @typescript-eslint/no-explicit-any
}

export interface Answer {
  frames: StreamFrame[]
  /**
   * Names the step that waits for a reply. The flows leave it out of their final answers.
   */
  state?: string
  /** When the user speaks next, the simulated speech recognition returns this text. */
  next?: string
}

/**
 * callServer must reject when a request fails, as the flows catch that error and give it to
 * reasonOf.
 */
export interface FlowContext {
  world: World
  user: User
  request: TurnRequest
  callServer: <Data>(method: 'GET' | 'POST', path: string, data?: object) => Promise<Data>
}

/** Each `yield` sends an answer and waits for the user's next words. The return value is the final answer. */
export type Flow = AsyncGenerator<Answer, Answer, UserInput>

const frame = (type: string) => (data: MessageData & Record<string, unknown>): StreamFrame => ({ type, data })
export const say = (content: string) => frame('delta')({ content })
export const doing = (content: string) => frame('process')({ content })
export const picture = (content: string) => frame('image')({ content })
export const card = (cardType: string, data: MessageData & Record<string, unknown>) => frame('widget')({ cardType, ...data })
export const options = frame('textOptions')

/**
 * Without its own content, the label is also what the choice sends, as with 取消.
 */
export const offer = (displayName: string, content = displayName, more: ChoiceParams = {}): Choice =>
  ({ displayName, params: { content, ...more } })
export const offers = (title: string, ...actionOptions: Choice[]) => card('options', { title, actionType: 'selectOptions', actionOptions })
/**
 * The label of yes is sent as the reply, so it must contain a word that the flow accepts, such as
 * 确认.
 */
export const yesOrNo = (title: string, yes: string) =>
  card('confirm', { title, actionType: 'confirmAndCancelButton', actionOptions: [offer(yes), offer('取消')] })

/** Asks a question again until `read` finds a value in the user's answer. */
export async function* askUser<Value>(
  answer: Answer, read: (said: UserInput) => Value | undefined | Promise<Value | undefined>,
): AsyncGenerator<Answer, Value, UserInput> {
  // Built from the original answer, so the apology appears once however often the question is
  // repeated.
  const repeatedAnswer = { ...answer, frames: [say('这里我没听明白，请在下面选择，或者说“退出”。\n\n'), ...answer.frames] }
  for (let said = yield answer; ; said = yield repeatedAnswer) {
    const value = await read(said)
    // Only undefined repeats the question. Values such as 0 or an empty text are accepted.
    if (value !== undefined) return value
  }
}

/**
 * Errors without a msg, such as program errors, get the general text.
 */
export const reasonOf = (error: unknown) => (error as { msg?: string }).msg ?? '系统繁忙，请稍后再试'

/**
 * Neighbouring texts become one message, and a widget or option list right after them takes their
 * text over: two texts A and B and then a card give one message with the content AB.
 */
export function toMessages(frames: StreamFrame[]): Pick<AssistantMessage, 'messageType' | 'content' | 'data'>[] {
  const messages: { messageType: string, content: string, data?: AssistantMessage['data'] }[] = []
  for (const { type = '', data = {} } of frames) {
    const { content = '' } = data
    const last = messages.at(-1)
    const isText = last?.messageType === 'delta'
    // Progress notes are dropped, and do not separate the texts around them.
    if (type === 'process') continue
    if (type === 'image') messages.push({ messageType: 'image', content, data: [{ url: content }] })
    else if (type === 'delta' && isText) last.content += content
    else if (type === 'delta') messages.push({ messageType: type, content })
    else {
      // The text message is removed from the list as its content moves into this one, otherwise it
      // would appear twice.
      const text = isText ? messages.pop()!.content + content : content
      messages.push({ messageType: type, content: text, data: { ...data, content: text } })
    }
  }
  return messages
}
