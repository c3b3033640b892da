/** The bubbles of a conversation: those that the server has kept, and those that grow while an answer comes. */
import dayjs from '@/platform/dayjs'
import type { AssistantMessage, MessageData, SentPicture, StreamFrame } from './api/assistant'
import { asList } from '@/utils/shapes'
import { readData } from './readData'

export interface Bubble extends MessageData {
  /** In this list, whatever id the server gives it. */
  key: number
  /** Missing until the server has told it. */
  id?: string
  role: 'user' | 'assistant'
  /** "delta", "text", "textOptions", "widget", "process", "image", "imageText"; the user's also "actionButton", a choice. */
  type: string
  content: string
  reasoningContent?: string
  /** What the assistant is doing right now. */
  processContent?: string
  createdAt?: string
  isStreaming?: boolean
  images?: (SentPicture | { url: string })[]
  /** All that the server sent for a service card. */
  cardData?: object
  /** The user has left what was offered until then. */
  endsOffers?: boolean
}

let count = 0

export const newBubble = (role: Bubble['role'], more: Partial<Bubble> = {}): Bubble =>
  ({ key: ++count, role, type: 'delta', content: '', createdAt: dayjs().toISOString(), ...more })

/** A choice is a row only in the guide, which shows it as the user's words. */
export const isRow = ({ type }: Bubble, isGuide = false) => isGuide || type !== 'actionButton'

/** Whether it holds anything for its reader: words, pictures, a card or a choice. */
export const saysAnything = ({ content, reasoningContent, images, cardData, actionType }: Bubble) =>
  Boolean(content || reasoningContent || images?.length || cardData || actionType)

const picturesIn = (list: unknown) => asList<{ url: string }>(list).filter(({ url }) => typeof url === 'string')

const extrasOf = ({ title, actionType, actionOptions, fieldOptions, fieldConfig, disableInputText, cardType, interaction }: MessageData) =>
  ({ title, actionType, actionOptions, fieldOptions, fieldConfig, disableInputText, cardType, interaction })

const givenIn = (record: object) => Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined))

/** A message from the server. What its data says counts; where that is silent, what the message says itself. */
export function toBubble({ data, messageType, content, images, ...message }: AssistantMessage): Bubble {
  const pictures = Array.isArray(data) ? picturesIn(data) : undefined
  const own = readData(message)
  const said = pictures || !data ? undefined : readData(data)
  const extras = said && { ...said, interaction: said.interaction?.defaultPrompt ? said.interaction : own.interaction }
  return newBubble(message.role, {
    createdAt: undefined, ...message, type: messageType, ...extrasOf(own),
    // A picture may come with its address only.
    images: pictures ?? (images && picturesIn(images)) ?? (messageType === 'image' && content ? [{ url: content }] : undefined),
    content: messageType === 'image' ? '' : String(extras?.content ?? content ?? ''),
    ...(extras && { ...givenIn(extrasOf(extras)), cardData: extras }),
  })
}

/** A conversation as the server has it. What shows already stays in its place, with what its reader has begun to choose. */
export const toBubbles = (known: AssistantMessage[], shown: Bubble[] = []) => known.map((message, index) => {
  const bubble = toBubble(message)
  const { key, role, content, createdAt } = shown[index] ?? {}
  const isShown = key && role === bubble.role && content === bubble.content
  return isShown ? { ...bubble, key, createdAt: bubble.createdAt ?? createdAt } : bubble
})

/** Puts an answer together from its frames, at the end of the list. Text after a card begins a new bubble, and so does a second card. */
export function growAnswer(messages: Bubble[]) {
  const add = () => {
    messages.push(newBubble('assistant', { isStreaming: true }))
    return messages.at(-1)!
  }
  let bubble = add()

  function close() {
    bubble.isStreaming = false
    if (!saysAnything(bubble)) return
    // What the assistant did next has come to nothing.
    bubble.processContent = ''
    if (bubble.type === 'process') bubble.type = 'delta'
  }

  function place(changes: Partial<Bubble>, added = '') {
    if (bubble.cardData) {
      close()
      bubble = add()
    }
    Object.assign(bubble, { processContent: '', ...changes })
    if (!bubble.content.includes(added) || changes.type !== 'widget') bubble.content += added
  }

  const kinds: Record<string, (data: MessageData) => void> = {
    delta: ({ content }) => place({ type: 'delta' }, content),
    text: ({ content }) => content && place({ type: 'text', content }),
    image: ({ content }) => content && place({ type: 'imageText', images: [...bubble.images ?? [], { url: content }] }),
    textOptions: data => place({ type: 'textOptions', ...extrasOf(data) }, data.content),
    widget(data) {
      if (data.cardType) place({ type: 'widget', ...extrasOf(data), cardData: data }, data.content)
      else console.warn('widget消息缺少data或cardType')
    },
    process({ content = '' }) {
      bubble.processContent = content
      // What has come stays in sight.
      if (!saysAnything(bubble)) bubble.type = 'process'
    },
    action: ({ content = '' }) => void (bubble.content += content),
  }

  return {
    close,
    isEmpty: () => !saysAnything(bubble),
    hear({ type = '', data }: StreamFrame) {
      if (Object.hasOwn(kinds, type)) kinds[type](readData(data))
      else if (type) console.warn('未知SSE消息类型:', type)
    },
    /** Adds to what has come. */
    say: (text: string) => void (bubble.content += text),
  }
}
export type Answer = ReturnType<typeof growAnswer>
