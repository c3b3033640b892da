/** Looks in the user's list for a record that got no answer, and asks the user what the list doesn't tell. */
import { lateArrivalTime } from '@/api/changesInTurn'
import { createCancelError, isCancelledCall, isUnanswered, quietly, showFailure } from '@/api/failures'
import { isServerReachable } from '@/api/losses'
import type { PageRequest } from '@/api/request'
import { createUserCheck } from '@/api/token'
import { closeModals, pageDialogs } from '@/platform/dialogs'
import { now } from '@/platform/now'
import type { Page } from '@/platform/pages'
import { awaitArrival } from './awaitArrival'
import { compareWithSent, findSentRow, hashRecord, retryTime, type Unanswered } from './unanswered'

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

/** The row if it is the user's record, or 'send' if the new record must be sent, or false if the user doesn't want that. */
type Decision<Row> = Row | 'send' | false

/** The questions show on `page`. */
export function createLostRecordFinder<Sent extends object, Row extends { id?: string }>(
  search: LostRecordSearch<Sent, Row>, page?: Page,
) {
  /** Decides what happens to the new record `sent`, because the `earlier` one got no answer. */
  async function settleEarlier(earlier: Unanswered, sent: Sent): Promise<Decision<Row>> {
    const row = await findEarlier(earlier)
    if (typeof row !== 'object') return row

    const { identifyBy, filledByApp, isUnique, change, draft } = search
    const isSame = earlier.whole === hashRecord(sent, filledByApp)
    const isRecent = now() - earlier.time < retryTime
    const replaceRow = async () => await change!({ ...sent, id: row.id! }, row) !== false && row
    if (isUnique) {
      if (compareWithSent(sent, identifyBy, earlier.shown) !== 'same') return 'send'
      if (isSame) return row
      if (change) return replaceRow()
      return chooseWithUser('上次的内容已提交成功，不能再改。这次填写的未提交，仍保留在表单中。', { 知道了: false })
    }
    if (isSame && isRecent) return row
    if (isSame) return chooseWithUser('相同内容上次已提交成功，要再提交一次吗？', { 再提交一次: 'send', 不用了: row })
    if (!draft && !isRecent) return 'send'
    const text = '上次的内容已提交成功，与这次填写的不同。'
    if (!change) return chooseWithUser(`${text}这次的也要提交吗？`, { 再提交一次: 'send', 不用了: false })
    const choice = await chooseWithUser(`${text}要替换上次的，还是两份都要？`, { 替换上次的: 'replace', 两份都要: 'send' })
    return choice === 'replace' ? replaceRow() : choice
  }

  async function findEarlier(earlier: Unanswered): Promise<Decision<Row>> {
    const find = () => findRow(earlier)
    const mayStillArrive = now() - earlier.time < lateArrivalTime
    try {
      const found = await quietly(find) ?? (mayStillArrive ? await awaitArrival(find) : undefined)
      return found ? await confirmRow(found) : 'send'
    } catch (error) {
      await stopIfUnreachable(error)
      const text = '上次提交没有收到结果，现在也查不到是否成功。再提交可能重复办理，仍要提交吗？'
      const choice = await chooseWithUser(text, { 再提交一次: 'send', 不用了: false })
      // The list may load again by now.
      const found = choice && await quietly(find).catch((failure) => {
        if (isCancelledCall(failure)) throw failure // Another user may have signed in.
      })
      return found ? confirmRow(found) : choice
    }
  }

  const findRow = async (lost: Unanswered) => findSentRow(lost, await listCurrent())

  /** Asks the user whether it is the lost record, if the row has too few fields to be sure. */
  async function confirmRow({ row, isSure }: { row: Row, isSure: boolean }): Promise<Decision<Row>> {
    if (isSure) return row
    const { identifyBy, describeRow } = search
    const texts = identifyBy.map(field => String((row as Record<string, unknown>)[field] ?? '')).filter(text => /[^\w-]/.test(text))
    const description = describeRow?.(row) || texts.join('，').slice(0, 60)
    const found = description ? `已有“${description}”的记录` : '已有一条新记录'
    return chooseWithUser(`之前的提交没有收到结果。${found}，就是那次提交的吗？`, { 是的: row, 不是: 'send' })
  }

  let mayAsk = true
  const isDue = () => mayAsk
  /** Ends the question without an answer, also if it hasn't opened yet. */
  function stopAsking() {
    mayAsk = false
    closeModals(isDue)
  }

  /** `results` contains the buttons' texts, and what this returns for each. If the user closes the question, it returns false. */
  async function chooseWithUser<const Result>(text: string, results: Record<string, Result>) {
    if (!mayAsk) return false
    const isSameUser = createUserCheck()
    const [confirmText, cancelText] = Object.keys(results)
    const { confirm, isDismissed } = await pageDialogs(page)
      .modal({ title: page?.title || '提示', text, confirmText, cancelText, showCancel: Boolean(cancelText), outlivesPage: true }, isDue)
    if (!isSameUser()) throw createCancelError()
    return !isDismissed && results[confirm ? confirmText : cancelText]
  }

  /** Returns no ids if the server can be reached but doesn't show the list, because the record can be sent without them. */
  async function listIds() {
    try {
      return (await quietly(listCurrent)).map(({ id = '' }) => id)
    } catch (error) {
      await stopIfUnreachable(error)
      return []
    }
  }

  async function listCurrent() {
    const { list, isEnded = () => false } = search
    const answer = await list({ pageNum: 1, pageSize: 100 })
    return (Array.isArray(answer) ? answer : answer.rows).filter(row => !isEnded(row))
  }

  return { settleEarlier, listIds, findRow, confirmRow, stopAsking }
}

/** If the server can't be reached, the user reads this, and nothing is sent. */
async function stopIfUnreachable(error: unknown) {
  if (!isUnanswered(error)) return
  if (!isCancelledCall(error) && await isServerReachable()) return
  showFailure(error)
  throw error
}
