/** Answers as a service without the sandbox's good habits. The calls take effect as always, only the answers differ. */
import { chooseNumber, type Gone } from './habits.ts'
import { Body, Refusal } from './http.ts'

type Query = Record<string, string>
interface Asked {
  /** The name of the call in `calls.ts`. */
  call: string
  visitor?: string
  url: string
  query: Query
  body: unknown
}
type Ask = (query: Query) => unknown
type Order = Record<string, unknown>

const mostRows = 50
/** These lists are loaded as one page, or end with a short page. So they always have all rows. */
const givesAll = /pfpHouseBill|neighborhoodPropertyInfo|propertyRanking/
/** Changes show so many ms late. */
const lag = 300

/** The app looks for these words in refusals, so they are always sent. */
const isRead = /未配置托育|该社区未配置|未关联启用|不存在|未绑定|权限|已支付/
const isRefusal = (error: unknown) => error instanceof Refusal && error.code === 500 && !isRead.test(error.msg)

const lastPartOf = (url: string) => url.split('?')[0].split('/').at(-1)
function rowsIn(answer: unknown) {
  const { rows, data = answer } = Object(answer instanceof Body ? answer.fields : answer)
  return [rows, data?.rows, data?.records, data].find(Array.isArray)
}

/** Limits the number of rows, and repeats the last page for all pages behind it. */
async function askForPage({ call, query }: Asked, ask: Ask) {
  const name = ['pageNum', 'pageNo'].find(name => query[name])
  const pageSize = givesAll.test(call) ? query.pageSize : String(Math.min(Number(query.pageSize), mostRows))
  for (let page = Number(query[name!]); ; page--) {
    const answer = await ask(name ? { ...query, pageSize, [name]: String(page) } : query)
    if (!(page > 1) || rowsIn(answer)?.length !== 0) return answer
  }
}

export function createOtherwise(gone: Gone) {
  /** The latest change of each user, with its answer. */
  const latest = new Map<string | undefined, { key: string, answer: unknown }>()
  /** The time of each change, with all values that may be the record's id. `lists` has the latest answer of each list to each user. */
  const changes: { time: number, ids: unknown[] }[] = []
  const lists = new Map<string, { answer: unknown, time: number }>()
  /** Each order before it was paid. `paid` has the time when somebody first asked for it after that. */
  const orders = new Map<string, Order>()
  const paid = new Map<string, number>()
  /** The time when each record was made, by its id. */
  const made = new Map<string, number>()
  const isNew = (id: unknown) => Date.now() - (made.get(String(id)) ?? 0) < lag

  /** Some services refuse without a reason. */
  const wayToRefuse = ({ call }: Asked) => chooseNumber(gone, call) % 3
  function refuse(asked: Asked, error: unknown): never {
    const text = ['', '操作失败', 'Read timed out'][wayToRefuse(asked)]
    throw text && isRefusal(error) ? new Refusal(text) : error
  }

  /** A change that comes a second time is accepted again, or refused. */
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
    // Short values may mean anything, so they aren't taken as ids. Nor is "undefined", which all rows without an id would share.
    if (/^(?=.*\d)\w{4,}$/.test(String(orderId)) && !made.has(String(orderId))) made.set(String(orderId), Date.now())
  }

  /** An order and its payment have a state each. After a payment, one of them changes a moment later than the other. */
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
    const isPaymentLate = chooseNumber(gone, 'payment') % 2
    const late = states.filter(state => !isSettled && (state === 'payStatus') === Boolean(isPaymentLate))
    return { ...record, ...Object.fromEntries(late.map(state => [state, known[state]])) }
  }

  /** A new record can't be read for a moment, and lists show changed records as they were before. */
  async function readLate({ url, query, visitor }: Asked, ask: Ask) {
    if ([...Object.values(query), lastPartOf(url)].some(isNew)) throw new Refusal('记录不存在')
    const [name, time] = [`${visitor} ${url}`, performance.now()]
    const told = lists.get(name)
    const isListed = ({ ids }: typeof changes[number]) => rowsIn(told!.answer)!.some(row => ids.includes(String(row?.id)))
    const since = told ? changes.filter(change => change.time > told.time && isListed(change)) : []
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

  return (asked: Asked, ask: Ask) =>
    answer(asked, ask).catch(error => gone.habits.has('refusals') ? refuse(asked, error) : Promise.reject(error))
}
