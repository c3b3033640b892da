/**
 * Notes of new records whose answer got lost. The phone keeps them for a day, so that the same record isn't sent twice after a restart
 * or an update.
 */
import dayjs from '@/platform/dayjs'
import { now } from '@/platform/now'
import { getStorage, setStorage } from '@/platform/storage'
import { ownKey } from '@/store/ownKey'
import { compareMeanings, meaningsOf } from '@/utils/sameValue'

export interface Unanswered {
  /** The fields that identify it in its list. */
  by: string[]
  /** A mark for the value of each of these fields. Releases until 25 December 2026 kept one for all: drop that in March 2027. */
  shown: number[] | number
  /** One mark for the whole record. */
  whole: number
  /** The ids of the rows that were in the list before. They are only needed if the rows don't show their time. */
  before?: string[]
  /** When it was sent. Releases up to December 2026 didn't store it. Make this required in March 2027. */
  begun?: number
  /** The latest time at which the app was still sending it. */
  time: number
  /** Where its form keeps what was typed. */
  draft?: string
}

/** Turns a text into a number, its mark. So the phone can compare private texts without storing them. An empty text gives 0. */
const markOf = (text: string) => [...text].reduce((mark, letter) => Math.imul(mark, 31) + letter.codePointAt(0)! | 0, 0)
/** Returns one mark for the whole record, without the fields named in `without`. */
export const markWhole = (record: object, without: string[] = []) =>
  markOf(JSON.stringify(record, (field, value) => without.includes(field) ? undefined : value))
export const markEach = (record: object, fields: string[]) => meaningsOf(record, fields).map(markOf)

const minute = 60 * 1000

export function readUnanswered(key = ownKey('unanswered')): Record<string, Unanswered | undefined> {
  const kept = Object.entries((getStorage(key) ?? {}) as Record<string, Unanswered>)
  return Object.fromEntries(kept.filter(([, { by, time }]) => by && now() - time < 24 * 60 * minute).slice(-20))
}
/** Stores a note that the record of this name has no answer yet. Without `sent`, it removes the note. */
export function noteUnanswered(name: string, sent?: Unanswered, key = ownKey('unanswered')) {
  const others = Object.entries(readUnanswered(key)).filter(([other]) => other !== name)
  setStorage(key, Object.fromEntries(sent ? [...others, [name, sent]] : others))
}

/** Compares a record with what was sent: it is the same one, another one, or says too little to tell. */
export const judgeRecord = (record: object, by: string[], shown: Unanswered['shown']) => typeof shown === 'number'
  ? compareMeanings([shown], [markOf(JSON.stringify(meaningsOf(record, by)))])
  : compareMeanings(shown, markEach(record, by))

/**
 * Finds the row that may be the lost record. Older rows don't count. `isSure` is true if all fields of `by` are the same. A list may
 * not show them all.
 */
export function findArrived<Row extends { id?: string }>({ by, shown, before = [], begun, time }: Unanswered, rows: Row[]) {
  const isOlder = ({ id = '', createTime }: { id?: string, createTime?: string }) =>
    before.includes(id) || (Boolean(createTime) && dayjs(createTime).isBefore((begun ?? time) - minute))
  const judged = rows.filter(row => !isOlder(row)).map(row => ({ row, verdict: judgeRecord(row, by, shown) }))
  const found = judged.find(({ verdict }) => verdict === 'same') ?? judged.find(({ verdict }) => verdict === 'open')
  return found && { row: found.row, isSure: found.verdict === 'same' }
}
