import { mayArrive } from '@/api/changesInTurn'
import { forThisUser, isCalledOff, isReached, isUnanswered, quietly, tellFailure, untilKnown, type PageRequest } from '@/api/request'
import { modal } from '@/platform/dialogs'
import { holdRestart } from '@/platform/lifecycle'
import { now } from '@/platform/now'
import { topPage } from '@/platform/pages'
import { ownKey } from '@/store/ownKey'
import { awaitArrival } from './awaitArrival'
import { findArrived, markEach, markWhole, note, unanswered, type Unanswered } from './unanswered'

/** Where a record stands once it has arrived, and what it is known by there. */
export interface Arrival<Sent extends object, Row extends { id?: string }> {
  /** What of the user's may be on its way once: "repair", or `topic:${groupId}`. */
  name: string
  /** The user's own records and nobody else's, the newest first. */
  list: (page: PageRequest) => Promise<Row[] | { rows: Row[] }>
  /** It was called off, declined or closed since: who sends the same again wants another one. */
  isOver?: (row: Row) => boolean
  /** All that makes it this one: for whom it is, of which kind, when. What the list doesn't tell of it stays open. */
  by: (keyof Sent & string)[]
  /** What the app has filled in by itself, such as the time: another one doesn't make it another record. */
  byApp?: (keyof Sent & string)[]
  /** How a record reads to its user, where what it is known by isn't enough. */
  say?: (row: Row) => string
  /** There can be only one: an earlier try that has arrived is this one, whatever has been changed since. */
  single?: boolean
  /** Brings what has been changed since into the one that has arrived. False: that can't be changed any more, and the user knows. */
  change?: (record: Sent & { id: string }, arrived: Row) => Promise<unknown>
  /** What was typed, as `useDraft` keeps it: it leaves its form too once its list shows it, after a failure that was none. */
  draft?: { key: string, send: () => void }
}

/** What is being sent, the latest last. Who leaves its form meanwhile may well fill it in again. */
const onItsWay: { key: string, whole: number, run: Promise<unknown> }[] = []

async function ask<Sent extends object, Row extends { id?: string }>({ list, isOver = () => false }: Arrival<Sent, Row>) {
  const answer = await list({ pageNum: 1, pageSize: 100 })
  return (Array.isArray(answer) ? answer : answer.rows).filter(row => !isOver(row))
}

/**
 * What seemed to have failed turns out to have arrived: the same once more is another one. That holds only where nothing of it
 * waits to be sent any more, as `leave` answers, which is told where its draft is kept.
 */
export async function settleArrived<Sent extends object, Row extends { id?: string }>(
  arrival: Arrival<Sent, Row>, leave: (draft?: string) => boolean = () => true,
) {
  const { name } = arrival
  const lost = unanswered()[name]
  const isIdle = () => !onItsWay.some(({ key }) => key === ownKey(name))
  if (!lost || !isIdle()) return
  const rows = await quietly(forThisUser(() => ask(arrival))).catch((): Row[] => [])
  if (findArrived(lost, rows)?.isSure && isIdle() && leave(lost.draft)) note(name)
}

/**
 * Sends what must not arrive twice. While it is on its way the same again joins it, and another one waits. When its answer is
 * lost, the user's own list tells whether it has arrived: then, and before anything of its name is sent again. What the list
 * leaves open the user is asked. Answers whether it stands with the service now, as the list shows it where that has told.
 */
export function sendOnce<Sent extends object, Row extends { id?: string }>(
  sent: Sent, send: (sent: Sent) => Promise<unknown>, arrival: Arrival<Sent, Row>,
) {
  const { name } = arrival
  const title = topPage()?.title || '提示'
  const whole = markWhole(sent, arrival.byApp)
  const key = ownKey(name)
  const latest = () => onItsWay.filter(other => other.key === key).at(-1)
  const same = onItsWay.find(other => other.key === key && other.whole === whole)
  if (same) return same.run as Promise<Row | boolean>

  arrival.draft?.send()
  const run = Promise.allSettled([latest()?.run])
    .then(forThisUser(() => bring(sent, send, arrival, whole, title)))
    .then((stands) => {
      // Another one that waits for this was sent by who didn't know yet that it would stand: they are asked about the two.
      if (stands && latest() === own) note(name)
      return stands
    })
    .finally(() => void onItsWay.splice(onItsWay.indexOf(own), 1))
  const own = { key, whole, run }
  onItsWay.push(own)
  return holdRestart(run)
}

