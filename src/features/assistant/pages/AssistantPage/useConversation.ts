/** The user's conversation with the assistant: its messages, and what the user sends. */
import { inject, onScopeDispose, provide, reactive, ref, type InjectionKey } from 'vue'
import {
  getConversation, getServiceState, leaveBusiness, listConversations, sendTurn, type AssistantMessage, type Choice, type ChoiceParams,
  type SentPicture, type StreamFrame,
} from '@/features/assistant/api/assistant'
import { growAnswer, newBubble, toBubbles, type Answer, type Bubble } from '@/features/assistant/bubbles'
import { toast } from '@/platform/dialogs'
import { now } from '@/platform/now'
import { store } from '@/store'
import { getOriginal } from '@/utils/answer'
import { readDate } from '@/utils/dateTime'
import { findUserPosition } from '@/utils/permissionUtil'
import { isSameValue } from '@/utils/sameValue'
import { findLastWords, findLostAnswer, isOld, isStored, type SentMessage } from './lostAnswer'

interface Words {
  text: string
  images?: SentPicture[]
  /** The fields of a choice. If the user types words instead, the app sends the fields of their latest choice. */
  params?: ChoiceParams
  isChoice?: boolean
}

interface Turn extends SentMessage {
  words: Words
  /** The key of the bubble with the user's words. */
  key: number
  isStopped?: boolean
  /** True once the app looks for the answer on the server. */
  isLost?: boolean
  answer: Answer
  stop: () => void
}

/** In ms. The clocks of the phone and of the server may differ by this much. */
const clockSlack = 60_000

/** The unfinished turns of conversations that the user has left. The key is the conversation's id. */
const leftTurns = new Map<string, Turn>()

