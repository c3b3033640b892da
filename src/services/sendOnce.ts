/** Sends each new record only once, and keeps a note about it until the server answers. */
import { isCancelledCall, isUnanswered, leaveFailureToCaller, quietly, showFailure, wasNotSent } from '@/api/failures'
import { forThisUser } from '@/api/token'
import { countNewRecord } from '@/api/userChanges'
import { blockRestart } from '@/platform/lifecycle'
import { isTimeKnown, now } from '@/platform/now'
import { topPage, type Page } from '@/platform/pages'
import { userKey } from '@/store/userKey'
import { awaitArrival, maySendAgain } from './awaitArrival'
import { createLostRecordFinder, type LostRecordSearch } from './lostRecord'
import { hashFields, hashRecord, hasSentLookalike, readUnanswered, storeLook, storeUnanswered, type Unanswered } from './unanswered'

const runningSends: { key: string, whole: number, page?: Page, run: Promise<unknown>, stopAsking: () => void }[] = []
export const isSending = (name: string) => runningSends.some(({ key }) => key === userKey(name))

/**
 * The result is the saved row, or `true` if the app doesn't know the row, or `false` if the user has decided not to send the record.
 * Questions to the user show on `page`.
 */
export function sendOnce<Sent extends object, Row extends { id?: string }>(
  sent: Sent, send: (sent: Sent) => Promise<unknown>, search: LostRecordSearch<Sent, Row>, page = topPage(),
): Promise<Row | boolean> {
  const { name, identifyBy, filledByApp } = search
  const whole = hashRecord(sent, filledByApp)
  const key = userKey(name)
  const findLatest = () => runningSends.filter(other => other.key === key).at(-1)
  const same = runningSends.find(other => other.key === key && other.whole === whole)
  const before = same ?? findLatest()
  const isElsewhere = before?.page !== page
  // Its question would wait on a covered page, and this record with it. If it has to be asked, it's asked here.
  if (isElsewhere) before?.stopAsking()
  if (same) return (same.run as Promise<Row | boolean>).then(result => result || !isElsewhere ? result : sendOnce(sent, send, search, page))

  const finder = createLostRecordFinder(search, page)
  const run = Promise.allSettled([before?.run])
    .then(forThisUser(async () => {
      const earlier = readUnanswered()[name]
      const decision = earlier ? await finder.settleEarlier(earlier, sent) : 'send'
      return decision === 'send' ? sendNew(sent, send, search, finder) : decision
    }))
    .then((result) => {
      if (!result) return result
      countNewRecord()
      storeLook(name, hashFields(sent, identifyBy))
      if (findLatest() === own) storeUnanswered(name)
      return result
    })
    .finally(() => void runningSends.splice(runningSends.indexOf(own), 1))
  const own = { key, whole, page, run, stopAsking: finder.stopAsking }
  runningSends.push(own)
  return blockRestart(run)
}

async function sendNew<Sent extends object, Row extends { id?: string }>(
  sent: Sent, send: (sent: Sent) => Promise<unknown>, search: LostRecordSearch<Sent, Row>,
  { listIds, findRow, confirmRow }: ReturnType<typeof createLostRecordFinder<Sent, Row>>,
): Promise<Row | true> {
  const { name, identifyBy, filledByApp, isUnique, draft } = search
  const earlier = readUnanswered()[name]
  const shown = hashFields(sent, identifyBy)
  const whole = hashRecord(sent, filledByApp)
  const mustList = search.listFirst || (!isUnique && (earlier || hasSentLookalike(name, shown)))
  const before = mustList ? await listIds() : search.knownIds?.()
  const begun = now()
  const describeSent = (): Unanswered => ({ by: identifyBy, shown, whole, before, begun, time: now(), draft: draft?.key })
  // The key is read now, because the user may have signed out when the answer comes.
  const notesKey = userKey('unanswered')
  const storeNote = (note?: Unanswered) => storeUnanswered(name, note, notesKey)
  storeNote(describeSent())
  try {
    await leaveFailureToCaller(() => send(sent))
    return true
  } catch (error) {
    const isLost = isUnanswered(error)
    const isShort = maySendAgain(error, search.isAcceptedOnce)
    // The server may have saved the record, and then the user looks for it at the top of the list.
    if (isLost) countNewRecord()
    storeNote(isShort || wasNotSent(error) ? earlier : isLost ? describeSent() : undefined)
    if (isCancelledCall(error)) throw error
    const findSent = () => findRow(describeSent())
    // The server may refuse this record because an earlier try has arrived after all.
    const found = isLost ? await awaitArrival(findSent, { isShort })
      : earlier && await quietly(findSent).catch(() => storeNote(earlier))
    const row = found && await confirmRow(found)
    if (typeof row === 'object') return row
    showFailure(error)
    throw error
  }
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
  const { findRow } = createLostRecordFinder(search)
  const found = await quietly(forThisUser(() => findRow(lost))).catch(() => undefined)
  if (!found?.isSure || isSending(name) || !removeDraft(lost.draft)) return
  storeUnanswered(name)
  storeLook(name, lost.shown)
}
