/**
 * If the app sends a new record and gets no answer, it doesn't know whether the server has the record. It stores a note about it on the
 * phone for a day. So the same record isn't sent twice, even after a restart.
 */
import dayjs from '@/platform/dayjs'
import { now } from '@/platform/now'
import { getStorage, setStorage } from '@/platform/storage'
import { userKey } from '@/store/userKey'
import { compareFields, fieldsToCompare } from '@/utils/sameValue'

export interface Unanswered {
  /** The names of the fields by which the app finds the record in the server's list. */
  by: string[]
  /** The hashes of these fields' values. Releases until 25 December 2026 stored a single number. Remove `| number` in March 2027. */
  shown: number[] | number
  /** The hash of the whole record. */
  whole: number
  /** The ids of the rows that were in the list before the record was sent. They are only needed if the rows have no `createTime`. */
  before?: string[]
  /** The time at which the record was sent. Releases up to December 2026 didn't store it. Make this required in March 2027. */
  begun?: number
  /** The last time at which the app was still sending the record. */
  time: number
  /** The storage key of the form's draft. */
  draft?: string
}

/** Turns a text into a number, so that the phone doesn't store private texts. An empty text gives 0, which counts as a missing value. */
const hashText = (text: string) => [...text].reduce((mark, letter) => Math.imul(mark, 31) + letter.codePointAt(0)! | 0, 0)
/** Returns one hash for a whole record. The fields in `without` don't count. */
export const hashRecord = (record: object, without: string[] = []) =>
  hashText(JSON.stringify(record, (field, value) => without.includes(field) ? undefined : value))
export const hashFields = (record: object, fields: string[]) => fieldsToCompare(record, fields).map(hashText)

const minute = 60 * 1000

/** Returns the latest notes by their names. Notes that are older than a day don't count. */
export function readUnanswered(key = userKey('unanswered')): Record<string, Unanswered | undefined> {
  const kept = Object.entries((getStorage(key) ?? {}) as Record<string, Unanswered>)
  return Object.fromEntries(kept.filter(([, { by, time }]) => by && now() - time < 24 * 60 * minute).slice(-20))
}
/** Stores the note with this name. Without `sent`, it removes the note. */
export function storeUnanswered(name: string, sent?: Unanswered, key = userKey('unanswered')) {
  const others = Object.entries(readUnanswered(key)).filter(([other]) => other !== name)
  setStorage(key, Object.fromEntries(sent ? [...others, [name, sent]] : others))
}

/**
 * Compares a record from the server's list with the one that was sent. Returns "same", "other", or "open" if fields are missing, so that
 * one can't tell.
 */
export const compareWithSent = (record: object, by: string[], shown: Unanswered['shown']) => typeof shown === 'number'
  ? compareFields([shown], [hashText(JSON.stringify(fieldsToCompare(record, by)))])
  : compareFields(shown, hashFields(record, by))

/**
 * Finds the row in the server's list that may be the sent record. Rows that are older than the record don't count. `isSure` is true if
 * all fields in `by` are the same. It is false if the row doesn't have all of them.
 */
export function findSentRow<Row extends { id?: string }>({ by, shown, before = [], begun, time }: Unanswered, rows: Row[]) {
  const isOlder = ({ id = '', createTime }: { id?: string, createTime?: string }) =>
    before.includes(id) || (Boolean(createTime) && dayjs(createTime).isBefore((begun ?? time) - minute))
  const judged = rows.filter(row => !isOlder(row)).map(row => ({ row, verdict: compareWithSent(row, by, shown) }))
  const found = judged.find(({ verdict }) => verdict === 'same') ?? judged.find(({ verdict }) => verdict === 'open')
  return found && { row: found.row, isSure: found.verdict === 'same' }
}
