/*
 * Keeps a chat in memory, starting from five fixed messages. Sending adds the user's trimmed text
 * at once and a randomly picked reply a second later, while loading earlier ones puts two fixed
 * messages at the top. Both go through one numbering helper, so ids stay distinct within one use
 * of the composable.
 */
import { ref } from 'vue'
import dayjs from '@/platform/dayjs'
import { wait } from '@/platform/timers'

export interface DemoChatMessage {
  id: number
  type: 'other' | 'me'
  content: string
  time: string
}

const samples: Omit<DemoChatMessage, 'id'>[] = [
  { type: 'other', content: '您好，请问这辆自行车还在吗？', time: '10:23' },
  { type: 'me', content: '在的，九成新，孩子长高骑不了了。', time: '10:24' },
  { type: 'other', content: '刹车和链条都正常吗？', time: '10:25' },
  { type: 'me', content: '都正常，上个月刚保养过。', time: '10:26' },
  { type: 'other', content: '那我周末去看看，方便吗？', time: '10:27' },
]
const earlier: Omit<DemoChatMessage, 'id'>[] = [
  { type: 'other', content: '你好，我对您发布的商品很感兴趣', time: '昨天 15:30' },
  { type: 'me', content: '您好，有什么可以帮到您的？', time: '昨天 15:31' },
]
const replies = ['好的，明白了', '我考虑一下', '这个价格还是有点高', '可以发个实物图看看吗？', '什么时候可以交易？']

export function useDemoChat() {
  let count = 0
  // Ids follow the order of creation, not of display: the samples take 1 to 5, and older messages
  // loaded next take 6 and 7 although they stand first.
  const numbered = (messages: typeof samples) => messages.map((message): DemoChatMessage => ({ id: ++count, ...message }))
  const messages = ref(numbered(samples))
  const isLoading = ref(false)

  const add = (type: DemoChatMessage['type'], content: string) =>
    void messages.value.push(...numbered([{ type, content, time: dayjs().format('HH:mm') }]))

  async function send(text: string) {
    add('me', text.trim())
    await wait(1000)
    add('other', replies[Math.floor(Math.random() * replies.length)])
  }

  async function loadEarlier() {
    // Further calls during the 1.5 second wait would each add the same two messages.
    if (isLoading.value) return
    isLoading.value = true
    await wait(1500)
    messages.value.unshift(...numbered(earlier))
    isLoading.value = false
  }

  return { messages, isLoading, send, loadEarlier }
}
