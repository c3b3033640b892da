import { fireEvent, waitFor, within } from '@testing-library/dom'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { ApiError, request } from '@/api/request'
import { useDraftCleanup } from '@/composables/useDraftCleanup'
import dayjs from '@/platform/dayjs'
import { dismissDialogs, isDialogOpen, showLoading, shownToast } from '@/platform/dialogs'
import { removeStorage } from '@/platform/storage'
import { Refusal } from '../../sandbox/http'
import { dialogs, inPage, openApp, signIn } from '../../test/app'
import { sandbox } from '../../test/sandbox'
import { sendChange } from './sendChange'
import { sendOnce, forgetArrived, type LostRecordSearch } from './sendOnce'

interface Gift { kind: string, to: string, amount: number }
interface Entry extends Partial<Gift> { id: string, createTime: string, about?: string }
let rows: Entry[] = []
const add = (entry: Gift) => void rows.unshift({ ...entry, id: String(rows.length + 1), createTime: dayjs().format('YYYY-MM-DD HH:mm:ss') })

const toChen = { kind: '转赠', to: '陈建国', amount: 60 }
const toLin = { ...toChen, to: '林小雨' }
const purchase = { kind: '兑换', to: '', amount: 60 }

let isOffline = false
let refusal: ApiError | undefined
async function list() {
  if (isOffline) throw lost()
  if (refusal) throw refusal
  return [...rows]
}
const lost = () => new ApiError({ code: 'REQUEST_FAIL', msg: '网络异常' })

const whole: LostRecordSearch<Gift, Entry> = { name: 'gift', list, identifyBy: ['kind', 'to', 'amount'] }
/** A list that shows the amount of a gift, but puts its kind and its receiver together into one text. */
const vague: LostRecordSearch<Gift, Entry> = {
  ...whole,
  list: async () => (await list()).map(({ id, createTime, amount, kind, to }) => ({ id, createTime, amount, about: `${kind}${to}` })),
  describeRow: ({ about = '' }) => about,
}
const change = vi.fn(async (gift: Gift & { id: string }) => void (rows = rows.map(row => row.id === gift.id ? { ...row, ...gift } : row)))
const changeable = { ...whole, change }
const only: typeof whole = { ...whole, identifyBy: ['to'], isUnique: true }
const give = (gift: Gift, arrival = whole, answer: () => Promise<unknown> = async () => {}) =>
  sendOnce(gift, (gift) => {
    add(gift)
    return answer()
  }, arrival)

/** Sends a gift whose answer gets lost. The network stays off while the app looks for the gift, and is back a minute later. */
async function giveUnanswered(arrival: typeof whole) {
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] })
  const giving = give(toChen, arrival, async () => {
    isOffline = true
    throw lost()
  }).catch(error => error)
  await vi.advanceTimersByTimeAsync(5000)
  expect(await giving).toBeInstanceOf(ApiError)
  isOffline = false
  const now = Date.now() + 60 * 1000
  vi.useRealTimers()
  vi.useFakeTimers({ toFake: ['Date'], now })
}

const hoursLater = () => void vi.setSystemTime(Date.now() + 5 * 3600 * 1000)
const again = '再提交一次'
const no = '不用了'

/** Opens the form again, which then looks for the gift in the list. */
async function lookFromForm(arrival: typeof whole) {
  const list = vi.fn(arrival.list)
  inPage(() => useDraftCleanup({ ...arrival, list }))
  await waitFor(() => expect(list).toHaveResolved())
  await new Promise(resolve => setTimeout(resolve))
}

async function answer([text, choice]: [text: RegExp, choice: string]) {
  await waitFor(() => expect(isDialogOpen()).toBe(true))
  await waitFor(() => {
    for (const found of dialogs().getAllByText(text)) {
      fireEvent.click(within(found.closest<HTMLElement>('[role=dialog]')!).getByText(choice))
    }
    expect(isDialogOpen()).toBe(false)
  })
}

beforeAll(() => openApp())
beforeEach(() => {
  rows = [{ ...toChen, id: '0', createTime: '2024-03-01 08:00:00' }]
  removeStorage('unanswered')
  refusal = undefined
  change.mockClear()
})
afterEach(() => void vi.useRealTimers())

/**
 * In each case the answer to a first gift gets lost. `isLost` means that the gift hasn't arrived either. Then `between` runs, and the user
 * sends `next`.
 */
