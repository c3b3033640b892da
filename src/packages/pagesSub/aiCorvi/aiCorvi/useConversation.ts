import { computed, inject, onScopeDispose, provide, reactive, ref, shallowRef, type InjectionKey } from 'vue'
import {
  getConversation, getServiceState, leaveBusiness, sendTurn, type AssistantMessage, type Choice, type ChoiceParams,
  type SentPicture, type StreamFrame,
} from '@/api/assistant'
import { toast } from '@/platform/dialogs'
import { onNetworkChange } from '@/platform/network'
import { wait } from '@/platform/timers'
import { growAnswer, newBubble, toBubbles, type Answer, type Bubble } from '@/services/assistant/bubbles'
import { store } from '@/store'
import { startLocation } from '@/utils/permissionUtil'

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
  /** How many bubbles there were before. */
  place: number
  answer: Answer
  stop: () => void
}

/** How often a lost answer is asked for while the server is still at it. */
const patience = 10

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
  /** Its answer was lost; the server may know more. */
  let lost: Turn | undefined
  const isCatchingUp = ref(false)
  const isLoading = computed(() => Boolean(turn.value) || isCatchingUp.value)

  let locationInfo = {}
  void startLocation().then((found) => {
    if (found) locationInfo = { longitude: found.longitude, latitude: found.latitude, addressDetail: found.address ?? '' }
  })

  const ofThis = () => ({ userId: store.userInfo.userId ?? '', conversationId: id.value })

  function endTurn() {
    const ended = turn.value
    turn.value = undefined
    ended?.stop()
    ended?.answer.close()
  }

  function startOver() {
    endTurn()
    lost = undefined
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

  async function open(chosen: string) {
    if (chosen === id.value) return
    startOver()
    id.value = chosen
    const isOpen = () => id.value === chosen && !messages.value.length
    try {
      const known = await getConversation(ofThis())
      if (!isOpen()) return
      if (!known) return startOver()
      messages.value = toBubbles(known, messages.value)
      await askState(true)
    } catch {
      toast('请求失败，请检查网络')
      if (isOpen()) startOver()
    }
  }

  /** Says something, unless the assistant is speaking. Answers whether the words have gone out. */
  async function say(words: Words) {
    const { text, images = [], isChoice } = words
    if (isLoading.value || !(text.trim() || images.length)) return false
    if (lost && !await catchUp()) return false
    params = words.params ?? params

    const place = messages.value.length
    messages.value.push(newBubble('user', { content: text, type: isChoice ? 'actionButton' : 'delta', images }))
    const own: Turn = { words, place, answer: growAnswer(messages.value), stop: () => {} }
    turn.value = own
    void run(own)
    return true
  }

  async function run(own: Turn) {
    const { text, images } = own.words
    const isRunning = () => turn.value === own
    function hear(frame: StreamFrame) {
      if (!isRunning()) return
      id.value = frame.conversationId || id.value
      state.value = frame.currentState || state.value
      own.answer.hear(frame)
    }
    try {
      const stream = sendTurn({
        ...ofThis(), enableThinking: deepThinking.value, content: text, params, locationInfo,
        ...(state.value && { currentState: state.value }),
        ...(store.currentHouse.houseId && { houseInfo: store.currentHouse }),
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
      console.warn('at pagesSub/aiCorvi: AI API Error:', (error as Error).message)
      endTurn()
      lost = own
      void catchUp()
    }
  }

  const spoken = (list: { role: string }[]) => list.filter(({ role }) => role === 'user').length
  const hasArrived = (known: AssistantMessage[]) => spoken(known) >= spoken(messages.value)

  /** What the server has of the conversation, once it has answered: a long answer is kept when it is whole. */
  async function askServer(own: Turn) {
    for (let left = patience; ; left--) {
      const known = id.value ? await getConversation(ofThis()).then(list => list ?? [], () => undefined) : []
      const isAnswering = known && hasArrived(known) && known.at(-1)?.role === 'user'
      if (!isAnswering || !left || lost !== own) return known
      await wait(2000)
    }
  }

  /**
   * Looks what became of a turn whose answer was lost: the server may have acted on it. What it has answered shows, what
   * hasn't arrived is taken back. Answers whether the user can go on as if nothing had happened.
   */
  async function catchUp() {
    const own = lost!
    isCatchingUp.value = true
    const known = await askServer(own).finally(() => (isCatchingUp.value = false))
    if (lost !== own) return false
    if (!known) {
      toast('AI响应失败，请稍后重试')
      giveBack(own)
      return false
    }
    lost = undefined
    if (!hasArrived(known)) {
      takeBack(own)
      return false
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
    toast('AI响应失败，请稍后重试')
    giveBack(own)
    if (own.words.isChoice || input.text === own.words.text) messages.value.splice(own.place)
  }

  onNetworkChange(connected => void (connected && lost && !isCatchingUp.value && catchUp()))
  onScopeDispose(endTurn)

  return {
    messages, input, isGuide, deepThinking, id, state, business, isLoading, ofThis, startOver, open, say,

    /** What is in the input stays there until it has gone out. */
    async sendInput() {
      const { text, images } = input
      if (await say({ text, images }) && input.text === text) Object.assign(input, { text: '', images: [] })
    },

    stop() {
      lost = undefined
      if (!turn.value) return
      turn.value.answer.say('...对话已停止！')
      endTurn()
      toast({ text: '对话已停止', duration: 1500 })
    },

    /** Answers with something that the assistant has offered. */
    choose({ params = {}, displayName, name, label }: Choice) {
      const { content, selectedFieldData = {} } = params
      return say({ text: content || displayName || name || label || '', params: content ? { selectedFieldData } : params, isChoice: true })
    },

    /** Answers with what a picker has found: the user says it, and the fields go along. */
    pick: (text: string, selectedFieldData: Record<string, unknown> = {}) => say({ text, params: { ...params, selectedFieldData } }),

    confirm: (text = '确认') => say({ text, isChoice: true }),

    async exitBusiness() {
      const asked = ofThis()
      const left = await leaveBusiness(asked).catch(() => false)
      if (!left || id.value !== asked.conversationId) return toast('请求失败，请检查网络')
      messages.value.push(newBubble('assistant', { content: '您已退出当前业务！' }))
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
