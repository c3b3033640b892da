/** Simulates servers without some of the guarantees in `guarantees.ts`. Only the answers differ, not the sandbox's records. */
import { stableNumber, type AnswerVariation } from './guarantees.ts'
import { FullAnswer, Refusal } from './http.ts'
import { perWorld, type World } from './world.ts'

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

const maxPageSize = 50
/** These lists have no page limit, because the app sometimes loads a single page and needs all rows. */
const unlimitedLists = /pfpHouseBill|neighborhoodPropertyInfo|propertyRanking/
/** The time in ms until a change shows in answers. */
const lag = 300

/** The app looks for these words in refusals. So refusals with these words are never changed. */
const wordsForApp = /未配置托育|该社区未配置|未关联启用|不存在|未绑定|权限|已支付/
const isChangeable = (error: unknown) => error instanceof Refusal && error.code === 500 && !wordsForApp.test(error.msg)

const lastPartOf = (url: string) => url.split('?')[0].split('/').at(-1)
function rowsIn(answer: unknown) {
  const { rows, data = answer } = Object(answer instanceof FullAnswer ? answer.fields : answer)
  return [rows, data?.rows, data?.records, data].find(Array.isArray)
}

/** For a page number after the end of the list, the app gets the final page. */
async function runWithPageLimit({ call, query }: CallInfo, runHandler: RunHandler) {
  const pageField = ['pageNum', 'pageNo'].find(field => query[field])
  if (!pageField) return runHandler(query)
  const pageSize = unlimitedLists.test(call) ? query.pageSize : String(Math.min(Number(query.pageSize), maxPageSize))
  let page = Number(query[pageField])
  let answer = await runHandler({ ...query, pageSize })
  while (page > 1 && rowsIn(answer)?.length === 0) {
    page--
    answer = await runHandler({ ...query, pageSize, [pageField]: String(page) })
  }
  return answer
}

const earlierCallsOf = perWorld(() => ({
  latestChanges: new Map<string | undefined, { key: string, answer: unknown }>(),
  changes: [] as { time: number, ids: unknown[] }[],
  sentLists: new Map<string, { answer: unknown, time: number }>(),
  /** The orders as the app sees them. After a payment, an order stays unpaid here for `lag` ms. */
  knownOrders: new Map<string, Order>(),
  firstReads: new Map<string, number>(),
  creationTimes: new Map<string, number>(),
}))

export function createCallRunner(world: World, variation: AnswerVariation) {
  const { latestChanges, changes, sentLists, knownOrders, firstReads, creationTimes } = earlierCallsOf(world)
  const isNew = (id: unknown) => Date.now() - (creationTimes.get(String(id)) ?? 0) < lag

  /** Returns how to refuse the call: 0 with the real reason, 1 or 2 with a text that explains nothing. */
  const wayToRefuse = ({ call }: CallInfo) => stableNumber(variation, call) % 3
  function refuse(callInfo: CallInfo, error: unknown): never {
    const text = ['', '操作失败', 'Read timed out'][wayToRefuse(callInfo)]
    throw text && isChangeable(error) ? new Refusal(text) : error
  }

  /** If the app sends the same change twice, some calls return the first answer again, and others refuse the second call. */
  async function runChange(callInfo: CallInfo, runHandler: RunHandler) {
    const key = JSON.stringify([callInfo.url, callInfo.body])
    const previous = latestChanges.get(callInfo.visitor)
    try {
      const answer = await runHandler(callInfo.query)
      latestChanges.set(callInfo.visitor, { key, answer })
      return answer
    } catch (error) {
      const acceptsRepeats = wayToRefuse(callInfo) === 0
      if (acceptsRepeats && previous?.key === key && isChangeable(error)) return previous.answer
      throw error
    }
  }

  function noteChange({ url, query, body }: CallInfo, answer: unknown) {
    const { id: changedId, orderId: changedOrderId } = Object(body)
    const ids = [changedId, changedOrderId, lastPartOf(url), ...Object.values(query)].filter(Boolean).map(String)
    changes.push({ time: performance.now(), ids })
    const { id = answer, orderId = id } = Object(answer)
    const newId = String(orderId)
    if (/^(?=.*\d)\w{4,}$/.test(newId) && !creationTimes.has(newId)) creationTimes.set(newId, Date.now())
  }

  /** For a moment after a payment, returns the order with its old order status or payment status, as some servers do. */
  function delayState(record: Order) {
    const states = Object.keys(record).filter(field => /status$/i.test(field))
    if (!record.id || !record.payStatus || states.length < 2) return record
    const orderKey = [record.id, record.reservationType, ...states].join()
    const paymentKey = `${orderKey} ${record.payTime}`
    const earlier = knownOrders.get(orderKey) ?? record
    const firstRead = firstReads.get(paymentKey) ?? performance.now()
    const isJustPaid = record.payStatus === '3' && earlier.payTime !== record.payTime && performance.now() - firstRead <= lag
    if (!isJustPaid) {
      knownOrders.set(orderKey, { ...record })
      return record
    }
    firstReads.set(paymentKey, firstRead)
    const isPaymentLate = stableNumber(variation, 'payment') % 2 === 1
    const lateStates = states.filter(state => (state === 'payStatus') === isPaymentLate)
    return { ...record, ...Object.fromEntries(lateStates.map(state => [state, earlier[state]])) }
  }

  /** For a moment after a change, new records can't be found, and lists show the old state of changed records. */
  async function runWithLag({ url, query, visitor }: CallInfo, runHandler: RunHandler) {
    if ([...Object.values(query), lastPartOf(url)].some(isNew)) throw new Refusal('记录不存在')
    const [listKey, time] = [`${visitor} ${url}`, performance.now()]
    const earlier = sentLists.get(listKey)
    const isListed = ({ ids }: typeof changes[number]) => rowsIn(earlier!.answer)!.some(row => ids.includes(String(row?.id)))
    const changesSince = earlier ? changes.filter(change => change.time > earlier.time && isListed(change)) : []
    if (changesSince.length && changesSince.every(change => time - change.time < lag)) return earlier!.answer
    const answer = await runHandler(query)
    if (Object(answer) !== answer || answer instanceof Response) return answer
    const copy = JSON.parse(JSON.stringify(answer, (_name, value) => Array.isArray(value)
      ? value.filter(row => !isNew(row?.orderId ?? row?.id))
      : Object(value) === value ? delayState(value) : value))
    const delayed = answer instanceof FullAnswer ? new FullAnswer(copy.fields) : copy
    if (rowsIn(delayed)) sentLists.set(listKey, { answer: delayed, time })
    return delayed
  }

  async function run(callInfo: CallInfo, runHandler: RunHandler) {
    const { missingGuarantees } = variation
    // Some GET calls pay or cancel something, so they are changes.
    const isReading = callInfo.call.startsWith('GET ') && !/(pay|cancel\w*)$/i.test(callInfo.call)
    if (!isReading) {
      const answer = await (missingGuarantees.has('refusals') ? runChange(callInfo, runHandler) : runHandler(callInfo.query))
      noteChange(callInfo, answer)
      return answer
    }
    const readPage: RunHandler = query =>
      missingGuarantees.has('pages') ? runWithPageLimit({ ...callInfo, query }, runHandler) : runHandler(query)
    return missingGuarantees.has('promptness') ? runWithLag(callInfo, readPage) : readPage(callInfo.query)
  }

  return (callInfo: CallInfo, runHandler: RunHandler) => run(callInfo, runHandler)
    .catch(error => variation.missingGuarantees.has('refusals') ? refuse(callInfo, error) : Promise.reject(error))
}
