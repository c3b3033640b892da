import { lateArrivalTime } from '@/api/changesInTurn'
import { isCancelledCall, isUnanswered, leaveFailureToCaller, quietly, showFailure, wasNotSent } from '@/api/failures'
import { isServerReachable } from '@/api/losses'
import type { PageRequest } from '@/api/request'
import { forThisUser } from '@/api/token'
import { countNewRecord } from '@/api/userChanges'
import { pageDialogs } from '@/platform/dialogs'
import { blockRestart } from '@/platform/lifecycle'
import { isTimeKnown, now } from '@/platform/now'
import { topPage, type Page } from '@/platform/pages'
import { userKey } from '@/store/userKey'
import { awaitArrival, maySendAgain } from './awaitArrival'
import {
  findSentRow, compareWithSent, hashFields, hashRecord, hasSentLookalike, retryTime, storeLook, storeUnanswered, readUnanswered,
  type Unanswered,
} from './unanswered'

export interface LostRecordSearch<Sent extends object, Row extends { id?: string }> {
  /** The kind of record, such as "repair" or `topic:${groupId}`. Two records of one kind are never sent at the same time. */
  name: string
  /** The user's own records, the newest first. */
  list: (page: PageRequest) => Promise<Row[] | { rows: Row[] }>
  /** Whether a row was cancelled, declined or closed. The app ignores such rows, because the user may send an equal record later. */
  isEnded?: (row: Row) => boolean
  /** The fields that identify the record, such as its kind and its time. The list needn't show them all. */
  identifyBy: (keyof Sent & string)[]
  /** Fields that the app fills in, such as the time. Two records are equal even if these fields differ. */
  filledByApp?: (keyof Sent & string)[]
  /** The text that describes a row to the user. By default, it consists of the fields in `identifyBy`. */
  describeRow?: (row: Row) => string
  /** Whether only one record can have these values in `identifyBy`, such as a car with its plate. */
  isUnique?: boolean
  /** Whether the server refuses a second record, so that the user can soon try again after the refusal of a proxy. */
  isAcceptedOnce?: boolean
  /**
   * Loads the list before each record is sent. Needed if users may send equal records, and the rows show no `createTime`. Without this, the
   * list loads first only if this phone has sent a record that looks the same within a day, or if the latest one got no answer.
   */
  listFirst?: boolean
  /** Returns the ids of the rows that the page has already loaded. Then the record can leave at once, without `listFirst`. */
  knownIds?: () => string[] | undefined
  /** Updates the record if the server already has an earlier version of it. If it is too late, this tells the user and returns false. */
  change?: (record: Sent & { id: string }, arrived: Row) => Promise<unknown>
  draft?: { key: string }
}

const runningSends: { key: string, whole: number, run: Promise<unknown> }[] = []
export const isSending = (name: string) => runningSends.some(({ key }) => key === userKey(name))

async function listCurrent<Sent extends object, Row extends { id?: string }>({ list, isEnded = () => false }: LostRecordSearch<Sent, Row>) {
  const answer = await list({ pageNum: 1, pageSize: 100 })
  return (Array.isArray(answer) ? answer : answer.rows).filter(row => !isEnded(row))
}

/** `removeDraft` returns false if the user has changed the form since the record was sent. */
export async function forgetArrived<Sent extends object, Row extends { id?: string }>(
  search: LostRecordSearch<Sent, Row>, removeDraft: (key?: string) => boolean = () => true,
) {
  const { name } = search
  const lost = readUnanswered()[name]
  // An ended note is removed from the phone, because it would count again as soon as the user begins a new draft.
  if (!lost && isTimeKnown()) storeUnanswered(name)
  if (!lost || isSending(name)) return
  const rows = await quietly(forThisUser(() => listCurrent(search))).catch((): Row[] => [])
  if (!findSentRow(lost, rows)?.isSure || isSending(name) || !removeDraft(lost.draft)) return
  storeUnanswered(name)
  storeLook(name, lost.shown)
}

/**
 * Sends a new record only once. The result is the saved row, or `true` if the app doesn't know the row, or `false` if the user has decided
 * not to send the record.
 */
