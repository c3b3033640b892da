/** Finds out what the user wants. Then it begins a new road, or goes on with the current one. */
import { aboutPictures, humanServiceAnswer, findFixedAnswer, fallbackAnswer } from './answers.ts'
import { awaitPayment, bookService, findServices } from './bookService.ts'
import { announceVisit, bookHall, inviteVisitor, reportRepair, showHall } from './community.ts'
import { reasonOf, say, type Answer, type Flow, type UserInput, type FlowContext } from './flow.ts'

/** The current road of a conversation. */
export interface Business {
  name: string
  flow: Flow
  state: string
}

const flows: [name: string, pattern: RegExp, begin: (talk: FlowContext, wish: string) => Flow][] = [
  ['场地预约', /礼堂|场地|活动室|会议室|排练/, bookHall],
  ['访客邀请', /邀请|(朋友|亲戚|客人|访客).*来/, inviteVisitor],
  ['访客登记', /拜访|串门|访客登记|去.*(朋友|邻居)家/, announceVisit],
  ['物业报修', /报修|物业.*修/, reportRepair],
]

async function begin(talk: FlowContext, { text, data }: UserInput): Promise<{ answer: Answer } | Omit<Business, 'state'>> {
  // The user has tapped the card of an earlier order.
  if (data.orderId) return { name: '上门服务', flow: awaitPayment(talk, data.orderId, text) }
  if (/(看|有).*(照片|图片|样子)/.test(text) && /礼堂|场地/.test(text)) return { answer: await showHall(talk) }
  const [name, , start] = flows.find(([, pattern]) => pattern.test(text)) ?? []
  if (name) return { name, flow: start!(talk, text) }
  const known = findFixedAnswer(text)
  if (known) return { answer: { frames: [say(known)] } }
  const services = await findServices(talk, text)
  if (services.length) return { name: '上门服务', flow: bookService(talk, services) }
  return { answer: talk.request.images?.length ? aboutPictures(talk) : fallbackAnswer() }
}

/** Returns the assistant's answer to the user's words, and the road on which the conversation goes on. */
export async function answer(talk: FlowContext, said: UserInput, business?: Business): Promise<{ answer: Answer, business?: Business }> {
  const { text } = said
  if (/人工/.test(text)) return { answer: humanServiceAnswer(), business }
  if (business && /^(退出|算了|不用了|取消预约)/.test(text)) return { answer: { frames: [say('好的，已经退出。还需要什么，随时说。')] } }
  try {
    // If the user asks for another service, they have changed their mind.
    const isNew = !business || /^(我想|我要)?(预约|约个|订)/.test(text) && !Object.keys(said.data).length && !/确认/.test(text)
      && !(business.name === '上门服务' && business.state === 'service')
    const started = isNew ? await begin(talk, said) : business
    if ('answer' in started) return { ...started, business }
    const { value, done } = await started.flow.next(said)
    return { answer: value, business: done ? undefined : { ...started, state: value.state ?? '' } }
  } catch (error) {
    return { answer: { frames: [say(`抱歉，${reasonOf(error)}。`)] } }
  }
}