test.each<{
  case: string
  isLost?: boolean
  between?: () => unknown
  next?: Gift
  arrival?: LostRecordSearch<Gift, Entry>
  /** The question that the user gets, and their answer. */
  question?: [text: RegExp, answer: string]
  /** Whether the user's gift is in the list at the end, and how many gifts have arrived. */
  stands?: boolean
  count: number
}>([
  { case: 'the same again has arrived', count: 1 },
  { case: 'the same again has never arrived', isLost: true, count: 1 },
  {
    case: 'the same at a time that the app has set', next: { ...toChen, amount: 61 }, arrival: { ...whole, filledByApp: ['amount'] },
    count: 1,
  },
  { case: 'the same is wanted twice: the first was seen in its list', between: () => forgetArrived(whole), count: 2 },
  { case: 'the same again from a form that still holds it', between: () => lookFromForm(whole), count: 1 },
  { case: 'the same is wanted twice: nobody knows', between: hoursLater, question: [/相同内容上次已提交成功/, again], count: 2 },
  { case: 'the same is tried again, hours later', between: hoursLater, question: [/相同内容上次已提交成功/, no], count: 1 },
  { case: 'another one of equal amount in between', isLost: true, between: () => add(purchase), count: 2 },
  { case: 'another receiver', next: toLin, question: [/与这次填写的不同/, again], count: 2 },
  { case: 'no other receiver after all', next: toLin, question: [/与这次填写的不同/, no], stands: false, count: 1 },
  { case: 'the first one takes another receiver', next: toLin, arrival: changeable, question: [/与这次填写的不同/, '修改上次的'], count: 1 },
  { case: 'the only one takes what was changed', next: { ...toChen, amount: 80 }, arrival: { ...only, change }, count: 1 },
  { case: 'the next one of several doesn\'t replace the first', next: toLin, arrival: { ...only, change }, count: 2 },
  {
    case: 'the only one can\'t be changed', next: { ...toChen, amount: 80 }, arrival: only, question: [/不能再改/, '知道了'], stands: false,
    count: 1,
  },
  {
    case: 'another one in a list that doesn\'t tell', arrival: vague, isLost: true, between: () => add({ ...purchase, amount: 61 }),
    count: 2,
  },
  {
    case: 'a list that is refused can\'t tell', isLost: true,
    between: () => void (refusal = new ApiError({ code: 500, msg: 'Read timed out' })),
    question: [/现在也查不到是否成功/, again], count: 1,
  },
  {
    case: 'a purchase isn\'t the gift, though its list doesn\'t tell', arrival: vague, isLost: true, between: () => add(purchase),
    question: [/已有“兑换”/, '不是'], count: 2,
  },
  { case: 'a list that doesn\'t tell shows the gift', arrival: vague, question: [/已有“转赠陈建国”/, '是的'], count: 1 },
])('$case', async ({ isLost, between, next = toChen, arrival = whole, question, stands = true, count }) => {
  await giveUnanswered(arrival)
  if (isLost) rows.shift()
  await between?.()
  const giving = give(next, arrival)
  if (question) await answer(question)
  expect(Boolean(await giving)).toBe(stands)
  expect(rows).toHaveLength(1 + count)
  const once = give(next, arrival)
  // The user sends the same gift once more. If they know that the first one has arrived, they want another one. If they have declined, they
  // are asked again.
  if (!stands) await answer(question!)
  expect(await once).toBe(stands)
  expect(rows).toHaveLength(1 + count + Number(stands))
})

test('what is on its way takes the same along, and another one waits for it', async () => {
  const arrive: (() => void)[] = []
  const slowly = () => new Promise<void>(resolve => arrive.push(resolve))
  const first = give(toChen, whole, slowly)
  await waitFor(() => expect(rows).toHaveLength(2))
  const same = give(toChen)
  const other = give(toLin)
  await new Promise(resolve => setTimeout(resolve, 50))
  expect(rows).toHaveLength(2)
  arrive[0]()
  expect(await Promise.all([first, same])).toEqual([true, true])
  await answer([/与这次填写的不同/, again])
  expect(await other).toBe(true)
  expect(rows).toMatchObject([toLin, toChen, toChen])
})

test('a lost answer is looked for at once, and nobody hears of a failure before', async () => {
  const late = async () => {
    const sent = rows.shift()!
    setTimeout(() => rows.unshift(sent), 1500)
    throw lost()
  }
  expect(await give(toChen, whole, late)).toMatchObject(toChen)
  // This list doesn't show whether it is the same gift, so the app asks the user.
  const giving = give(toLin, vague, async () => { throw lost() })
  await answer([/已有“转赠林小雨”的记录/, '是的'])
  expect(await giving).toMatchObject({ about: '转赠林小雨' })
  const other = give(toLin, vague, async () => { throw lost() }).catch((error: ApiError) => error.code)
  await answer([/已有“转赠林小雨”的记录/, '不是'])
  expect(await other).toBe('REQUEST_FAIL')
})

test('who has gone on is asked where they are, also while that waits for the same; nobody else is', async () => {
  const loseGift = () => give(toChen, vague, async () => { throw lost() }).catch((error: ApiError) => error.code)
  const giving = loseGift()
  await openApp('/pagesSub/login/login')
  const hideLoading = showLoading()
  await answer([/已有“转赠陈建国”的记录/, '是的'])
  expect(await giving).toMatchObject({ about: '转赠陈建国' })
  hideLoading()

  const lostAgain = loseGift()
  await waitFor(() => expect(isDialogOpen()).toBe(true))
  await signIn('13800000002')
  dismissDialogs()
  expect(await lostAgain).toBe('REQUEST_ABORT')
})

test('a service that only refuses its list takes what is sent', async () => {
  refusal = new ApiError({ code: 500, msg: 'Read timed out' })
  expect(await give(toChen)).toBe(true)
  expect(rows).toHaveLength(2)
})

test('who has been faster made the same change: nobody reads the refusal, unless it is one', async () => {
  sandbox.put('/app/thing', () => { throw new Refusal('状态已变化，请刷新后重试') })
  const change = (hasArrived: boolean) => sendChange(() => request({ url: '/app/thing', method: 'put' }), async () => hasArrived)
  await change(true)
  expect(shownToast.value?.text ?? '').not.toMatch('状态已变化')
  await expect(change(false)).rejects.toThrow()
  expect(shownToast.value?.text).toMatch('状态已变化')
})
