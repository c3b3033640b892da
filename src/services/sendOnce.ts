import { mayArrive } from '@/api/changesInTurn'
import { forThisUser, isCalledOff, isReached, isUnanswered, quietly, tellLoss, untilKnown, type PageRequest } from '@/api/request'
import dayjs from '@/platform/dayjs'
import { actionSheet, modal } from '@/platform/dialogs'
import { holdRestart } from '@/platform/lifecycle'
import { now } from '@/platform/now'
import { topPage, type Page } from '@/platform/pages'
import { getStorage, setStorage } from '@/platform/storage'
import { ownKey } from '@/store/ownKey'
import { judge, meaningsOf } from '@/utils/sameValue'
import { awaitArrival } from './awaitArrival'

/** Where a record stands once it has arrived, and what it is known by there. */
export interface Arrival<Sent extends object, Row extends { id?: string }> {
  /** What of the user's may be on its way once: "repair", or `topic:${groupId}`. */
  name: string
  /** The user's own records and nobody else's, the newest first. */
  list: (page: PageRequest) => Promise<Row[] | { rows: Row[] }>
  /** All that makes it this one: for whom it is, of which kind, when. What the list doesn't tell of it stays open. */
  by: (keyof Sent & string)[]
  /** What the app has filled in by itself, such as the time: another one doesn't make it another record. */
  byApp?: (keyof Sent & string)[]
  /** How a record reads to its user, where what it is known by isn't enough. */
  say?: (row: Row) => string
  /** There can be only one: an earlier try that has arrived is this one, whatever has been changed since. */
  single?: boolean
  /** Brings what has been changed since into the one that has arrived. */
  change?: (record: Sent & { id: string }, arrived: Row) => Promise<unknown>
  /** What was typed, as `useDraft` keeps it: it leaves its form too once its list shows it, after a failure that was none. */
  draft?: { key: string, send: () => void }
}

/** It was sent from a page, which the user may have left since. */
interface Begun<Sent extends object, Row extends { id?: string }> extends Arrival<Sent, Row> { from?: Page }

interface Unanswered {
  /** What its list held before, if that could be had. */
  before?: string[]
  by: string[]
  /** What it is known by, each by a mark; all as one from earlier releases. */
  shown: number[] | number
  /** All that it says. */
  whole: number
  /** When it was on its way for all that is known. */
  time: number
  draft?: string
}

/** What is being sent, the latest last. Who leaves its form meanwhile may well fill it in again. */
const onItsWay: { key: string, whole: number, run: Promise<unknown> }[] = []

/** Tells texts apart; none is 0. What was said, a door's code or an illness, doesn't lie on the phone. */
const markOf = (text: string) => [...text].reduce((mark, letter) => Math.imul(mark, 31) + letter.codePointAt(0)! | 0, 0)
/** Of all that is wanted, to the letter. */
export const markWhole = (wanted: object, but: string[] = []) =>
  markOf(JSON.stringify(wanted, (field, value) => but.includes(field) ? undefined : value))

const minute = 60 * 1000
/** So long who sends the same again is still trying. Later nobody knows whether they have heard of the first one and want another. */
const stillTrying = 10 * minute

/** What nobody has answered. A restart of the app must not send it again. */
function unanswered(key = ownKey('unanswered')) {
  const kept = Object.entries((getStorage(key) ?? {}) as Record<string, Unanswered>)
  return Object.fromEntries(kept.filter(([, { by, time }]) => by && now() - time < 24 * 60 * minute).slice(-20))
}
function note(name: string, sent?: Unanswered, key = ownKey('unanswered')) {
  const others = Object.entries(unanswered(key)).filter(([other]) => other !== name)
  setStorage(key, Object.fromEntries(sent ? [...others, [name, sent]] : others))
}

interface Found<Row> {
  row: Row
  /** It says all that was sent, and wasn't there before. */
  isSure: boolean
}

