/** How a service answers that hasn't the sandbox's habits: what it is asked is done as ever, only its word differs. */
import { choose, type Gone } from './habits.ts'
import { Body, Refusal } from './http.ts'

type Query = Record<string, string>
interface Asked {
  /** Its name in `calls.ts`. */
  call: string
  visitor?: string
  url: string
  query: Query
  body: unknown
}
type Ask = (query: Query) => unknown
type Order = Record<string, unknown>

const mostRows = 50
/** Their lists are asked for in one page, or end with a short one. */
const givesAll = /pfpHouseBill|neighborhoodPropertyInfo|propertyRanking/
/** In ms: so late a service shows what was done. */
const lag = 300

/** The app reads these words, so every service says them: that something isn't offered here, isn't there, isn't this user's, or is paid. */
const isRead = /未配置托育|该社区未配置|未关联启用|不存在|未绑定|权限|已支付/
const isRefusal = (error: unknown) => error instanceof Refusal && error.code === 500 && !isRead.test(error.msg)

const lastPartOf = (url: string) => url.split('?')[0].split('/').at(-1)
function rowsIn(answer: unknown) {
  const { rows, data = answer } = Object(answer instanceof Body ? answer.fields : answer)
  return [rows, data?.rows, data?.records, data].find(Array.isArray)
}

/** Gives no more rows at once than it likes, and its last page again for each one behind it. */
async function askForPage({ call, query }: Asked, ask: Ask) {
  const name = ['pageNum', 'pageNo'].find(name => query[name])
  const pageSize = givesAll.test(call) ? query.pageSize : String(Math.min(Number(query.pageSize), mostRows))
  for (let page = Number(query[name!]); ; page--) {
    const answer = await ask(name ? { ...query, pageSize, [name]: String(page) } : query)
    if (!(page > 1) || rowsIn(answer)?.length !== 0) return answer
  }
}

export function createOtherwise(gone: Gone) {
  /** What each has changed last, and the answer to it. */
  const latest = new Map<string | undefined, { key: string, answer: unknown }>()
  /** When which records were changed, by all that may be their numbers, and what each list has said to whom. */
  const changes: { time: number, ids: unknown[] }[] = []
  const lists = new Map<string, { answer: unknown, time: number }>()
  /** Each order as it stood before it was paid, and when somebody first asked after that. */
  const orders = new Map<string, Order>()
  const paid = new Map<string, number>()
  /** When each record was made, by its number. */
  const made = new Map<string, number>()
  const isNew = (id: unknown) => Date.now() - (made.get(String(id)) ?? 0) < lag

  /** Not every service says why. */
  const wayToRefuse = ({ call }: Asked) => choose(gone, call) % 3
  function refuse(asked: Asked, error: unknown): never {
    const text = ['', '操作失败', 'Read timed out'][wayToRefuse(asked)]
    throw text && isRefusal(error) ? new Refusal(text) : error
  }

  /** What was done already is taken again, or refused. */
  async function askAgain(asked: Asked, ask: Ask) {
    const key = JSON.stringify([asked.url, asked.body])
    const before = latest.get(asked.visitor)
    try {
      const answer = await ask(asked.query)
      latest.set(asked.visitor, { key, answer })
      return answer
    } catch (error) {
      if (wayToRefuse(asked) || before?.key !== key || !isRefusal(error)) throw error
      return before.answer
    }
  }

  function noteChange({ url, query, body }: Asked, answer: unknown) {
    const { id: changed, orderId: order } = Object(body)
    changes.push({ time: performance.now(), ids: [changed, order, lastPartOf(url), ...Object.values(query)].filter(Boolean).map(String) })
    const { id = answer, orderId = id } = Object(answer)
    // Short ones are no numbers of orders: they may stand for anything. Nor is "undefined", which every row without an id would share.
    if (/^(?=.*\d)\w{4,}$/.test(String(orderId)) && !made.has(String(orderId))) made.set(String(orderId), Date.now())
  }

  /** An order and its payment follow each other: one of them tells a moment later that it is paid. */
  function tellInTurn(record: Order) {
    const states = Object.keys(record).filter(name => /status$/i.test(name))
    if (!record.id || !record.payStatus || states.length < 2) return record
    const name = [record.id, record.reservationType, ...states].join()
    const payment = `${name} ${record.payTime}`
    const known = orders.get(name) ?? record
    const since = paid.get(payment) ?? performance.now()
    const isSettled = record.payStatus !== '3' || known.payTime === record.payTime || performance.now() - since > lag
    if (isSettled) orders.set(name, { ...record })
    else paid.set(payment, since)
    const isPaymentLate = choose(gone, 'payment') % 2
    const late = states.filter(state => !isSettled && (state === 'payStatus') === Boolean(isPaymentLate))
    return { ...record, ...Object.fromEntries(late.map(state => [state, known[state]])) }
  }

  /** What has just been made can't be read yet, and lists still show what has just been changed as it was. */
  async function readLate({ url, query, visitor }: Asked, ask: Ask) {
    if ([...Object.values(query), lastPartOf(url)].some(isNew)) throw new Refusal('记录不存在')
    const [name, time] = [`${visitor} ${url}`, performance.now()]
    const told = lists.get(name)
    const since = told ? changes.filter(change => change.time > told.time && rowsIn(told.answer)!.some(row => change.ids.includes(String(row?.id)))) : []
    if (since.length && since.every(change => time - change.time < lag)) return told!.answer
    const answer = await ask(query)
    if (Object(answer) !== answer || answer instanceof Response) return answer
    const copy = JSON.parse(JSON.stringify(answer, (_name, value) => Array.isArray(value)
      ? value.filter(row => !isNew(row?.orderId ?? row?.id))
      : Object(value) === value ? tellInTurn(value) : value))
    const shown = answer instanceof Body ? new Body(copy.fields) : copy
    if (rowsIn(shown)) lists.set(name, { answer: shown, time })
    return shown
  }

  async function answer(asked: Asked, ask: Ask) {
    const { habits } = gone
    const isQuestion = asked.call.startsWith('GET ') && !/(pay|cancel\w*)$/i.test(asked.call)
    if (!isQuestion) {
      const answer = await (habits.has('refusals') ? askAgain(asked, ask) : ask(asked.query))
      noteChange(asked, answer)
      return answer
    }
    const askPage: Ask = query => habits.has('pages') ? askForPage({ ...asked, query }, ask) : ask(query)
    return habits.has('promptness') ? readLate(asked, askPage) : askPage(asked.query)
  }

  return (asked: Asked, ask: Ask) => answer(asked, ask).catch(error => gone.habits.has('refusals') ? refuse(asked, error) : Promise.reject(error))
}
