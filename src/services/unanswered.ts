/** What went out and nobody has answered. It is kept: after a restart, or an update, it must not go out again either. */
import dayjs from '@/platform/dayjs'
import { now } from '@/platform/now'
import { getStorage, setStorage } from '@/platform/storage'
import { ownKey } from '@/store/ownKey'
import { judge, meaningsOf } from '@/utils/sameValue'

export interface Unanswered {
  /** The records that its list held before, if those could be had. */
  before?: string[]
  by: string[]
  /** What it is known by, each by a mark; all as one from earlier releases. */
  shown: number[] | number
  /** All that it says. */
  whole: number
  /** When it was on its way for all that is known. */
  time: number
  /** Where its form keeps what was typed. */
  draft?: string
}

/** Tells texts apart; only none is 0. What was said, a door's code or an illness, doesn't lie on the phone. */
const markOf = (text: string) => [...text].reduce((mark, letter) => Math.imul(mark, 31) + letter.codePointAt(0)! | 0, 0)
/** Of all that is wanted, to the letter. */
export const markWhole = (wanted: object, but: string[] = []) =>
  markOf(JSON.stringify(wanted, (field, value) => but.includes(field) ? undefined : value))
export const markEach = (record: object, by: string[]) => meaningsOf(record, by).map(markOf)

const minute = 60 * 1000

export function unanswered(key = ownKey('unanswered')): Record<string, Unanswered | undefined> {
  const kept = Object.entries((getStorage(key) ?? {}) as Record<string, Unanswered>)
  return Object.fromEntries(kept.filter(([, { by, time }]) => by && now() - time < 24 * 60 * minute).slice(-20))
}
/** Notes that this waits for its answer, or that nothing of its name does any more. */
export function note(name: string, sent?: Unanswered, key = ownKey('unanswered')) {
  const others = Object.entries(unanswered(key)).filter(([other]) => other !== name)
  setStorage(key, Object.fromEntries(sent ? [...others, [name, sent]] : others))
}

/** The row that may be what was sent, the one that tells it all first; it `isSure` if it does, and wasn't there before. */
export function findArrived<Row extends { id?: string }>({ before, by, shown, time }: Unanswered, rows: Row[]) {
  const isNew = ({ id = '', createTime }: { id?: string, createTime?: string }) => before
    ? !before.includes(id)
    : !createTime || !dayjs(createTime).isBefore(time - minute)
  const verdictOn = (row: Row) => typeof shown === 'number'
    ? judge([shown], [markOf(JSON.stringify(meaningsOf(row, by)))])
    : judge(shown, markEach(row, by))
  const judged = rows.filter(isNew).map(row => ({ row, verdict: verdictOn(row) }))
  const found = judged.find(({ verdict }) => verdict === 'same') ?? judged.find(({ verdict }) => verdict === 'open')
  return found && { row: found.row, isSure: found.verdict === 'same' && Boolean(before) }
}
