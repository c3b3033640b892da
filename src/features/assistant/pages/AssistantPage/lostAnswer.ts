/** Looks for a lost answer on the server, and decides how often and for how long. */
import { isCancelledCall } from '@/api/failures'
import { getNavigationConfig } from '@/api/pageAccess'
import type { AssistantMessage } from '@/features/assistant/api/assistant'
import type { HttpFailure } from '@/platform/http'
import { awaitReturn, isServerLost } from '@/platform/network'
import { now } from '@/platform/now'
import { wait } from '@/platform/timers'

export interface SentMessage {
  /** In ms. */
  startedAt: number
  lastWords: ReturnType<typeof findLastWords>
  /** True if the assistant may place an order because of this message. */
  mayAct: boolean
  /** True if the server has received the message. */
  isHeard?: boolean
}

/** Also counts repetitions, because a second "确认" must not be taken for the first. */
export function findLastWords(list: { role: string, content?: string }[]) {
  const texts = list.filter(({ role }) => role === 'user').map(({ content = '' }) => content.trim())
  const latest = texts.at(-1)
  return { text: latest, times: texts.length - 1 - texts.findLastIndex(text => text !== latest) }
}

/** Returns whether the stored messages end with this one or its answer. */
export function isStored({ lastWords }: SentMessage, stored: AssistantMessage[]) {
  const { text, times } = findLastWords(stored)
  return text === lastWords.text && times >= lastWords.times
}

/** In ms. If the server hasn't stored a message after this time, it never will. */
const longestTurn = 300_000
export const isOld = ({ startedAt }: SentMessage) => now() - startedAt > longestTurn

/** The app loads the messages at most this many times, because the server may still be writing the answer. */
const mostChecks = 10

interface Search {
  loadMessages: () => Promise<AssistantMessage[]>
  /** Returns false as soon as the user has stopped waiting. */
  isSought: () => boolean
  /** True if two failures are enough, because the user can go on without the answer. */
  endsEarly: boolean
}

/**
 * Returns the stored messages, with or without the answer. Returns null if the server doesn't answer, and nothing if the user has stopped
 * waiting. Rejects if the user is no longer signed in.
 */
export async function findLostAnswer(message: SentMessage, { loadMessages, isSought, endsEarly }: Search) {
  const mostFailures = endsEarly ? 2 : mostChecks
  // Two checks are enough for words that can't place an order, since it does no harm to send them twice. They are also enough if the
  // server has had time to store the words.
  let checksForWords = message.mayAct && !isOld(message) ? mostChecks : 2
  let checksForAnswer = mostChecks
  // The lost answer is the first failure.
  let failures = 1
  for (; isSought(); await wait(2000)) {
    let lossReason = ''
    const stored = await loadMessages().catch((error) => {
      if (isCancelledCall(error)) throw error // Every further call would fail too.
      lossReason = (error as Partial<HttpFailure>).errMsg ?? ''
    })
    if (!stored) {
      // A timeout takes a minute, so two of them are enough.
      failures += lossReason.endsWith('timeout') ? mostChecks / 2 : 1
      const isLast = failures > mostFailures
      // Without any answer, the network may be to blame. A call to the app's main server shows whether it is.
      if (lossReason && isLast) await getNavigationConfig().catch(() => {})
      const hadOutage = lossReason && failures > 1 && isServerLost() && await awaitReturn()
      if (hadOutage) failures = 0
      else if (isLast) return null
      continue
    }
    failures = 0
    const hasWords = isStored(message, stored)
    if (hasWords && stored.at(-1)?.role !== 'user') return stored
    if (hasWords || message.isHeard) checksForAnswer--
    else checksForWords--
    if (!checksForWords || !checksForAnswer) return stored
  }
}
