/** Runs calls without the guarantees of `guarantees.ts`. They have the same effect as always. Only the answers differ. */
import { stableNumber, type AnswerVariation } from './guarantees.ts'
import { FullAnswer, Refusal } from './http.ts'

type Query = Record<string, string>
interface CallInfo {
  /** The name of the call in `calls.ts`. */
  call: string
  visitor?: string
  url: string
  query: Query
  body: unknown
}
type RunHandler = (query: Query) => unknown
type Order = Record<string, unknown>

const mostRows = 50
/** The app loads these lists as one page, or takes a short page for the last one. So their pages always have all rows. */
const givesAll = /pfpHouseBill|neighborhoodPropertyInfo|propertyRanking/
/** The time in ms until a change shows in answers. */
const lag = 300

/** The app looks for these words in refusals. So refusals with these words are never changed. */
const isRead = /未配置托育|该社区未配置|未关联启用|不存在|未绑定|权限|已支付/
const isRefusal = (error: unknown) => error instanceof Refusal && error.code === 500 && !isRead.test(error.msg)

const lastPartOf = (url: string) => url.split('?')[0].split('/').at(-1)
function rowsIn(answer: unknown) {
  const { rows, data = answer } = Object(answer instanceof FullAnswer ? answer.fields : answer)
  return [rows, data?.rows, data?.records, data].find(Array.isArray)
}

/** Limits the number of rows on a page. After the last page, it sends the last page again. */
async function runWithPageLimit({ call, query }: CallInfo, ask: RunHandler) {
  const name = ['pageNum', 'pageNo'].find(name => query[name])
  const pageSize = givesAll.test(call) ? query.pageSize : String(Math.min(Number(query.pageSize), mostRows))
  for (let page = Number(query[name!]); ; page--) {
    const answer = await ask(name ? { ...query, pageSize, [name]: String(page) } : query)
    if (!(page > 1) || rowsIn(answer)?.length !== 0) return answer
  }
}

export function createCallRunner(variation: AnswerVariation) {
  /** The latest change by each user, and the answer to it. */
  const latest = new Map<string | undefined, { key: string, answer: unknown }>()
  /** All changes, with their time and all values that may be the record's id. */
  const changes: { time: number, ids: unknown[] }[] = []
  const lists = new Map<string, { answer: unknown, time: number }>()
  /** The orders as they were before they were paid. */
  const orders = new Map<string, Order>()
  const paid = new Map<string, number>()
  /** The time at which each record was made, by the record's id. */
  const made = new Map<string, number>()
  const isNew = (id: unknown) => Date.now() - (made.get(String(id)) ?? 0) < lag

  /** Chooses how a call is refused: with the real reason, or with a text that says nothing. */
  const wayToRefuse = ({ call }: CallInfo) => stableNumber(variation, call) % 3
  function refuse(asked: CallInfo, error: unknown): never {
    const text = ['', '操作失败', 'Read timed out'][wayToRefuse(asked)]
    throw text && isRefusal(error) ? new Refusal(text) : error
  }

  /** Runs a change. If the same change comes twice, some calls accept it again, and others refuse it. */
  async function runChange(asked: CallInfo, ask: RunHandler) {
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

  function noteChange({ url, query, body }: CallInfo, answer: unknown) {
    const { id: changed, orderId: order } = Object(body)
    changes.push({ time: performance.now(), ids: [changed, order, lastPartOf(url), ...Object.values(query)].filter(Boolean).map(String) })
    const { id = answer, orderId = id } = Object(answer)
    // Short values may be something else than an id. "undefined" must not count as an id either, since all rows without an id would share
    // it.
    if (/^(?=.*\d)\w{4,}$/.test(String(orderId)) && !made.has(String(orderId))) made.set(String(orderId), Date.now())
  }

  /**
   * Delays one of an order's two states. An order has its own state and that of its payment. In some servers, one of them changes a moment
   * later than the other.
   */
  function delayState(record: Order) {
    const states = Object.keys(record).filter(name => /status$/i.test(name))
    if (!record.id || !record.payStatus || states.length < 2) return record
    const name = [record.id, record.reservationType, ...states].join()
    const payment = `${name} ${record.payTime}`
    const known = orders.get(name) ?? record
    const since = paid.get(payment) ?? performance.now()
    const isSettled = record.payStatus !== '3' || known.payTime === record.payTime || performance.now() - since > lag
    if (isSettled) orders.set(name, { ...record })
    else paid.set(payment, since)
    const isPaymentLate = stableNumber(variation, 'payment') % 2
    const late = states.filter(state => !isSettled && (state === 'payStatus') === Boolean(isPaymentLate))
    return { ...record, ...Object.fromEntries(late.map(state => [state, known[state]])) }
  }

  /** Answers with old data for a moment after a change: a new record can't be found yet, and lists show changed records as they were. */
  async function runWithLag({ url, query, visitor }: CallInfo, ask: RunHandler) {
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
      : Object(value) === value ? delayState(value) : value))
    const shown = answer instanceof FullAnswer ? new FullAnswer(copy.fields) : copy
    if (rowsIn(shown)) lists.set(name, { answer: shown, time })
    return shown
  }

  async function answer(asked: CallInfo, ask: RunHandler) {
    const { missingGuarantees } = variation
    const isQuestion = asked.call.startsWith('GET ') && !/(pay|cancel\w*)$/i.test(asked.call)
    if (!isQuestion) {
      const answer = await (missingGuarantees.has('refusals') ? runChange(asked, ask) : ask(asked.query))
      noteChange(asked, answer)
      return answer
    }
    const askPage: RunHandler = query => missingGuarantees.has('pages') ? runWithPageLimit({ ...asked, query }, ask) : ask(query)
    return missingGuarantees.has('promptness') ? runWithLag(asked, askPage) : askPage(asked.query)
  }

  return (asked: CallInfo, ask: RunHandler) =>
    answer(asked, ask).catch(error => variation.missingGuarantees.has('refusals') ? refuse(asked, error) : Promise.reject(error))
}