export function sendOnce<Sent extends object, Row extends { id?: string }>(
  sent: Sent, send: (sent: Sent) => Promise<unknown>, search: LostRecordSearch<Sent, Row>, page = topPage(),
): Promise<Row | boolean> {
  const { name, filledByApp } = search
  const whole = hashRecord(sent, filledByApp)
  const key = userKey(name)
  const findLatest = () => runningSends.filter(other => other.key === key).at(-1)
  const same = runningSends.find(other => other.key === key && other.whole === whole)
  if (same) return same.run as Promise<Row | boolean>

  const run = Promise.allSettled([findLatest()?.run])
    .then(forThisUser(async () => {
      const earlier = readUnanswered()[name]
      const decision = earlier ? await settleEarlier(earlier, sent, search, whole, page) : 'send'
      if (decision === 'send') return sendNew(sent, send, search, whole, page)
      return decision !== 'stop' && decision
    }))
    .then((result) => {
      if (result) {
        countNewRecord()
        storeLook(name, hashFields(sent, search.identifyBy))
      }
      if (result && findLatest() === own) storeUnanswered(name)
      return result
    })
    .finally(() => void runningSends.splice(runningSends.indexOf(own), 1))
  const own = { key, whole, run }
  runningSends.push(own)
  return blockRestart(run)
}

async function chooseWithUser(page: Page | undefined, text: string, [confirmText, cancelText]: string[]) {
  const answer = forThisUser(async (words?: string) => words)
  const { confirm, isDismissed } = await pageDialogs(page)
    .modal({ title: page?.title || '提示', text, confirmText, cancelText, showCancel: Boolean(cancelText) })
  return answer(confirm ? confirmText : isDismissed ? undefined : cancelText)
}
const againText = '再提交一次'
const noText = '不用了'
const updateText = '替换上次的'
const bothText = '两份都要'

type FoundRow<Row extends { id?: string }> = NonNullable<ReturnType<typeof findSentRow<Row>>>

/** What happens to the new record, after a look for the earlier one that got no answer. */
type Decision =
  /** The earlier record hasn't arrived, or the user wants to send the new one too. */
  | 'send'
  /** The user doesn't want to send the new record, or hasn't answered the question. */
  | 'stop'

/** Returns the row if it is the record that got no answer. */
async function confirmRow<Sent extends object, Row extends { id?: string }>(
  { row, isSure }: FoundRow<Row>, { identifyBy, describeRow }: LostRecordSearch<Sent, Row>, page?: Page,
): Promise<Row | Decision> {
  if (isSure) return row
  const texts = identifyBy.map(field => String((row as Record<string, unknown>)[field] ?? '')).filter(text => /[^\w-]/.test(text))
  const description = describeRow?.(row) || texts.join('，').slice(0, 60)
  const text = `之前的提交没有收到结果。${description ? `已有“${description}”的记录` : '已有一条新记录'}，就是那次提交的吗？`
  const answer = await chooseWithUser(page, text, ['是的', '不是'])
  if (answer === '是的') return row
  return answer === '不是' ? 'send' : 'stop'
}

/** If the server can't be reached, the user reads this, and nothing is sent. */
async function stopIfUnreachable(error: unknown) {
  if (!isCancelledCall(error) && !(isUnanswered(error) && !await isServerReachable())) return
  showFailure(error)
  throw error
}

async function findEarlier<Sent extends object, Row extends { id?: string }>(
  earlier: Unanswered, search: LostRecordSearch<Sent, Row>, page?: Page,
): Promise<FoundRow<Row> | Decision> {
  const findRow = async () => findSentRow(earlier, await listCurrent(search))
  const mayStillArrive = now() - earlier.time < lateArrivalTime
  try {
    return await quietly(findRow) ?? (mayStillArrive ? await awaitArrival(findRow) : undefined) ?? 'send'
  } catch (error) {
    await stopIfUnreachable(error)
    const text = '上次提交没有收到结果，现在也查不到是否成功。再提交可能重复办理，仍要提交吗？'
    return await chooseWithUser(page, text, [againText, noText]) === againText ? 'send' : 'stop'
  }
}