/** What of the rows may be the record that was sent; the one that tells it all first. */
function findArrived<Row extends { id?: string }>({ before, by, shown, time }: Unanswered, rows: Row[]): Found<Row> | undefined {
  const isNew = ({ id = '', ...row }: { id?: string, createTime?: string }) => before
    ? !before.includes(id)
    : !row.createTime || !dayjs(row.createTime).isBefore(time - minute)
  const isSame = (row: Row) => {
    const meanings = meaningsOf(row, by)
    return typeof shown === 'number' ? shown === markOf(JSON.stringify(meanings)) ? 'same' : 'other'
      : judge(shown, meanings.map(markOf))
  }
  const judged = rows.filter(isNew).map(row => ({ row, verdict: isSame(row) }))
  const found = judged.find(({ verdict }) => verdict === 'same') ?? judged.find(({ verdict }) => verdict === 'open')
  return found && { row: found.row, isSure: found.verdict === 'same' && Boolean(before) }
}

async function askList<Sent extends object, Row extends { id?: string }>({ list }: Arrival<Sent, Row>) {
  const answer = await list({ pageNum: 1, pageSize: 100 })
  return Array.isArray(answer) ? answer : answer.rows
}

/**
 * What seemed to have failed turns out to have arrived: the same once more is another one. That holds only where nothing of it
 * waits to be sent any more, as `leave` answers, which is told where its draft is kept.
 */
export async function settleArrived<Sent extends object, Row extends { id?: string }>(
  arrival: Arrival<Sent, Row>, leave: (draft?: string) => boolean = () => true,
) {
  const { name } = arrival
  const lost = unanswered()[name] as Unanswered | undefined
  const isIdle = () => !onItsWay.some(({ key }) => key === ownKey(name))
  if (!lost || !isIdle()) return
  const rows = await quietly(forThisUser(() => askList(arrival))).catch((): Row[] => [])
  if (findArrived(lost, rows)?.isSure && isIdle() && leave(lost.draft)) note(name)
}

const another = '再提交一次'
const change = '改为这次填写的内容'

/** By now the user may be anywhere: they read what it is about. Nobody else answers for them. */
async function askUser<Answer>(from: Page | undefined, question: (title: string) => Promise<Answer>) {
  const goOn = forThisUser(async (answer: Answer) => answer)
  return goOn(await question(from?.title || '提示'))
}
const askWhether = async (from: Page | undefined, text: string) =>
  (await askUser(from, title => modal({ title, text, confirmText: another, cancelText: '不用了' }))).confirm

/** What the list leaves open, only the user can tell: the record that went out, nothing if it is another, false if they don't say. */
async function identify<Sent extends object, Row extends { id?: string }>({ row, isSure }: Found<Row>, arrival: Begun<Sent, Row>) {
  const text = `之前的提交没有收到结果。已有“${nameOf(arrival, row)}”的记录，就是那次提交的吗？`
  if (isSure) return row
  const { confirm, isDismissed } = await askUser(arrival.from, title => modal({ title, text, confirmText: '是的', cancelText: '不是' }))
  return confirm ? row : isDismissed ? false : undefined
}

/** A record as its user knows it: by what they can read of it. */
const nameOf = <Sent extends object, Row extends { id?: string }>({ say, by }: Arrival<Sent, Row>, row: Row) => say?.(row)
  || by.map(field => String((row as Record<string, unknown>)[field] ?? '')).filter(text => /[^\w-]/.test(text)).join('，').slice(0, 60)
  || '新'

/**
 * Sends what must not arrive twice. While it is on its way the same again joins it, and another one waits. When its answer is
 * lost, the user's own list tells whether it has arrived: then, and before anything of its name is sent again. What the list
 * leaves open the user is asked. Answers whether it stands with the service now, as the list shows it where that has told.
 */
