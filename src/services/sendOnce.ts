import { lateArrivalTime } from '@/api/changesInTurn'
import {
  forThisUser, isCalledOff, isServiceReachable, isUnanswered, leaveFailureToCaller, quietly, tellFailure, type PageRequest,
} from '@/api/request'
import { modal } from '@/platform/dialogs'
import { holdRestart } from '@/platform/lifecycle'
import { now } from '@/platform/now'
import { topPage } from '@/platform/pages'
import { ownKey } from '@/store/ownKey'
import { awaitArrival } from './awaitArrival'
import { findArrived, judgeRecord, markEach, markWhole, noteUnanswered, readUnanswered, type Unanswered } from './unanswered'

/** Says in which list a new record appears, and by which fields the app finds it there. */
export interface Arrival<Sent extends object, Row extends { id?: string }> {
  /** Names the kind of record, such as "repair" or `topic:${groupId}`. Only one of each kind is sent at a time. */
  name: string
  /** Lists the user's own records, the newest first. */
  list: (page: PageRequest) => Promise<Row[] | { rows: Row[] }>
  /** True for a row that was cancelled, declined or closed. The same record sent again is then a new one. */
  isOver?: (row: Row) => boolean
  /** The fields that identify the record, such as its kind and its time. The list needn't show them all. */
  by: (keyof Sent & string)[]
  /** Fields that the app fills in by itself, such as the time. Records that differ only in these are the same. */
  byApp?: (keyof Sent & string)[]
  /** Describes a row to the user, if the fields of `by` aren't enough. */
  say?: (row: Row) => string
  /** There can be only one record with the same `by`, such as one car with this plate. */
  single?: boolean
  /**
   * Reads the list before each sending too. Only for lists whose rows say too little to distinguish an older record from the new one, for
   * example without a time.
   */
  listFirst?: boolean
  /** Writes a correction into the record that has arrived. It tells the user and returns false if it is too late for that. */
  change?: (record: Sent & { id: string }, arrived: Row) => Promise<unknown>
  /** The form's draft. It is removed once the record turns out to have arrived. */
  draft?: { key: string }
}

/** The records that are being sent, the latest last. The user may leave a form while it is sent, and fill it in again. */
const onItsWay: { key: string, whole: number, run: Promise<unknown> }[] = []
const isOnItsWay = (name: string) => onItsWay.some(({ key }) => key === ownKey(name))

async function listStanding<Sent extends object, Row extends { id?: string }>({ list, isOver = () => false }: Arrival<Sent, Row>) {
  const answer = await list({ pageNum: 1, pageSize: 100 })
  return (Array.isArray(answer) ? answer : answer.rows).filter(row => !isOver(row))
}

/**
 * Looks in the list for a record whose answer got lost. If it is there, `endDraft` removes the draft, and the search ends. If the
 * form holds something newer, `endDraft` returns false, and the search goes on.
 */
export async function settleArrived<Sent extends object, Row extends { id?: string }>(
  arrival: Arrival<Sent, Row>, endDraft: (key?: string) => boolean = () => true,
) {
  const { name } = arrival
  const lost = readUnanswered()[name]
  if (!lost || isOnItsWay(name)) return
  const rows = await quietly(forThisUser(() => listStanding(arrival))).catch((): Row[] => [])
  if (findArrived(lost, rows)?.isSure && !isOnItsWay(name) && endDraft(lost.draft)) noteUnanswered(name)
}

/**
 * Sends a new record that must not arrive twice. If the same record is already being sent, it isn't sent again. Another record waits.
 * When the answer is lost, the user's own list tells whether the record has arrived: at once, and before the next one is sent.
 * Returns the row or true if the record stands now, and false if the user didn't want it after all.
 */
export function sendOnce<Sent extends object, Row extends { id?: string }>(
  sent: Sent, send: (sent: Sent) => Promise<unknown>, arrival: Arrival<Sent, Row>,
): Promise<Row | boolean> {
  const { name, byApp } = arrival
  const title = topPage()?.title || '提示'
  const whole = markWhole(sent, byApp)
  const key = ownKey(name)
  const findLatest = () => onItsWay.filter(other => other.key === key).at(-1)
  const same = onItsWay.find(other => other.key === key && other.whole === whole)
  if (same) return same.run as Promise<Row | boolean>

  const run = Promise.allSettled([findLatest()?.run])
    .then(forThisUser(async () => {
      const earlier = readUnanswered()[name]
      return (earlier && await settleEarlier(earlier, sent, arrival, whole, title)) ?? sendNew(sent, send, arrival, whole, title)
    }))
    .then((stands) => {
      // If another record waits, the note stays. The user didn't know that this one would arrive, and is asked about the two.
      if (stands && findLatest() === own) noteUnanswered(name)
      return stands
    })
    .finally(() => void onItsWay.splice(onItsWay.indexOf(own), 1))
  const own = { key, whole, run }
  onItsWay.push(own)
  return holdRestart(run)
}

/** Returns the chosen words, or nothing if the question was closed. The user may be on any page by now: the title says what it is about. */
async function chooseWithUser(title: string, text: string, [confirmText, cancelText]: string[]) {
  const answer = forThisUser(async (words?: string) => words)
  const { confirm, isDismissed } = await modal({ title, text, confirmText, cancelText, showCancel: Boolean(cancelText) })
  return answer(confirm ? confirmText : isDismissed ? undefined : cancelText)
}
const againText = '再提交一次'
const noText = '不用了'
const updateText = '修改上次的'