export function useConversation() {
  const messages = ref<Bubble[]>([])
  const input = reactive({ text: '', images: [] as SentPicture[] })
  /** True while the user is in the guide to services. */
  const isGuide = ref(false)
  const deepThinking = ref(false)
  const id = ref('')
  const state = ref('')
  const business = ref('')
  let params: ChoiceParams = {}

  /** The latest turn, until the app knows its result. */
  let openTurn: Turn | undefined
  /** True while the app waits for the answer of `openTurn`. */
  const isLoading = ref(false)
  const isAwaited = (turn: Turn) => isLoading.value && turn === openTurn

  let locationInfo = {}
  void findUserPosition({ withoutTap: true }).then((found) => {
    if (found) locationInfo = { longitude: found.longitude, latitude: found.latitude, addressDetail: found.address ?? '' }
  })

  /** The id of the conversation that is opening. It becomes empty if the user sends something before it has opened. */
  let openingId = ''

  const currentIds = () => ({ userId: store.userInfo.userId ?? '', conversationId: id.value })

  function closeAnswer() {
    isLoading.value = false
    openTurn?.stop()
    openTurn?.answer.close()
  }

  function leaveConversation() {
    const turn = openTurn
    if (turn && id.value) leftTurns.set(id.value, turn)
    // Typed words that may not have arrived go back into the input.
    if (turn && isShown(turn) && !turn.isHeard && !turn.isStopped && !turn.words.params) returnToInput(turn)
    closeAnswer()
    openTurn = undefined
  }

  function startOver() {
    leaveConversation()
    openingId = ''
    params = {}
    messages.value = []
    for (const text of [id, state, business]) text.value = ''
  }

  async function loadState(withStep = false) {
    const ids = currentIds()
    const found = ids.conversationId ? await getServiceState(ids).catch(() => undefined) : undefined
    if (id.value !== ids.conversationId || !found) return
    business.value = found.interactiveMode === 'interactive' ? found.serviceName ?? '' : ''
    if (withStep) state.value = found.serviceState ?? ''
  }

  async function openConversation(chosenId: string) {
    openingId = chosenId
    if (chosenId === id.value) return true
    const { userId } = currentIds()
    const stored = await getConversation({ userId, conversationId: chosenId }).catch(() => null)
    if (openingId !== chosenId) return false
    if (!stored) {
      // `null` means that the call has failed, and `undefined` that the server has no such conversation.
      toast(stored === null ? '请求失败，请检查网络' : '该会话已不存在')
      return false
    }
    startOver()
    id.value = chosenId
    messages.value = toBubbles(stored)
    resumeTurn(stored)
    await loadState(true)
    return true
  }

  /** Waits for the answer that was incomplete when the user left this conversation. */
  function resumeTurn(stored: AssistantMessage[]) {
    const turn = leftTurns.get(id.value)
    leftTurns.delete(id.value)
    if (!turn || isOld(turn)) return
    if (isStored(turn, stored)) {
      if (stored.at(-1)?.role !== 'user') return
      // Removes the user's words, because `addBubbles` adds them again.
      messages.value.pop()
    }
    void settleLostTurn({ ...turn, ...addBubbles(turn.words) })
  }

  function addBubbles({ text, images = [], isChoice }: Words) {
    const bubble = newBubble('user', { content: text, type: isChoice ? 'actionButton' : 'delta', images })
    messages.value.push(bubble)
    return { key: bubble.key, lastWords: findLastWords(messages.value), answer: growAnswer(messages.value) }
  }

  const placeOf = (turn: Turn) => messages.value.findIndex(({ key }) => key === turn.key)
  const isShown = (turn: Turn) => placeOf(turn) >= 0

  async function sendWords(words: Words) {
    const { text, images = [], isChoice } = words
    if (isLoading.value || !(text.trim() || images.length)) return false
    openingId = ''
    if (openTurn?.isStopped && openTurn.words.text !== text) openTurn = undefined
    if (openTurn && !await settleLostTurn(openTurn, true)) return false
    params = words.params ?? params

    const mayAct = Boolean(isChoice || words.params || business.value)
    void runTurn({ words, startedAt: now(), mayAct, ...addBubbles(words), stop: () => {} })
    return true
  }

  async function runTurn(turn: Turn) {
    openTurn = turn
    isLoading.value = true
    const { text, images } = turn.words
    function onFrame(frame: StreamFrame) {
      if (!isAwaited(turn)) return
      turn.isHeard = true
      id.value = frame.conversationId || id.value
      state.value = frame.currentState || state.value
      turn.answer.addFrame(frame)
    }
    try {
      const stream = sendTurn({
        ...currentIds(), enableThinking: deepThinking.value, content: text, params, locationInfo,
        ...(state.value && { currentState: state.value }),
        ...(store.currentHouse.houseId && { houseInfo: getOriginal(store.currentHouse) }),
        ...(images?.length && { images }),
      }, isGuide.value, onFrame)
      turn.stop = stream.stop
      await stream.ended
      if (!isAwaited(turn)) return
      closeAnswer()
      openTurn = undefined
      if (isGuide.value && turn.answer.isEmpty()) messages.value.pop()
      void loadState()
    } catch (error) {
      if (!isAwaited(turn)) return
      console.warn('AI API Error:', (error as Error).message)
      closeAnswer()
      void settleLostTurn(turn)
    }
  }

  /** Finds the id of a new conversation in the list, because the answer with the id got lost. */
  async function findNewConversation({ startedAt }: Turn) {
    const listed = await listConversations({ userId: currentIds().userId, ...(isGuide.value && { agentType: 'convenience' }) })
    return listed.find(({ lastMessageAt }) => readDate(lastMessageAt).valueOf() > startedAt - clockSlack)?.id ?? ''
  }

  async function loadMessages(turn: Turn) {
    const conversationId = id.value || await findNewConversation(turn)
    const stored = conversationId ? await getConversation({ ...currentIds(), conversationId }) ?? [] : []
    if (isAwaited(turn) && isStored(turn, stored)) id.value = conversationId
    return stored
  }

  /** Returns whether the user's next words can be sent. */
  async function settleLostTurn(lostTurn: Turn, hasNextWords = false) {
    // The copy ends an earlier search for the same turn, which may still wait for the network.
    const turn = openTurn = { ...lostTurn, isLost: true }
    const wasShown = isShown(turn)
    if (!wasShown) Object.assign(turn, addBubbles(turn.words))
    isLoading.value = true
    turn.answer.addFrame({ type: 'process', data: { content: '网络不稳定，正在确认消息是否送达' } })
    const isSought = () => isAwaited(turn)
    const canFollowUnseen = hasNextWords && !turn.mayAct
    const stored = await findLostAnswer(turn, { loadMessages: () => loadMessages(turn), isSought, endsEarly: canFollowUnseen })
      .catch(() => void (isSought() && stop())) // The user is no longer signed in.
    if (stored === undefined || !isSought()) return false
    turn.answer.addFrame({ type: 'process' })
    closeAnswer()
    // A server that doesn't answer may have placed an order. So the app looks again before it sends the user's next words.
    if (stored || canFollowUnseen) openTurn = undefined
    if (!stored || !isStored(turn, stored)) {
      const canFollow = hasNextWords && !openTurn
      if (!canFollow && !(stored && turn.isHeard)) toast('AI响应失败，请稍后重试')
      takeBack(turn, wasShown)
      return canFollow
    }
    // The words have arrived, so the user needn't send them again.
    if (isInInput(turn.words)) Object.assign(input, { text: '', images: [] })
    if (stored.at(-1)?.role !== 'assistant') return true
    messages.value = toBubbles(stored, messages.value)
    void loadState(true)
    return false
  }

  const isInInput = ({ text, images }: Words) => input.text === text && isSameValue(input.images, images)

  function returnToInput({ words: { text, images = [], isChoice } }: Turn) {
    if (!isChoice && !input.text && !input.images.length) Object.assign(input, { text, images })
  }

  /** The user can then send the words or make the choice again. */
  function takeBack(turn: Turn, wasShown: boolean) {
    if (wasShown) returnToInput(turn)
    const hasAnswer = turn.isHeard && !turn.answer.isEmpty()
    if (!wasShown || (!hasAnswer && (turn.words.isChoice || isInInput(turn.words)))) messages.value.splice(placeOf(turn))
  }

  function stop() {
    if (!openTurn || !isLoading.value) return
    openTurn.answer.addText('...对话已停止！')
    closeAnswer()
    if (openTurn.isLost) returnToInput(openTurn)
    else if (openTurn.mayAct) openTurn.isStopped = true
    else openTurn = undefined
    toast({ text: '对话已停止', duration: 1500 })
  }

  onScopeDispose(leaveConversation)

  return {
    messages, input, isGuide, deepThinking, id, state, business, isLoading, currentIds, startOver, openConversation, sendWords, stop,

    async sendInput() {
      const { text, images } = input
      if (!await sendWords({ text, images })) return
      // The user may have typed or added something meanwhile.
      if (input.text === text) input.text = ''
      input.images = input.images.filter(picture => !images.includes(picture))
    },

    sendChoice({ params, displayName, name, label }: Choice) {
      const { content, selectedFieldData } = params ?? {}
      const text = String(content || displayName || name || label || '')
      return sendWords({ text, params: content ? { selectedFieldData: selectedFieldData ?? {} } : params ?? {}, isChoice: true })
    },

    sendPicked: (text: string, selectedFieldData: Record<string, unknown> = {}) =>
      sendWords({ text, params: { ...params, selectedFieldData } }),

    sendConfirmation: () => sendWords({ text: '确认', isChoice: true }),

    async exitBusiness() {
      const ids = currentIds()
      const hasLeft = await leaveBusiness(ids).catch(() => false)
      if (id.value !== ids.conversationId) return
      if (!hasLeft) return toast('请求失败，请检查网络')
      messages.value.push(newBubble('assistant', { content: '您已退出当前业务！', endsOffers: true }))
      state.value = ''
      void loadState()
    },
  }
}

export type Conversation = ReturnType<typeof useConversation> & { payOrder: (orderId: string, amount: number) => Promise<unknown> }
const key: InjectionKey<Conversation> = Symbol('conversation')

export const provideConversation = (conversation: Conversation) => provide(key, conversation)
export const useAssistant = () => inject(key)!