/** By now the user may be anywhere, and reads what it is about. Answers the chosen words; nobody else answers for them. */
async function choose(title: string, text: string, [confirmText, cancelText]: string[]) {
  const goOn = forThisUser(async (words?: string) => words)
  const { confirm, isDismissed } = await modal({ title, text, confirmText, cancelText, showCancel: Boolean(cancelText) })
  return goOn(confirm ? confirmText : isDismissed ? undefined : cancelText)
}
const again = '再提交一次'
const no = '不用了'
const update = '修改上次的'
/** So long, in ms, who sends the same again is still trying. Later they may have heard of the first one, and want another. */
const stillTrying = 10 * 60 * 1000

async function bring<Sent extends object, Row extends { id?: string }>(
  sent: Sent, send: (sent: Sent) => Promise<unknown>, arrival: Arrival<Sent, Row>, whole: number, title: string,
): Promise<Row | boolean> {
  const { name, by, say, single, change, draft } = arrival
  const shown = markEach(sent, by)
  let rows = await quietly(() => ask(arrival)).catch(async (error) => {
    // Without a line nothing else would arrive either. A service that only refuses its list takes what is sent.
    if (!isCalledOff(error) && (!isUnanswered(error) || await isReached())) return undefined
    tellFailure(error)
    throw error
  })
  const look = async (lost: Unanswered) => findArrived(lost, rows = await ask(arrival))

  /** What the list leaves open, only the user can tell: the record that went out, nothing if it is another, false if they don't say. */
  async function identify({ row, isSure }: NonNullable<ReturnType<typeof findArrived<Row>>>) {
    if (isSure) return row
    const texts = by.map(field => String((row as Record<string, unknown>)[field] ?? '')).filter(text => /[^\w-]/.test(text))
    const text = `之前的提交没有收到结果。已有“${say?.(row) || texts.join('，').slice(0, 60) || '新'}”的记录，就是那次提交的吗？`
    const answer = await choose(title, text, ['是的', '不是'])
    return answer === '是的' ? row : answer ? undefined : false
  }

  /** An earlier one stands. Answers nothing if this one is wanted beside it, and false if it isn't sent. */
  async function settle(earlier: Unanswered, row: Row) {
    if (earlier.whole === whole) {
      if (single || now() - earlier.time < stillTrying) return row
      return await choose(title, '相同内容上次已提交成功，要再提交一次吗？', [again, no]) === again ? undefined : row
    }
    const isIt = single && String(earlier.shown) === String(shown)
    const text = isIt ? '上次的内容已提交成功，不能再改。这次填写的未提交，仍保留在表单中。'
      : `上次的内容已提交成功，与这次填写的不同。${change ? '' : '这次的也要提交吗？'}`
    const choices = isIt ? ['知道了'] : change ? [update, again] : [again, no]
    const choice = isIt && change ? update : await choose(title, text, choices)
    if (choice === again) return undefined
    if (choice !== update) return false
    return await change!({ ...sent, id: row.id! }, row) === false ? false : row
  }

  const earlier = unanswered()[name]
  if (earlier && !rows) {
    const text = '上次提交没有收到结果，现在也查不到是否成功。再提交可能重复办理，仍要提交吗？'
    if (await choose(title, text, [again, no]) !== again) return false
  }
  if (earlier && rows) {
    const isOnItsWay = now() - earlier.time < mayArrive
    const found = findArrived(earlier, rows) ?? (isOnItsWay ? await awaitArrival(() => look(earlier)) : undefined)
    const row = found && await identify(found)
    const answer = row && await settle(earlier, row)
    if (answer !== undefined) return answer
  }

  const before = rows?.map(({ id = '' }) => id)
  const own = (): Unanswered => ({ before, by, shown, whole, time: now(), draft: draft?.key })
  const notes = ownKey('unanswered')
  note(name, own())
  try {
    await untilKnown(() => send(sent))
    return true
  } catch (error) {
    const isLost = isUnanswered(error)
    // The user may have signed out, which has ended the call.
    note(name, isLost ? own() : undefined, notes)
    if (isCalledOff(error)) throw error
    // Why it is refused may be that the earlier one has come after all.
    const found = isLost ? await awaitArrival(() => look(own())) : earlier && await quietly(() => look(own())).catch(() => undefined)
    const stands = found && await identify(found)
    if (stands) return stands
    tellFailure(error)
    throw error
  }
}
