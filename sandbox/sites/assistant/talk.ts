/*
 * Turns one user message into one answer, either at once or by moving a running flow one step
 * forward. `answer` first looks for a request for human service or an exit, then either continues
 * the caller's flow or lets `begin` choose a new flow or a finished answer. Nothing is remembered
 * here, so the caller must pass the returned `business` back in with the next message.
 */
import { aboutPictures, humanServiceAnswer, findFixedAnswer, fallbackAnswer } from './answers.ts'
import { awaitPayment, bookService, findServices } from './bookService.ts'
import { announceVisit, bookHall, inviteVisitor, reportRepair, showHall } from './community.ts'
import { reasonOf, say, type Answer, type Flow, type UserInput, type FlowContext } from './flow.ts'

export interface ActiveFlow {
  name: string
  flow: Flow
  /**
   * The `state` of the flow's last answer, or an empty string if it had none.
   */
  state: string
}

/**
 * The first matching pattern wins, so the order matters: "邀请朋友来活动室" starts 场地预约, because 活动室 is
 * tested before 邀请.
 */
const flows: [name: string, pattern: RegExp, begin: (context: FlowContext, wish: string) => Flow][] = [
  ['场地预约', /礼堂|场地|活动室|会议室|排练/, bookHall],
  ['访客邀请', /邀请|(朋友|亲戚|客人|访客).*来/, inviteVisitor],
  ['访客登记', /拜访|串门|访客登记|去.*(朋友|邻居)家/, announceVisit],
  ['物业报修', /报修|物业.*修/, reportRepair],
]

async function begin(context: FlowContext, { text, data }: UserInput): Promise<{ answer: Answer } | Omit<ActiveFlow, 'state'>> {
  // The user has tapped the card of an earlier order.
  if (data.orderId) return { name: '上门服务', flow: awaitPayment(context, data.orderId, text) }
  if (/(看|有).*(照片|图片|样子)/.test(text) && /礼堂|场地/.test(text)) return { answer: await showHall(context) }
  // Without a match, `name` stays undefined and the search goes on to fixed answers and then to
  // services.
  const [name, , start] = flows.find(([, pattern]) => pattern.test(text)) ?? []
  if (name) return { name, flow: start!(context, text) }
  const fixedAnswer = findFixedAnswer(text)
  if (fixedAnswer) return { answer: { frames: [say(fixedAnswer)] } }
  const services = await findServices(context, text)
  if (services.length) return { name: '上门服务', flow: bookService(context, services) }
  return { answer: context.request.images?.length ? aboutPictures(context) : fallbackAnswer() }
}

export async function answer(
  context: FlowContext, said: UserInput, business?: ActiveFlow,
): Promise<{ answer: Answer, business?: ActiveFlow }> {
  const { text } = said
  if (/人工/.test(text)) return { answer: humanServiceAnswer(), business }
  // No `business` is returned, which ends the flow.
  if (business && /^(退出|算了|不用了|取消预约)/.test(text)) return { answer: { frames: [say('好的，已经退出。还需要什么，随时说。')] } }
  try {
    // "预约…" begins a new flow, unless the words answer the current question.
    const isNew = !business || /^(我想|我要)?(预约|约个|订)/.test(text) && !Object.keys(said.data).length && !/确认/.test(text)
      && !(business.name === '上门服务' && business.state === 'service')
    const current = isNew ? await begin(context, said) : business
    // A finished answer keeps the running flow, so the user can go on with it afterwards.
    if ('answer' in current) return { ...current, business }
    const { value, done } = await current.flow.next(said)
    return { answer: value, business: done ? undefined : { ...current, state: value.state ?? '' } }
  } catch (error) {
    // An error also drops the flow, so the next message starts afresh.
    return { answer: { frames: [say(`抱歉，${reasonOf(error)}。`)] } }
  }
}