/** If the list doesn't say enough, the user says whether this row is the lost record. Returns false if they don't answer. */
async function confirmRow<Sent extends object, Row extends { id?: string }>(
  { row, isSure }: NonNullable<ReturnType<typeof findArrived<Row>>>, { by, say }: Arrival<Sent, Row>, title: string,
) {
  if (isSure) return row
  const texts = by.map(field => String((row as Record<string, unknown>)[field] ?? '')).filter(text => /[^\w-]/.test(text))
  const text = `之前的提交没有收到结果。已有“${say?.(row) || texts.join('，').slice(0, 60) || '新'}”的记录，就是那次提交的吗？`
  const answer = await chooseWithUser(title, text, ['是的', '不是'])
  return answer === '是的' ? row : answer ? undefined : false
}

/** Within this time, in ms, the same record counts as another try. Later the user may want a second one. */
const stillTrying = 10 * 60 * 1000

/**
 * Finds out whether an earlier record of the same name has arrived, before the new one is sent. Returns nothing if the new one is to
 * be sent. Otherwise it returns the result of `sendOnce`.
 */
async function settleEarlier<Sent extends object, Row extends { id?: string }>(
  earlier: Unanswered, sent: Sent, arrival: Arrival<Sent, Row>, whole: number, title: string,
): Promise<Row | false | undefined> {
  const { by, single, change, draft } = arrival
  const findEarlier = async () => findArrived(earlier, await listStanding(arrival))
  const mayStillArrive = now() - earlier.time < lateArrivalTime
  let found
  try {
    found = await quietly(findEarlier) ?? (mayStillArrive ? await awaitArrival(findEarlier) : undefined)
  } catch (error) {
    // Without a network the new record wouldn't arrive either. If the service only refuses the list, the user decides.
    if (isCalledOff(error) || (isUnanswered(error) && !await isServiceReachable())) {
      tellFailure(error)
      throw error
    }
    const text = '上次提交没有收到结果，现在也查不到是否成功。再提交可能重复办理，仍要提交吗？'
    return await chooseWithUser(title, text, [againText, noText]) === againText ? undefined : false
  }
  const row = found && await confirmRow(found, arrival, title)
  if (!row) return row

  const isSame = earlier.whole === whole
  const isRecent = now() - earlier.time < stillTrying
  const correct = async () => await change!({ ...sent, id: row.id! }, row) === false ? false : row
  if (single) {
    if (judgeRecord(sent, by, earlier.shown) !== 'same') return undefined
    if (isSame) return row
    if (change) return correct()
    await chooseWithUser(title, '上次的内容已提交成功，不能再改。这次填写的未提交，仍保留在表单中。', ['知道了'])
    return false
  }
  if (isSame) {
    if (isRecent) return row
    return await chooseWithUser(title, '相同内容上次已提交成功，要再提交一次吗？', [againText, noText]) === againText ? undefined : row
  }
  // If a form has no draft and is filled in much later, it is about something else.
  if (!draft && !isRecent) return undefined
  const text = `上次的内容已提交成功，与这次填写的不同。${change ? '' : '这次的也要提交吗？'}`
  const choice = await chooseWithUser(title, text, change ? [updateText, againText] : [againText, noText])
  if (choice === updateText) return correct()
  return choice === againText ? undefined : false
}

/** Lists the records that stand already. A service that only refuses its list may still take the new one. */
async function listIds<Sent extends object, Row extends { id?: string }>(arrival: Arrival<Sent, Row>) {
  const rows = await quietly(() => listStanding(arrival)).catch((error): Row[] => {
    if (isCalledOff(error)) throw error
    return []
  })
  return rows.map(({ id = '' }) => id)
}

async function sendNew<Sent extends object, Row extends { id?: string }>(
  sent: Sent, send: (sent: Sent) => Promise<unknown>, arrival: Arrival<Sent, Row>, whole: number, title: string,
): Promise<Row | boolean> {
  const { name, by, draft } = arrival
  const hadEarlier = Boolean(readUnanswered()[name])
  const before = arrival.listFirst ? await listIds(arrival) : undefined
  const begun = now()
  const note = (): Unanswered => ({ by, shown: markEach(sent, by), whole, before, begun, time: now(), draft: draft?.key })
  // The user may have signed out when the answer comes. The note still belongs to them, so we read its key now.
  const notes = ownKey('unanswered')
  noteUnanswered(name, note())
  try {
    await leaveFailureToCaller(() => send(sent))
    return true
  } catch (error) {
    const isLost = isUnanswered(error)
    noteUnanswered(name, isLost ? note() : undefined, notes)
    if (isCalledOff(error)) throw error
    const findSent = async () => findArrived(note(), await listStanding(arrival))
    // A refusal may mean that the earlier record has come after all.
    const found = isLost ? await awaitArrival(findSent) : hadEarlier && await quietly(findSent).catch(() => undefined)
    const row = found && await confirmRow(found, arrival, title)
    if (row) return row
    tellFailure(error)
    throw error
  }
}
