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

const mostRows = 50
/** Their lists are asked for in one page, or end with a short one. */
const givesAll = /pfpHouseBill|neighborhoodPropertyInfo|propertyRanking/
/** In ms: so late a service shows what was done. */
const lag = 300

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
  /** When each record was made, by its number. */
  const made = new Map<string, number>()
  const isNew = (id: unknown) => Date.now() - (made.get(String(id)) ?? 0) < lag

  /** What was done already is taken again, or refused as anything else would be. */
  async function askAgain(asked: Asked, ask: Ask) {
    const key = JSON.stringify([asked.url, asked.body])
    const before = latest.get(asked.visitor)
    try {
      const answer = await ask(asked.query)
      latest.set(asked.visitor, { key, answer })
      return answer
    } catch (error) {
      if (!(error instanceof Refusal) || error.code !== 500 || before?.key !== key) throw error
      const way = choose(gone, asked.call) % 3
      if (!way) return before.answer
      throw new Refusal(['操作失败', 'Read timed out'][way - 1])
    }
  }

  function noteNew(answer: unknown) {
    const { id = answer, orderId = id } = Object(answer)
    // Short ones are no numbers of orders: they may stand for anything. Nor is "undefined", which every row without an id would share.
    if (/^(?=.*\d)\w{4,}$/.test(String(orderId)) && !made.has(String(orderId))) made.set(String(orderId), Date.now())
  }

  /** What has just been made can't be read yet, and its list is still without it. */
  async function readLate({ url, query }: Asked, ask: Ask) {
    if ([...Object.values(query), url.split('?')[0].split('/').at(-1)].some(isNew)) throw new Refusal('记录不存在')
    const answer = await ask(query)
    if (!rowsIn(answer)?.some(({ id, orderId = id }) => isNew(orderId))) return answer
    const old = (_name: string, value: unknown) => Array.isArray(value) ? value.filter(row => !isNew(row?.orderId ?? row?.id)) : value
    const shown = JSON.parse(JSON.stringify(answer, old))
    return answer instanceof Body ? new Body(shown.fields) : shown
  }

  return async function askOtherwise(asked: Asked, ask: Ask) {
    const { habits } = gone
    const isRead = asked.call.startsWith('GET ') && !/(pay|cancel\w*)$/i.test(asked.call)
    if (!isRead) {
      const answer = await (habits.has('refusals') ? askAgain(asked, ask) : ask(asked.query))
      noteNew(answer)
      return answer
    }
    const askPage: Ask = query => habits.has('pages') ? askForPage({ ...asked, query }, ask) : ask(query)
    return habits.has('promptness') ? readLate(asked, askPage) : askPage(asked.query)
  }
}
