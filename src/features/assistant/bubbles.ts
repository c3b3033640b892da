import dayjs from '@/platform/dayjs'
import type { AssistantMessage, MessageData, SentPicture, StreamFrame } from './api/assistant'
import { asList } from '@/utils/shapes'
import { readData } from './readData'

export interface Bubble extends MessageData {
  /** The key stays the same when the bubble gets its id from the server. */
  key: number
  /** A new bubble has no id until the conversation is loaded again. */
  id?: string
  role: 'user' | 'assistant'
  /** "delta", "text", "textOptions", "widget", "process", "image", "imageText", or "actionButton" for a choice by the user. */
  type: string
  content: string
  reasoningContent?: string
  /** Says what the assistant is doing right now. */
  processContent?: string
  createdAt?: string
  isStreaming?: boolean
  images?: (SentPicture | { url: string })[]
  cardData?: object
  /** True if the message says that the user has ended their task. The orders above it can't be confirmed any more. */
  endsOffers?: boolean
}

let count = 0

export const newBubble = (role: Bubble['role'], more: Partial<Bubble> = {}): Bubble =>
  ({ key: ++count, role, type: 'delta', content: '', createdAt: dayjs().toISOString(), ...more })

export const isVisibleBubble = ({ type }: Bubble, isGuide = false) => isGuide || type !== 'actionButton'

export const hasContent = ({ content, reasoningContent, images, cardData, actionType }: Bubble) =>
  Boolean(content || reasoningContent || images?.length || cardData || actionType)

const picturesIn = (list: unknown) => asList<{ url: string }>(list).filter(({ url }) => typeof url === 'string')

const extrasOf = ({ title, actionType, actionOptions, fieldOptions, fieldConfig, disableInputText, cardType, interaction }: MessageData) =>
  ({ title, actionType, actionOptions, fieldOptions, fieldConfig, disableInputText, cardType, interaction })

const withoutMissing = (record: object) => Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined))

/** The fields in `data` replace those of the message. */
export function toBubble({ data, messageType, content, images, ...message }: AssistantMessage): Bubble {
  const pictures = Array.isArray(data) ? picturesIn(data) : undefined
  const outerFields = readData(message)
  const innerFields = pictures || !data ? undefined : readData(data)
  const cardData = innerFields && {
    ...innerFields, interaction: innerFields.interaction?.defaultPrompt ? innerFields.interaction : outerFields.interaction,
  }
  return newBubble(message.role, {
    createdAt: undefined, ...message, type: messageType, ...extrasOf(outerFields),
    // In some messages with a picture, `content` is the address of the picture.
    images: pictures ?? (images && picturesIn(images)) ?? (messageType === 'image' && content ? [{ url: content }] : undefined),
    content: messageType === 'image' ? '' : String(cardData?.content ?? content ?? ''),
    ...(cardData && { ...withoutMissing(extrasOf(cardData)), cardData }),
  })
}

/** Bubbles on the page keep their keys, so that the user's entries in a card stay. */
export const toBubbles = (stored: AssistantMessage[], shown: Bubble[] = []) => stored.map((message, index) => {
  const bubble = toBubble(message)
  const { key, role, content, createdAt } = shown[index] ?? {}
  const isShown = key && role === bubble.role && content === bubble.content
  return isShown ? { ...bubble, key, createdAt: bubble.createdAt ?? createdAt } : bubble
})

/** Builds the assistant's answer from the pieces that arrive. Text after a card goes into a new bubble. */
export function growAnswer(messages: Bubble[]) {
  const addBubble = () => {
    messages.push(newBubble('assistant', { isStreaming: true }))
    return messages.at(-1)!
  }
  let bubble = addBubble()

  function close() {
    bubble.isStreaming = false
    if (!hasContent(bubble)) return
    bubble.processContent = ''
    if (bubble.type === 'process') bubble.type = 'delta'
  }

  function addContent(changes: Partial<Bubble>, added = '') {
    if (bubble.cardData) {
      close()
      bubble = addBubble()
    }
    Object.assign(bubble, { processContent: '', ...changes })
    if (!bubble.content.includes(added) || changes.type !== 'widget') bubble.content += added
  }

  const kinds: Record<string, (data: MessageData) => void> = {
    delta: ({ content }) => addContent({ type: 'delta' }, content),
    text: ({ content }) => content && addContent({ type: 'text', content }),
    image: ({ content }) => content && addContent({ type: 'imageText', images: [...bubble.images ?? [], { url: content }] }),
    textOptions: data => addContent({ type: 'textOptions', ...extrasOf(data) }, data.content),
    widget(data) {
      if (data.cardType) addContent({ type: 'widget', ...extrasOf(data), cardData: data }, data.content)
      else console.warn('widget消息缺少data或cardType')
    },
    process({ content = '' }) {
      bubble.processContent = content
      // The type "process" is only for a bubble that has no content yet.
      if (!hasContent(bubble)) bubble.type = 'process'
    },
    action: ({ content = '' }) => void (bubble.content += content),
  }

  return {
    close,
    isEmpty: () => !hasContent(bubble),
    addFrame({ type = '', data }: StreamFrame) {
      if (Object.hasOwn(kinds, type)) kinds[type](readData(data))
      else if (type) console.warn('未知SSE消息类型:', type)
    },
    addText: (text: string) => void (bubble.content += text),
  }
}
export type Answer = ReturnType<typeof growAnswer>
