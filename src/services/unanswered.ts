/**
 * Notes of new records whose answer got lost. The phone keeps them for a day: after a restart, or an update, the same record must
 * not go out again either.
 */
import dayjs from '@/platform/dayjs'
import { now } from '@/platform/now'
import { getStorage, setStorage } from '@/platform/storage'
import { ownKey } from '@/store/ownKey'
import { compareMeanings, meaningsOf } from '@/utils/sameValue'

export interface Unanswered {
  /** The fields that identify it in its list. */
  by: string[]
  /** What these fields said, each as a mark. Releases until 25 December 2026 kept one mark for all: drop that in March 2027. */
  shown: number[] | number
  /** All that it said, as one mark. */
  whole: number
  /** The ids of the rows that its list held before, where these don't show their time. */
  before?: string[]
  /** When it was sent. Releases up to December 2026 didn't store it. Make this required in March 2027. */
  begun?: number
  /** When it could still arrive, as far as the phone knows. */
  time: number
  /** Where its form keeps what was typed. */
  draft?: string
}

/** A mark distinguishes texts without revealing them: a door's code or an illness doesn't lie on the phone. No text is 0. */
const markOf = (text: string) => [...text].reduce((mark, letter) => Math.imul(mark, 31) + letter.codePointAt(0)! | 0, 0)
/** Marks the whole record, to the letter, but for some fields. */
export const markWhole = (record: object, without: string[] = []) =>
  markOf(JSON.stringify(record, (field, value) => without.includes(field) ? undefined : value))
export const markEach = (record: object, fields: string[]) => meaningsOf(record, fields).map(markOf)

const minute = 60 * 1000

export function readUnanswered(key = ownKey('unanswered')): Record<string, Unanswered | undefined> {
  const kept = Object.entries((getStorage(key) ?? {}) as Record<string, Unanswered>)
  return Object.fromEntries(kept.filter(([, { by, time }]) => by && now() - time < 24 * 60 * minute).slice(-20))
}
/** Notes that a record of this name waits for its answer, or, without one, that none does any more. */
export function noteUnanswered(name: string, sent?: Unanswered, key = ownKey('unanswered')) {
  const others = Object.entries(readUnanswered(key)).filter(([other]) => other !== name)
  setStorage(key, Object.fromEntries(sent ? [...others, [name, sent]] : others))
}

/** Compares a record with what was sent: it is the same one, another one, or leaves something open. */
export const judgeRecord = (record: object, by: string[], shown: Unanswered['shown']) => typeof shown === 'number'
  ? compareMeanings([shown], [markOf(JSON.stringify(meaningsOf(record, by)))])
  : compareMeanings(shown, markEach(record, by))

/**
 * Finds the row that may be the lost record, among those that aren't known to be older. It `isSure` when the row says all the same:
 * a list needn't show everything.
 */
export function findArrived<Row extends { id?: string }>({ by, shown, before = [], begun, time }: Unanswered, rows: Row[]) {
  const isOlder = ({ id = '', createTime }: { id?: string, createTime?: string }) =>
    before.includes(id) || (Boolean(createTime) && dayjs(createTime).isBefore((begun ?? time) - minute))
  const judged = rows.filter(row => !isOlder(row)).map(row => ({ row, verdict: judgeRecord(row, by, shown) }))
  const found = judged.find(({ verdict }) => verdict === 'same') ?? judged.find(({ verdict }) => verdict === 'open')
  return found && { row: found.row, isSure: found.verdict === 'same' }
}
