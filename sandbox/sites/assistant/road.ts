/** What the assistant does for somebody is a road: a talk with its own order, which asks and goes on with each answer. */
import type { AssistantMessage, Choice, ChoiceParams, MessageData, StreamFrame, TurnRequest } from '../../../src/features/assistant/api/assistant.ts'
import type { User, World } from '../../world.ts'

export interface Said {
  text: string
  params: ChoiceParams
  data: Record<string, any> // eslint-disable-line @typescript-eslint/no-explicit-any
}

export interface Answer {
  frames: StreamFrame[]
  /** The step of the business, as the app hears it. */
  state?: string
  /** What somebody would say next: what the microphone hears. */
  next?: string
}

export interface Talk {
  world: World
  user: User
  request: TurnRequest
  /** Asks the service in the user's name; rejects with its reason. */
  service: <Data>(method: 'GET' | 'POST', path: string, data?: object) => Promise<Data>
}

/** Each yield answers the user and hears what they say next. What it returns is its last answer. */
export type Road = AsyncGenerator<Answer, Answer, Said>

const frame = (type: string) => (data: MessageData & Record<string, unknown>): StreamFrame => ({ type, data })
export const say = (content: string) => frame('delta')({ content })
export const doing = (content: string) => frame('process')({ content })
export const picture = (content: string) => frame('image')({ content })
export const card = (cardType: string, data: MessageData & Record<string, unknown>) => frame('widget')({ cardType, ...data })
export const options = frame('textOptions')

export const offer = (displayName: string, content = displayName, more: ChoiceParams = {}): Choice =>
  ({ displayName, params: { content, ...more } })
export const offers = (title: string, ...actionOptions: Choice[]) => card('options', { title, actionType: 'selectOptions', actionOptions })
export const yesOrNo = (title: string, yes: string) =>
  card('confirm', { title, actionType: 'confirmAndCancelButton', actionOptions: [offer(yes), offer('取消')] })

/** Asks until the answer says something that can be used. */
export async function* ask<Value>(answer: Answer, read: (said: Said) => Value | undefined | Promise<Value | undefined>): AsyncGenerator<Answer, Value, Said> {
  for (let said = yield answer; ; said = yield { ...answer, frames: [say('这里我没听明白，请在下面选择，或者说“退出”。\n\n'), ...answer.frames] }) {
    const value = await read(said)
    if (value !== undefined) return value
  }
}

/** The service's own reason, said to the user. */
export const reasonOf = (error: unknown) => (error as { msg?: string }).msg ?? '系统繁忙，请稍后再试'

/** How a finished answer is kept: as the bubbles that its frames make. */
export function toMessages(frames: StreamFrame[]): Pick<AssistantMessage, 'messageType' | 'content' | 'data'>[] {
  const kept: { messageType: string, content: string, data?: AssistantMessage['data'] }[] = []
  for (const { type = '', data = {} } of frames) {
    const { content = '' } = data
    const last = kept.at(-1)
    const isText = last?.messageType === 'delta'
    if (type === 'process') continue
    if (type === 'image') kept.push({ messageType: 'image', content, data: [{ url: content }] })
    else if (type === 'delta' && isText) last.content += content
    else if (type === 'delta') kept.push({ messageType: type, content })
    else {
      const text = isText ? kept.pop()!.content + content : content
      kept.push({ messageType: type, content: text, data: { ...data, content: text } })
    }
  }
  return kept
}