/** Returns the earlier record's row if it counts as the result. */
async function settleEarlier<Sent extends object, Row extends { id?: string }>(
  earlier: Unanswered, sent: Sent, search: LostRecordSearch<Sent, Row>, whole: number, page?: Page,
): Promise<Row | Decision> {
  const found = await findEarlier(earlier, search, page)
  const row = typeof found === 'string' ? found : await confirmRow(found, search, page)
  if (typeof row === 'string') return row

  const { identifyBy, isUnique, change, draft } = search
  const isSame = earlier.whole === whole
  const isRecent = now() - earlier.time < retryTime
  const correct = async () => await change!({ ...sent, id: row.id! }, row) === false ? 'stop' : row
  if (isUnique) {
    if (compareWithSent(sent, identifyBy, earlier.shown) !== 'same') return 'send'
    if (isSame) return row
    if (change) return correct()
    await chooseWithUser(page, '上次的内容已提交成功，不能再改。这次填写的未提交，仍保留在表单中。', ['知道了'])
    return 'stop'
  }
  if (isSame) {
    if (isRecent) return row
    const choice = await chooseWithUser(page, '相同内容上次已提交成功，要再提交一次吗？', [againText, noText])
    return choice === againText ? 'send' : choice === noText ? row : 'stop'
  }
  if (!draft && !isRecent) return 'send'
  const text = `上次的内容已提交成功，与这次填写的不同。${change ? '要替换上次的，还是两份都要？' : '这次的也要提交吗？'}`
  const choice = await chooseWithUser(page, text, change ? [updateText, bothText] : [againText, noText])
  if (choice === updateText) return correct()
  return choice === againText || choice === bothText ? 'send' : 'stop'
}

/** Returns no ids if the server can be reached but doesn't show the list, because the record can be sent without them. */
async function listIds<Sent extends object, Row extends { id?: string }>(search: LostRecordSearch<Sent, Row>) {
  const rows = await quietly(() => listCurrent(search)).catch(async (error): Promise<Row[]> => {
    await stopIfUnreachable(error)
    return []
  })
  return rows.map(({ id = '' }) => id)
}

async function sendNew<Sent extends object, Row extends { id?: string }>(
  sent: Sent, send: (sent: Sent) => Promise<unknown>, search: LostRecordSearch<Sent, Row>, whole: number, page?: Page,
): Promise<Row | boolean> {
  const { name, identifyBy, isUnique, draft } = search
  const earlier = readUnanswered()[name]
  const mustList = search.listFirst || (!isUnique && (earlier || hasSentLookalike(name, hashFields(sent, identifyBy))))
  const before = mustList ? await listIds(search) : search.knownIds?.()
  const begun = now()
  const describeSent = (): Unanswered =>
    ({ by: identifyBy, shown: hashFields(sent, identifyBy), whole, before, begun, time: now(), draft: draft?.key })
  // The key is read now, because the user may have signed out when the answer comes.
  const notesKey = userKey('unanswered')
  storeUnanswered(name, describeSent())
  try {
    await leaveFailureToCaller(() => send(sent))
    return true
  } catch (error) {
    const isLost = isUnanswered(error)
    const isShort = maySendAgain(error, search.isAcceptedOnce)
    // The server may have saved the record, and then the user looks for it at the top of the list.
    if (isLost) countNewRecord()
    storeUnanswered(name, isShort || wasNotSent(error) ? earlier : isLost ? describeSent() : undefined, notesKey)
    if (isCancelledCall(error)) throw error
    const findSent = async () => findSentRow(describeSent(), await listCurrent(search))
    // The server may refuse this record because an earlier try has arrived after all.
    const found = isLost ? await awaitArrival(findSent, { isShort })
      : earlier && await quietly(findSent).catch(() => void storeUnanswered(name, earlier, notesKey))
    const row = found && await confirmRow(found, search, page)
    if (typeof row === 'object') return row
    showFailure(error)
    throw error
  }
}