export function sendOnce<Sent extends object, Row extends { id?: string }>(
  sent: Sent, send: (sent: Sent) => Promise<unknown>, arrival: Arrival<Sent, Row>,
) {
  const { name } = arrival
  const from = topPage()
  const whole = markWhole(sent, arrival.byApp)
  const key = ownKey(name)
  const latest = () => onItsWay.filter(other => other.key === key).at(-1)
  const same = onItsWay.find(other => other.key === key && other.whole === whole)
  if (same) return same.run as Promise<Row | boolean>

  arrival.draft?.send()
  const run = Promise.allSettled([latest()?.run])
    .then(forThisUser(() => bring(sent, send, whole, { ...arrival, from })))
    .then((stands) => {
      // Who has sent another one meanwhile didn't know of this one.
      if (stands && latest() === own) note(name)
      return stands
    })
    .finally(() => void onItsWay.splice(onItsWay.indexOf(own), 1))
  const own = { key, whole, run }
  onItsWay.push(own)
  return holdRestart(run)
}

async function bring<Sent extends object, Row extends { id?: string }>(
  sent: Sent, send: (sent: Sent) => Promise<unknown>, whole: number, arrival: Begun<Sent, Row>,
): Promise<Row | boolean> {
  const { name, by, draft, from } = arrival
  const look = async (lost: Unanswered) => findArrived(lost, await askList(arrival))
  const rows = await quietly(() => askList(arrival)).catch(async (error) => {
    // Without a line nothing else would arrive either. A service that only refuses its list takes what is sent.
    if (!isCalledOff(error) && (!isUnanswered(error) || await isReached())) return undefined
    tellLoss(error)
    throw error
  })

  const shown = meaningsOf(sent, by).map(markOf)
  const earlier = unanswered()[name] as Unanswered | undefined
  let found = earlier && rows && findArrived(earlier, rows)
  if (earlier && rows && !found && now() - earlier.time < mayArrive) found = await awaitArrival(() => look(earlier))
  if (earlier && !rows) {
    const text = '上次提交没有收到结果，现在也查不到是否成功。再提交可能重复办理，仍要提交吗？'
    if (!await askWhether(from, text)) return false
  }
  const arrived = found && await identify(found, arrival)
  if (arrived === false) return false
  if (earlier && arrived) {
    const answer = await settleBeside(sent, arrived, arrival, earlier, { whole, shown })
    if (answer !== undefined) return answer
  }

  const before = rows && [...rows, ...found ? [found.row] : []].map(({ id = '' }) => id)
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
    found = isLost ? await awaitArrival(() => look(own()))
      : earlier && !found ? await quietly(() => look(own())).catch(() => undefined) : undefined
    const stands = found && await identify(found, arrival)
    if (stands) return stands
    tellLoss(error)
    throw error
  }
}

/** There can be only one, and it has arrived: what has been changed since belongs into it. */
async function bringUpToDate<Sent extends object, Row extends { id?: string }>(
  sent: Sent, arrived: Row, { change, from }: Begun<Sent, Row>,
) {
  if (change) {
    await change({ ...sent, id: arrived.id! }, arrived)
    return arrived
  }
  const text = '上次的内容已提交成功，不能再改。这次填写的未提交，仍保留在表单中。'
  await askUser(from, title => modal({ title, text, confirmText: '知道了', showCancel: false }))
  return false
}

/** An earlier one has arrived: the user tells what this one is. Answers nothing if it is wanted beside that one. */
async function settleBeside<Sent extends object, Row extends { id?: string }>(
  sent: Sent, row: Row, arrival: Begun<Sent, Row>, earlier: Unanswered,
  { whole, shown }: Pick<Unanswered, 'whole' | 'shown'>,
) {
  const { from, single } = arrival
  const isSame = earlier.whole === whole
  if (isSame) {
    if (single || now() - earlier.time < stillTrying) return row
    return await askWhether(from, '相同内容上次已提交成功，要再提交一次吗？') ? undefined : row
  }
  if (single && String(earlier.shown) === String(shown)) return bringUpToDate(sent, row, arrival)
  if (!arrival.change) return await askWhether(from, '上次的内容已提交成功，与这次填写的不同。这次的也要提交吗？') ? undefined : false
  const actions = [change, another]
  const index = await askUser(from, title => actionSheet({ title, text: '上次的内容已提交成功，与这次填写的不同', actions }))
  return index === 1 ? undefined : index === 0 && bringUpToDate(sent, row, arrival)
}
