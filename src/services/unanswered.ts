/**
 * If a new record gets no answer, the phone keeps a note about the record, so that it isn't sent twice. The note stays for a day, or longer
 * if the form still contains the record.
 */
import dayjs from '@/platform/dayjs'
import { now } from '@/platform/now'
import { getStorage, setStorage } from '@/platform/storage'
import { userKey } from '@/store/userKey'
import { compareFields, fieldsToCompare } from '@/utils/sameValue'
import { asList } from '@/utils/shapes'

export interface Unanswered {
  /** The names of the fields by which the app finds the record in the server's list. */
  by: string[]
  /**
   * The hashes of these fields' values. Releases until 25 December 2026 stored one number. In March 2027, delete `| number` and its
   * case in `compareWithSent`.
   */
  shown: number[] | number
  /** The hash of the whole record. */
  whole: number
  /** The ids of the rows that were in the list before the record was sent. Only needed if the rows have no `createTime`. */
  before?: string[]
  /** When the app first tried to send it. Earlier releases didn't store it. In March 2027, make it required, and delete `?? time`. */
  begun?: number
  /** When the app last tried to send the record. */
  time: number
  draft?: string
}

/** Turns a text into a number, because the phone must not store private texts. An empty text gives 0, which means a missing value. */
const hashText = (text: string) => [...text].reduce((mark, letter) => Math.imul(mark, 31) + letter.codePointAt(0)! | 0, 0)
export const hashRecord = (record: object, without: string[] = []) =>
  hashText(JSON.stringify(record, (field, value) => without.includes(field) ? undefined : value))
export const hashFields = (record: object, fields: string[]) => fieldsToCompare(record, fields).map(hashText)

const minute = 60 * 1000
const day = 24 * 60 * minute
/** The time in ms within which an equal record counts as another try to send the first one. */
export const retryTime = 10 * minute
/** For this long, a form contains what it has sent without an answer. */
export const sentDraftTime = 60 * day

export function readUnanswered(key = userKey('unanswered')): Record<string, Unanswered | undefined> {
  const kept = Object.entries((getStorage(key) ?? {}) as Record<string, Unanswered>)
  const timeToKeep = (draft?: string) => draft && getStorage(draft) ? sentDraftTime : day
  return Object.fromEntries(kept.filter(([, { by, time, draft }]) => by && now() - time < timeToKeep(draft)).slice(-20))
}
export function storeUnanswered(name: string, sent?: Unanswered, key = userKey('unanswered')) {
  const others = Object.entries(readUnanswered(key)).filter(([other]) => other !== name)
  setStorage(key, Object.fromEntries(sent ? [...others, [name, sent]] : others))
}

/** What a record that has arrived looks like in the server's list. The app mustn't take it for the next one if that gets lost. */
interface SentLook { look: number, time: number }
const looksKey = () => userKey('sentLooks')
const readLooks = () => asList<SentLook>(getStorage(looksKey())).filter(({ time }) => now() - time < day)
const lookOf = (name: string, shown: Unanswered['shown']) => hashRecord({ name, shown })
export const hasSentLookalike = (name: string, shown: number[]) => readLooks().some(({ look }) => look === lookOf(name, shown))
export const storeLook = (name: string, shown: Unanswered['shown']) =>
  setStorage(looksKey(), [...readLooks(), { look: lookOf(name, shown), time: now() }].slice(-50))

/** Returns "open" if the row has too few fields to decide. */
export const compareWithSent = (record: object, by: string[], shown: Unanswered['shown']) => typeof shown === 'number'
  ? compareFields([shown], [hashText(JSON.stringify(fieldsToCompare(record, by)))])
  : compareFields(shown, hashFields(record, by))

/** `isSure` is false if the row lacks some of the fields in `by`. */
export function findSentRow<Row extends { id?: string }>({ by, shown, before = [], begun, time }: Unanswered, rows: Row[]) {
  /** A lost call arrives within minutes or never, so the user has made a later record in some other way. */
  const isLater = (createTime?: string) => Boolean(createTime) && dayjs(createTime).isAfter(time + retryTime)
  /** Some lists only show when a record was paid, which may be days after it was made. */
  function isOlderOrLater({ id = '', createTime, payTime }: { id?: string, createTime?: string, payTime?: string }) {
    const known = createTime || payTime
    return before.includes(id) || (Boolean(known) && dayjs(known).isBefore((begun ?? time) - minute)) || isLater(createTime)
  }
  const judged = rows.filter(row => !isOlderOrLater(row)).map(row => ({ row, verdict: compareWithSent(row, by, shown) }))
  const found = judged.find(({ verdict }) => verdict === 'same') ?? judged.find(({ verdict }) => verdict === 'open')
  return found && { row: found.row, isSure: found.verdict === 'same' }
}
