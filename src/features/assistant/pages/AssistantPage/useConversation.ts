import { computed, inject, onScopeDispose, provide, reactive, ref, shallowRef, type InjectionKey } from 'vue'
import { isCalledOff } from '@/api/request'
import {
  getConversation, getServiceState, leaveBusiness, listConversations, sendTurn, type AssistantMessage, type Choice, type ChoiceParams,
  type SentPicture, type StreamFrame,
} from '@/features/assistant/api/assistant'
import { growAnswer, newBubble, toBubbles, type Answer, type Bubble } from '@/features/assistant/bubbles'
import { toast } from '@/platform/dialogs'
import { now } from '@/platform/now'
import { wait } from '@/platform/timers'
import { store } from '@/store'
import { asItCame } from '@/utils/answer'
import { readDate } from '@/utils/dateTime'
import { findUserPosition } from '@/utils/permissionUtil'

interface Words {
  text: string
  images?: SentPicture[]
  /** What the choice behind them says; typed words leave the latest one as it is. */
  params?: ChoiceParams
  /** A tap on something offered: it has no bubble of its own. */
  isChoice?: boolean
}

interface Turn {
  words: Words
  /** ms */
  startedAt: number
  /** How many bubbles there were before. */
  place: number
  /** What answers an offer, or is said within a business, may be an order, which must not be made twice. */
  mayAct: boolean
  /** The server has begun to answer: it has got the words, though it may keep them only once it is done. */
  isHeard?: boolean
  /** The user hasn't waited for its end. */
  isStopped?: boolean
  answer: Answer
  stop: () => void
}

/** How often a lost answer is asked for while the server is still at it. */
const patience = 10
/** In ms: the phone's clock and the server's may differ by as much. */
const clockSlack = 60_000
/** In ms: by then the server has done what it was asked, or never will. */
const longestTurn = 300_000

/** What the user said last, and how often in a row: a second "确认" isn't the first one. */
function lastSaid(list: { role: string, content?: string }[]) {
  const said = list.filter(({ role }) => role === 'user').map(({ content = '' }) => content.trim())
  return { text: said.at(-1), times: said.length - 1 - said.findLastIndex(text => text !== said.at(-1)) }
}

type Said = ReturnType<typeof lastSaid>
const hasSaid = (known: AssistantMessage[], { text, times }: Said) => {
  const there = lastSaid(known)
  return there.text === text && there.times >= times
}

/**
 * Turns whose end nobody has waited for, by their conversations. The server may still be at them, and have kept nothing yet: who
 * comes back would be offered the same order again.
 */
const left = new Map<string, Turn & { said: Said }>()

