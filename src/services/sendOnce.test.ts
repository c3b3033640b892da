import { fireEvent, waitFor, within } from '@testing-library/dom'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { ApiError } from '@/api/request'
import { removeStorage } from '@/platform/storage'
import { dialogs, openApp } from '../../test/app'
import { sendOnce, settleSeen, type Arrival } from './sendOnce'

interface Gift { kind: string, to: string, amount: number }
type Entry = Gift & { id: string }
let rows: Entry[] = []
const add = (entry: Gift) => void rows.unshift({ ...entry, id: String(rows.length + 1) })

const never = new Promise(() => {})
const toChen = { kind: '转赠', to: '陈建国', amount: 60 }
const toLin = { ...toChen, to: '林小雨' }
const purchase = { kind: '兑换', to: '', amount: 60 }

const whole: Arrival<Gift, Entry> = { name: 'gift', list: async () => [...rows], by: ['kind', 'to', 'amount'] }
/** A list that shows no more than how much it was. */
const vague: Arrival<Gift, Entry> = { ...whole, by: ['amount'], vague: ({ kind, to }) => `${kind}${to}` }
const give = (gift: Gift, arrival = whole, answer: Promise<unknown> = Promise.resolve()) =>
  sendOnce(gift, (gift) => {
    add(gift)
    return answer
  }, arrival)

const idOf = ({ id }: Entry) => id
const hoursLater = () => void vi.setSystemTime(Date.now() + 5 * 3600 * 1000)
const again = '再提交一份'
const no = '不用了'

beforeAll(() => openApp())
beforeEach(() => {
  rows = [{ ...toChen, id: '0' }]
  removeStorage('unanswered')
})
afterEach(() => void vi.useRealTimers())

/** What became of a gift whose answer nobody heard, what came in between, and what is sent then. */
test.each<{
  case: string
  isLost?: boolean
  between?: () => void
  next?: Gift
  arrival?: Arrival<Gift, Entry>
  /** What the user is asked, and answers. */
  question?: [text: RegExp, answer: string]
  /** Whether the gift stands, and how many have come. */
  stands?: boolean
  count: number
}>([
  { case: 'the same again has arrived', count: 1 },
  { case: 'the same again has never arrived', isLost: true, count: 1 },
  { case: 'the same is wanted twice: the first was seen in its list', between: () => settleSeen(rows, idOf), count: 2 },
  { case: 'the same is wanted twice: nobody knows', between: hoursLater, question: [/相同内容已经收到/, again], count: 2 },
  { case: 'the same is tried again, hours later', between: hoursLater, question: [/相同内容已经收到/, no], count: 1 },
  { case: 'another one of equal amount in between', isLost: true, between: () => add(purchase), count: 2 },
  { case: 'another receiver', next: toLin, question: [/与它不同/, again], count: 2 },
  { case: 'no other receiver after all', next: toLin, question: [/与它不同/, no], stands: false, count: 1 },
  {
    case: 'a purchase isn\'t the gift, though its list doesn\'t tell', arrival: vague, isLost: true, between: () => add(purchase),
    question: [/已有“兑换”/, again], count: 2,
  },
  { case: 'a list that doesn\'t tell shows the gift', arrival: vague, question: [/已有“转赠陈建国”/, no], stands: false, count: 1 },
])('$case', async ({ isLost, between, next = toChen, arrival = whole, question, stands = true, count }) => {
  vi.useFakeTimers({ toFake: ['Date'] })
  void give(toChen, arrival, never)
  await waitFor(() => expect(rows).toHaveLength(2))
  if (isLost) rows.shift()
  between?.()
  const giving = give(next, arrival)
  if (question) {
    const dialog = await waitFor(() => dialogs().getAllByText(question[0]).at(-1)!.closest<HTMLElement>('[role=dialog]')!)
    fireEvent.click(within(dialog).getByText(question[1]))
  }
  expect(Boolean(await giving)).toBe(stands)
  expect(rows).toHaveLength(1 + count)
  // By now the user has been told: the same once more is another one.
  expect(await give(next, arrival)).toBe(true)
  expect(rows).toHaveLength(2 + count)
})

test('a lost answer is looked for at once, and what has been changed since joins the only one', async () => {
  const lost = Promise.reject(new ApiError({ code: 'REQUEST_FAIL', msg: '' }))
  expect(await give(toChen, vague, lost)).toMatchObject(toChen)
  const change = vi.fn(async () => {})
  const only: typeof whole = { ...whole, by: ['to'], single: true, change }
  void give(toChen, only, never)
  await waitFor(() => expect(rows).toHaveLength(3))
  expect(await give({ ...toChen, amount: 80 }, only)).toBeTruthy()
  expect([rows.length, change.mock.calls]).toEqual([3, [[{ ...toChen, amount: 80, id: rows[0].id }, rows[0]]]])
})
