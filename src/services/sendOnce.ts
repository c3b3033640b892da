import { isUnanswered, quietly, type PageRequest } from '@/api/request'
import { modal } from '@/platform/dialogs'
import { getStorage, setStorage } from '@/platform/storage'
import { wait } from '@/platform/timers'
import { ownKey } from '@/store/ownKey'

/** Where a record stands once it has arrived, and what it is known by there. */
export interface Arrival<Sent, Row extends { id?: string }> {
  /** What of the user's may be on its way once: "repair", or `topic:${groupId}`. */
  name: string
  /** The user's own records, the newest first. */
  list: (page: PageRequest) => Promise<Row[] | { rows: Row[] }>
  /** Fields that the list shows as they were sent. */
  by: (keyof Sent & string)[]
  /** There can be only one: when an earlier try has arrived, it is done, whatever has been changed since. */
  single?: boolean
}

interface Unanswered {
  /** What its list held before. */
  before: string[]
  /** What its list shows of it, and all that it says. */
  shown: number
  whole: number
  time: number
}

/** Tells texts apart. What was said, a door's code or an illness, doesn't lie on the phone. */
const markOf = (text: string) => [...text].reduce((mark, letter) => Math.imul(mark, 31) + letter.codePointAt(0)! | 0, 0)

const oneDay = 24 * 3600 * 1000

/** What nobody has answered. A restart of the app must not send it again. */
function unanswered() {
  const kept = Object.entries((getStorage(ownKey('unanswered')) ?? {}) as Record<string, Unanswered>)
  return Object.fromEntries(kept.filter(([, { time }]) => Date.now() - time < oneDay).slice(-20))
}
function note(name: string, sent?: Unanswered) {
  const others = Object.entries(unanswered()).filter(([other]) => other !== name)
  setStorage(ownKey('unanswered'), Object.fromEntries(sent ? [...others, [name, sent]] : others))
}

/**
 * Sends what must not arrive twice. When its answer is lost, the list that it joins tells whether it has arrived: then, and
 * before anything of its name is sent again. Answers whether it stands with the service now. It doesn't when an earlier one
 * has arrived, this one says something else, and the user doesn't want both.
 */
export async function sendOnce<Sent extends object, Row extends { id?: string }>(
  sent: Sent, send: (sent: Sent) => Promise<unknown>, { name, list, by, single }: Arrival<Sent, Row>,
) {
  const shownOf = (record: Sent | Row) =>
    markOf(JSON.stringify(by.map(field => String((record as Record<string, unknown>)[field] ?? '').trim())))
  async function ask() {
    const answer = await list({ pageNum: 1, pageSize: 100 })
    return Array.isArray(answer) ? answer : answer.rows
  }
  const isArrived = ({ before, shown }: Unanswered, rows: Row[]) =>
    rows.some(row => !before.includes(row.id ?? '') && shownOf(row) === shown)

  const rows = await ask()
  const own = { before: rows.map(({ id }) => id ?? ''), shown: shownOf(sent), whole: markOf(JSON.stringify(sent)), time: Date.now() }
  const earlier = unanswered()[name] as Unanswered | undefined
  const hasArrived = Boolean(earlier && isArrived(earlier, rows))
  if (earlier && hasArrived) {
    note(name)
    if (single ? earlier.shown === own.shown : earlier.whole === own.whole) return true
    const { confirm } = await modal({
      title: '提示', text: '刚才提交的内容已经收到，现在填写的与它不同。需要把现在的内容另外提交一份吗？', confirmText: '再提交一份', cancelText: '不用了',
    })
    if (!confirm) return false
  }

  note(name, own)
  try {
    await send(sent)
  } catch (error) {
    const isLost = isUnanswered(error)
    const mayCome = isLost || (earlier && !hasArrived)
    for (let asked = 0; mayCome && asked < 3; asked++) {
      await wait(1000)
      if (!isArrived(own, await quietly(ask).catch(() => []))) continue
      note(name)
      return true
    }
    if (!mayCome) note(name)
    throw error
  }
  note(name)
  return true
}