/** One conversation at a time, and the turn that runs in it. Whatever comes for another one is left alone. */
export function useConversation() {
  const messages = ref<Bubble[]>([])
  const input = reactive({ text: '', images: [] as SentPicture[] })
  /** The guide to services has its own talk. */
  const isGuide = ref(false)
  const deepThinking = ref(false)
  const id = ref('')
  /** The step of the business, and its name while the user is in one. */
  const state = ref('')
  const business = ref('')
  let params: ChoiceParams = {}

  const turn = shallowRef<Turn>()
  /** Its answer was lost. What became of it isn't known before the server has said so. */
  let lost: Turn | undefined
  /** The one that the server is being asked about, for as long as the user waits. */
  const asked = shallowRef<Turn>()
  const isLoading = computed(() => Boolean(turn.value ?? asked.value))

  let locationInfo = {}
  void findUserPosition().then((found) => {
    if (found) locationInfo = { longitude: found.longitude, latitude: found.latitude, addressDetail: found.address ?? '' }
  })

  /** The earlier conversation that is on its way, until the user goes on in the one that shows. */
  let opening = ''

  const ofThis = () => ({ userId: store.userInfo.userId ?? '', conversationId: id.value })

  function endTurn() {
    const ended = turn.value
    turn.value = asked.value = undefined
    ended?.stop()
    ended?.answer.close()
  }

  function leave() {
    const own = turn.value ?? lost
    if (own && id.value) left.set(id.value, { ...own, said: lastSaid(messages.value) })
    if (own && !own.isHeard && !own.isStopped && !own.words.params) giveBack(own)
    endTurn()
    lost = undefined
  }

  function startOver() {
    leave()
    opening = ''
    params = {}
    messages.value = []
    for (const text of [id, state, business]) text.value = ''
  }

  async function askState(isOpening = false) {
    const asked = ofThis()
    const found = asked.conversationId ? await getServiceState(asked).catch(() => undefined) : undefined
    if (id.value !== asked.conversationId || !found) return
    business.value = found.interactiveMode === 'interactive' ? found.serviceName ?? '' : ''
    if (isOpening) state.value = found.serviceState ?? ''
  }

  /** Until it is there, the one that shows stays. Answers whether it shows now. */
  async function open(chosen: string) {
    opening = chosen
    if (chosen === id.value) return true
    const { userId } = ofThis()
    const known = await getConversation({ userId, conversationId: chosen }).catch(() => null)
    if (opening !== chosen) return false
    if (!known) {
      toast(known === null ? '请求失败，请检查网络' : '该会话已不存在')
      return false
    }
    startOver()
    id.value = chosen
    messages.value = toBubbles(known)
    resume(known)
    await askState(true)
    return true
  }

  /** Goes on waiting for what was left here, unless the server has answered it since. */
  function resume(known: AssistantMessage[]) {
    const own = left.get(id.value)
    left.delete(id.value)
    if (!own || now() - own.startedAt > longestTurn) return
    if (hasSaid(known, own.said)) {
      if (known.at(-1)?.role !== 'user') return
      messages.value.pop()
    }
    lost = { ...own, ...show(own.words) }
    void catchUp()
  }

  /** What the user says, and where its answer will stand. */
  function show({ text, images = [], isChoice }: Words) {
    const place = messages.value.length
    messages.value.push(newBubble('user', { content: text, type: isChoice ? 'actionButton' : 'delta', images }))
    return { place, answer: growAnswer(messages.value) }
  }

  /** Says something, unless the assistant is speaking. Answers whether the words have gone out. */
  async function say(words: Words) {
    const { text, images = [], isChoice } = words
    if (isLoading.value || !(text.trim() || images.length)) return false
    opening = ''
    // Who has stopped an answer goes on at once, unless they say the same again.
    if (lost?.isStopped && lost.words.text !== text) lost = undefined
    if (lost && !await catchUp(true)) return false
    params = words.params ?? params

    const mayAct = Boolean(isChoice || words.params || business.value)
    const own: Turn = { words, startedAt: now(), mayAct, ...show(words), stop: () => {} }
    turn.value = own
    void run(own)
    return true
  }

  async function run(own: Turn) {
    const { text, images } = own.words
    const isRunning = () => turn.value === own
    function hear(frame: StreamFrame) {
      if (!isRunning()) return
      own.isHeard = true
      id.value = frame.conversationId || id.value
      state.value = frame.currentState || state.value
      own.answer.hear(frame)
    }
    try {
      const stream = sendTurn({
        ...ofThis(), enableThinking: deepThinking.value, content: text, params, locationInfo,
        ...(state.value && { currentState: state.value }),
        ...(store.currentHouse.houseId && { houseInfo: asItCame(store.currentHouse) }),
        ...(images?.length && { images }),
      }, isGuide.value, hear)
      own.stop = stream.stop
      await stream.ended
      if (!isRunning()) return
      endTurn()
      if (isGuide.value && own.answer.isEmpty()) messages.value.pop()
      void askState()
    } catch (error) {
      if (!isRunning()) return
      console.warn('AI API Error:', (error as Error).message)
      endTurn()
      lost = own
      void catchUp()
    }
  }

  const hasArrived = (known: AssistantMessage[]) => hasSaid(known, lastSaid(messages.value))

  /** A conversation that began with this turn has no id here yet. */
  async function findBegun({ startedAt }: Turn) {
    const known = await listConversations({ userId: ofThis().userId, ...(isGuide.value && { agentType: 'convenience' }) })
    return known.find(({ lastMessageAt }) => readDate(lastMessageAt).valueOf() > startedAt - clockSlack)?.id ?? ''
  }

  async function askServer(own: Turn) {
    const conversationId = id.value || await findBegun(own)
    const known = conversationId ? await getConversation({ ...ofThis(), conversationId }) ?? [] : []
    if (asked.value === own && hasArrived(known)) id.value = conversationId
    return known
  }

  /** What the server has of the conversation, however long it doesn't answer. What it is still at, it hasn't kept yet. */
  async function waitForServer(own: Turn) {
    own.answer.hear({ type: 'process', data: { content: '网络不稳定，正在确认消息是否送达' } })
    for (let missing = own.mayAct ? patience : 2, answering = patience; asked.value === own; await wait(2000)) {
      // Without a session nobody would ever learn it.
      const known = await askServer(own).catch(error => void (isCalledOff(error) && asked.value === own && stop()))
      const isKept = known && hasArrived(known)
      if (isKept && known.at(-1)?.role !== 'user') answering = 0
      else if (isKept || (known && own.isHeard)) answering--
      else if (known) missing--
      if (known && (!missing || !answering)) return known
    }
  }

  /**
   * Looks what became of a turn whose answer was lost: the server may have acted on it. What it has answered shows, what
   * hasn't arrived is taken back. Answers whether the user can go on as if nothing had happened.
   */
  async function catchUp(isGoingOn = false) {
    const own = asked.value = lost!
    const known = await waitForServer(own)
    if (!known || asked.value !== own) return false
    asked.value = lost = undefined
    own.answer.hear({ type: 'process' })
    if (!hasArrived(known)) {
      if (own.isHeard) {
        giveBack(own)
        return true
      }
      if (!isGoingOn) toast('AI响应失败，请稍后重试')
      takeBack(own)
      return isGoingOn
    }
    if (input.text === own.words.text) Object.assign(input, { text: '', images: [] })
    if (known.at(-1)?.role !== 'assistant') return true
    messages.value = toBubbles(known, messages.value)
    void askState(true)
    return false
  }

  /** Nothing typed is lost, unless something else has been typed since. */
  function giveBack({ words: { text, images = [], isChoice } }: Turn) {
    if (!isChoice && !input.text) Object.assign(input, { text, images })
  }

  function takeBack(own: Turn) {
    giveBack(own)
    if (own.words.isChoice || input.text === own.words.text) messages.value.splice(own.place)
  }

  /** What is lost stays so: the server is asked about it before anything else is said. */
  function stop() {
    const stopped = turn.value ?? asked.value
    if (!stopped) return
    if (stopped === asked.value) giveBack(stopped)
    else if (stopped.mayAct) lost = Object.assign(stopped, { isStopped: true })
    endTurn()
    stopped.answer.say('...对话已停止！')
    stopped.answer.close()
  }

  onScopeDispose(leave)

  return {
    messages, input, isGuide, deepThinking, id, state, business, isLoading, ofThis, startOver, open, say, stop,

    /** What is in the input stays there until it has gone out. */
    async sendInput() {
      const { text, images } = input
      if (await say({ text, images }) && input.text === text) Object.assign(input, { text: '', images: [] })
    },

    /** Answers with something that the assistant has offered. */
    choose({ params, displayName, name, label }: Choice) {
      const { content, selectedFieldData } = params ?? {}
      const text = String(content || displayName || name || label || '')
      return say({ text, params: content ? { selectedFieldData: selectedFieldData ?? {} } : params ?? {}, isChoice: true })
    },

    /** Answers with what a picker has found: the user says it, and the fields go along. */
    pick: (text: string, selectedFieldData: Record<string, unknown> = {}) => say({ text, params: { ...params, selectedFieldData } }),

    confirm: (text = '确认') => say({ text, isChoice: true }),

    async exitBusiness() {
      const asked = ofThis()
      const left = await leaveBusiness(asked).catch(() => false)
      if (!left || id.value !== asked.conversationId) return toast('请求失败，请检查网络')
      messages.value.push(newBubble('assistant', { content: '您已退出当前业务！', endsOffers: true }))
      state.value = ''
      void askState()
    },
  }
}

export type Conversation = ReturnType<typeof useConversation> & { payOrder: (orderId: string, amount: number) => Promise<unknown> }
const key: InjectionKey<Conversation> = Symbol('conversation')

/** For everything in the page that answers the assistant. */
export const provideConversation = (conversation: Conversation) => provide(key, conversation)
export const useAssistant = () => inject(key)!
