import { isUnanswered, quietly, type PageRequest } from '@/api/request'
import { modal } from '@/platform/dialogs'
import { getStorage, setStorage } from '@/platform/storage'
import { wait } from '@/platform/timers'
import { ownKey } from '@/store/ownKey'
import { toMinute } from '@/utils/dateTime'

/** Where a record stands once it has arrived, and what it is known by there. */
export interface Arrival<Sent extends object, Row extends { id?: string }> {
  /** What of the user's may be on its way once: "repair", or `topic:${groupId}`. */
  name: string
  /** The user's own records, the newest first. */
  list: (page: PageRequest) => Promise<Row[] | { rows: Row[] }>
  /** All that makes it this one and that the list shows as it was sent: for whom it is, of which kind, when. */
  by: (keyof Sent & string)[]
  /** How a record reads that the list doesn't show all of: only the user can tell whether it is this one. */
  vague?: (row: Row) => string | undefined
  /** There can be only one: an earlier try that has arrived is this one, whatever has been changed since. */
  single?: boolean
  /** Brings what has been changed since into the single one. */
  change?: (record: Sent & { id: string }, arrived: Row) => Promise<unknown>
}

interface Unanswered {
  /** What its list held before. */
  before: string[]
  by: string[]
  /** What its list shows of it, and all that it says. */
  shown: number
  whole: number
  time: number
}

/** Tells texts apart. What was said, a door's code or an illness, doesn't lie on the phone. */
const markOf = (text: string) => [...text].reduce((mark, letter) => Math.imul(mark, 31) + letter.codePointAt(0)! | 0, 0)
/** The service may write a time or an amount otherwise than it was sent. */
function toShown(value: unknown) {
  const text = toMinute(String(value ?? '')).replace(/ 00:00$/, '')
  return /^\d+\.\d+$/.test(text) ? String(Number(text)) : text
}
const shownOf = (record: object, by: string[]) =>
  markOf(JSON.stringify(by.map(field => toShown((record as Record<string, unknown>)[field]))))

const minute = 60 * 1000
/** So long who sends the same again is still trying. Later nobody knows whether they have heard of the first one and want another. */
const stillTrying = 10 * minute

/** What nobody has answered. A restart of the app must not send it again. */
function unanswered() {
  const kept = Object.entries((getStorage(ownKey('unanswered')) ?? {}) as Record<string, Unanswered>)
  return Object.fromEntries(kept.filter(([, { by, time }]) => by && Date.now() - time < 24 * 60 * minute).slice(-20))
}
function note(name: string, sent?: Unanswered) {
  const others = Object.entries(unanswered()).filter(([other]) => other !== name)
  setStorage(ownKey('unanswered'), Object.fromEntries(sent ? [...others, [name, sent]] : others))
}

const findArrived = <Row extends object>({ before, by, shown }: Unanswered, rows: Row[], idOf: (row: Row) => string | undefined) =>
  rows.find(row => !before.includes(idOf(row) ?? '') && shownOf(row, by) === shown)

/** What the user has seen standing in its list has arrived for them too: the same once more is another one. */
export function settleSeen<Row extends object>(rows: Row[], idOf: (row: Row) => string | undefined) {
  const known = rows.filter(idOf)
  for (const [name, sent] of Object.entries(unanswered())) if (sent.by.length && findArrived(sent, known, idOf)) note(name)
}

async function wantsAnother(text: string) {
  const { confirm } = await modal({ title: '提示', text, confirmText: '再提交一份', cancelText: '不用了' })
  return confirm
}

/**
 * Sends what must not arrive twice. When its answer is lost, the list that it joins tells whether it has arrived: then, and
 * before anything of its name is sent again. Answers whether it stands with the service now, as the list shows it where that
 * has told. It doesn't when an earlier one has arrived, or may have, that isn't surely this one, and the user wants no other.
 */
export async function sendOnce<Sent extends object, Row extends { id?: string }>(
  sent: Sent, send: (sent: Sent) => Promise<unknown>, { name, list, by, vague, single, change }: Arrival<Sent, Row>,
): Promise<Row | boolean> {
  async function ask() {
    const answer = await list({ pageNum: 1, pageSize: 100 })
    return Array.isArray(answer) ? answer : answer.rows
  }
  const idOf = ({ id }: Row) => id

  const rows = await ask()
  const own: Unanswered = {
    before: rows.map(({ id }) => id ?? ''), by, shown: shownOf(sent, by), whole: markOf(JSON.stringify(sent)), time: Date.now(),
  }
  const earlier = unanswered()[name] as Unanswered | undefined
  const arrived = earlier && findArrived(earlier, rows, idOf)
  if (earlier && arrived) {
    const isSame = earlier.whole === own.whole
    if (single && earlier.shown === own.shown) {
      if (!isSame) await change?.({ ...sent, id: arrived.id! }, arrived)
      note(name)
      return arrived
    }
    note(name)
    const text = vague?.(arrived)
    if (isSame && !text && own.time - earlier.time < stillTrying) return arrived
    const isWanted = await wantsAnother(
      text ? `上次提交没有收到回复，但记录中已有“${text}”。需要再提交一份吗？`
        : isSame ? '之前提交的相同内容已经收到。需要再提交一份吗？'
          : '刚才提交的内容已经收到，现在填写的与它不同。需要把现在的内容另外提交一份吗？',
    )
    if (!isWanted) return isSame && !text && arrived
  }

  note(name, own)
  try {
    await send(sent)
  } catch (error) {
    const mayCome = isUnanswered(error) || (earlier && !arrived)
    for (let asked = 0; mayCome && asked < 3; asked++) {
      await wait(1000)
      const found = findArrived(own, await quietly(ask).catch(() => []), idOf)
      if (!found) continue
      note(name)
      return found
    }
    if (!mayCome) note(name)
    throw error
  }
  note(name)
  return true
}
