import { mayArrive } from '@/api/changesInTurn'
import { forThisUser, isCalledOff, isUnanswered, quietly, tellLoss, untilKnown, type PageRequest } from '@/api/request'
import { actionSheet, modal } from '@/platform/dialogs'
import { holdRestart } from '@/platform/lifecycle'
import { now } from '@/platform/now'
import { askInTurn, topPage, type Page } from '@/platform/pages'
import { getStorage, setStorage } from '@/platform/storage'
import { ownKey } from '@/store/ownKey'
import { toMinute } from '@/utils/dateTime'
import { toMeaning } from '@/utils/sameValue'
import { awaitArrival } from './awaitArrival'

/** Where a record stands once it has arrived, and what it is known by there. */
export interface Arrival<Sent extends object, Row extends { id?: string }> {
  /** What of the user's may be on its way once: "repair", or `topic:${groupId}`. */
  name: string
  /** The user's own records, the newest first. */
  list: (page: PageRequest) => Promise<Row[] | { rows: Row[] }>
  /** All that makes it this one and that the list shows as it was sent: for whom it is, of which kind, when. */
  by: (keyof Sent & string)[]
  /** What the app has filled in by itself, such as the time: another one doesn't make it another record. */
  byApp?: (keyof Sent & string)[]
  /** How a record reads that the list doesn't show all of: only the user can tell whether it is this one. */
  vague?: (row: Row) => string | undefined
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
  /** What its list held before. */
  before: string[]
  by: string[]
  /** What its list shows of it, and all that it says. */
  shown: number
  whole: number
  /** When it was on its way for all that is known. */
  time: number
  draft?: string
}

/** What is being sent, the latest last. Who leaves its form meanwhile may well fill it in again. */
const onItsWay: { key: string, whole: number, run: Promise<unknown> }[] = []

/** Tells texts apart. What was said, a door's code or an illness, doesn't lie on the phone. */
const markOf = (text: string) => [...text].reduce((mark, letter) => Math.imul(mark, 31) + letter.codePointAt(0)! | 0, 0)
const shownOf = (record: object, by: string[], toText = toMeaning) =>
  markOf(JSON.stringify(by.map(field => toText((record as Record<string, unknown>)[field]))))
/** As earlier releases have noted it: an update of the app may come while an answer is missing. */
function toFormerText(value: unknown) {
  const text = toMinute(String(value ?? '')).replace(/ 00:00$/, '')
  return /^\d+\.\d+$/.test(text) ? String(Number(text)) : text
}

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

const findArrived = <Row extends object>({ before, by, shown }: Unanswered, rows: Row[], idOf: (row: Row) => string | undefined) =>
  rows.find(row => !before.includes(idOf(row) ?? '') && [toMeaning, toFormerText].some(toText => shownOf(row, by, toText) === shown))

/**
 * What the user has seen standing in its list has arrived for them too: the same once more is another one. Answers where its
 * drafts are kept.
 */
export function settleSeen<Row extends object>(rows: Row[], idOf = (row: Row) => (row as { id?: string } | null)?.id) {
  const known = rows.filter(idOf)
  const seen = Object.entries(unanswered()).filter(([, sent]) => sent.by.length && findArrived(sent, known, idOf))
  for (const [name] of seen) note(name)
  return seen.flatMap(([, { draft }]) => draft ?? [])
}

const another = '再提交一次'
const change = '改为这次填写的内容'

/** By now the user may be anywhere: they read what it is about, and who has opened something there is asked after that. */
async function askUser<Answer>(from: Page | undefined, question: (show: typeof modal, title: string) => Promise<Answer>) {
  const here = topPage()
  const run = async (show = modal) => [await question(show, from?.title || '提示')]
  const [answer] = await askInTurn(run, here === from ? undefined : here?.path) ?? await run()
  return answer
}

async function askBeside(text: string, mayChange: boolean, from?: Page) {
  if (mayChange) {
    const actions = [change, another]
    const index = await askUser(from, (_, title) => actionSheet({ title, text: '上次的内容已提交成功，与这次填写的不同', actions }))
    return actions[index ?? -1]
  }
  const { confirm } = await askUser(from, (show, title) => show({ title, text, confirmText: another, cancelText: '不用了' }))
  return confirm ? another : undefined
}

/**
 * Sends what must not arrive twice. While it is on its way the same again joins it, and another one waits. When its answer is
 * lost, the list that it joins tells whether it has arrived: then, and before anything of its name is sent again. Answers
 * whether it stands with the service now, as the list shows it where that has told. It doesn't when an earlier one has
 * arrived, or may have, that isn't surely this one, and the user wants no other.
 */
export function sendOnce<Sent extends object, Row extends { id?: string }>(
  sent: Sent, send: (sent: Sent) => Promise<unknown>, arrival: Arrival<Sent, Row>,
) {
  const { name, byApp = [] } = arrival
  const from = topPage()
  const whole = markOf(JSON.stringify(sent, (field, value) => (byApp as string[]).includes(field) ? undefined : value))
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
  const { name, by, draft } = arrival
  async function ask() {
    const answer = await arrival.list({ pageNum: 1, pageSize: 100 })
    return Array.isArray(answer) ? answer : answer.rows
  }
  const idOf = ({ id }: Row) => id
  const lookFor = (lost: Unanswered) => async () => findArrived(lost, await ask(), idOf)

  const rows = await ask()
  const shown = shownOf(sent, by)
  const earlier = unanswered()[name] as Unanswered | undefined
  let arrived = earlier && findArrived(earlier, rows, idOf)
  if (earlier && !arrived && now() - earlier.time < mayArrive) arrived = await awaitArrival(lookFor(earlier))
  if (earlier && arrived) {
    const isSame = earlier.whole === whole
    const isIt = arrival.single && earlier.shown === shown
    const answer = isIt ? isSame ? arrived : await bringUpToDate(sent, arrived, arrival)
      : await settleBeside(sent, arrived, arrival, earlier, isSame)
    if (answer !== undefined) return answer
  }

  const before = [...rows, ...arrived ? [arrived] : []].map(row => idOf(row) ?? '')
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
    const found = isLost ? await awaitArrival(lookFor(own()))
      : earlier && !arrived && await quietly(lookFor(own())).catch(() => undefined)
    if (found) return found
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
  await askUser(from, (show, title) => show({ title, text, confirmText: '知道了', showCancel: false }))
  return false
}

/** One like it has arrived: the user tells what this one is. Answers nothing if it is wanted beside that one. */
async function settleBeside<Sent extends object, Row extends { id?: string }>(
  sent: Sent, arrived: Row, arrival: Begun<Sent, Row>, { time }: Unanswered, isSame: boolean,
) {
  const text = arrival.vague?.(arrived)
  if (isSame && !text && now() - time < stillTrying) return arrived
  const wanted = await askBeside(
    text ? `已有“${text}”的记录，可能就是上次提交的。再提交可能重复办理，仍要提交吗？`
      : isSame ? '相同内容上次已提交成功，要再提交一次吗？'
        : '上次的内容已提交成功，与这次填写的不同。这次的也要提交吗？',
    Boolean(arrival.change) && !isSame && !text,
    arrival.from,
  )
  if (wanted === another) return
  return wanted === change ? bringUpToDate(sent, arrived, arrival) : isSame && !text && arrived
}
