/*
 * Tests `sendOnce` against a server whose list is the array `rows`. Most tests let a gift arrive
 * or vanish without an answer, send a second one, answer the questions that appear, and then check
 * the result and the rows. The helpers share `rows`, `isOffline` and `refusal`, so the order of
 * steps matters: a gift is added before its answer fails, and the list works again only when a
 * test resets these variables. The last test checks `sendChange` in the same way.
 */
import { fireEvent, waitFor, within } from '@testing-library/dom'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { ApiError } from '@/api/failures'
import { request } from '@/api/request'
import { useDraftCleanup } from '@/composables/useDraftCleanup'
import dayjs from '@/platform/dayjs'
import { dismissDialogs, isDialogOpen, modals, shownToast } from '@/platform/dialogs'
import { back, push } from '@/platform/pages'
import { removeStorage, setStorage } from '@/platform/storage'
import { store } from '@/store'
import { Refusal } from '~/sandbox/http'
import { dialogs, inPage, openApp, signIn } from '~/test/app'
import { sandbox } from '~/test/sandbox'
import type { LostRecordSearch } from './lostRecord'
import { sendChange } from './sendChange'
import { sendOnce, forgetArrived } from './sendOnce'

interface Gift { kind: string, to: string, amount: number }
/**
 * The gift's fields are optional because the entries of `shortList` have no `kind` or `to`, only
 * the joined text in `about`.
 */
interface Entry extends Partial<Gift> { id: string, createTime: string, about?: string }
let rows: Entry[] = []
/**
 * The newest entry comes first, which `rows.shift()` in the tests relies on. Beside the one old
 * entry, the first new gift gets the id '2'.
 */
const add = (entry: Gift) => void rows.unshift({ ...entry, id: String(rows.length + 1), createTime: dayjs().format('YYYY-MM-DD HH:mm:ss') })

const toChen = { kind: '转赠', to: '陈建国', amount: 60 }
const toLin = { ...toChen, to: '林小雨' }
const purchase = { kind: '兑换', to: '', amount: 60 }

/**
 * While this is true, loading the list fails without an answer. `refusal` is the other kind of
 * failure: the server answers, but doesn't show the list.
 */
let isOffline = false
let refusal: ApiError | undefined
async function list() {
  if (isOffline) throw lost()
  if (refusal) throw refusal
  // The array is a copy, but the entries are the same objects, so a test can check with
  // `toBe(rows[0])` that exactly this entry was found.
  return [...rows]
}
const lost = () => new ApiError({ code: 'REQUEST_FAIL', msg: '网络异常' })

const fullList: LostRecordSearch<Gift, Entry> = { name: 'gift', list, identifyBy: ['kind', 'to', 'amount'] }
const shortList: LostRecordSearch<Gift, Entry> = {
  ...fullList,
  // Receiver and kind are visible only as one text, such as '转赠陈建国'. The app can compare the
  // amount by itself, but has to ask the user about the rest.
  list: async () => (await list()).map(({ id, createTime, amount, kind, to }) => ({ id, createTime, amount, about: `${kind}${to}` })),
  describeRow: ({ about = '' }) => about,
}
const change = vi.fn(async (gift: Gift & { id: string }) => void (rows = rows.map(row => row.id === gift.id ? { ...row, ...gift } : row)))
const changeable = { ...fullList, change }
const uniqueGift: typeof fullList = { ...fullList, identifyBy: ['to'], isUnique: true }
/**
 * The row is added before `answer` runs, so a gift whose `answer` throws has still arrived. To
 * simulate one that never arrives, a test removes the row or calls `sendOnce` directly.
 */
const give = (gift: Gift, search = fullList, answer: () => Promise<unknown> = async () => {}) =>
  sendOnce(gift, (gift) => {
    add(gift)
    return answer()
  }, search)

/**
 * Leaves one gift that has arrived without an answer. The list goes offline together with the
 * answer, so the search for the gift fails too, and five simulated seconds let it give up.
 * Afterwards only the date stays faked, one minute later, because `waitFor` and the dialogs need
 * real timers.
 */
async function giveUnanswered(search: typeof fullList) {
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] })
  const giving = give(toChen, search, async () => {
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

const hoursLater = (hours = 5) => void vi.setSystemTime(Date.now() + hours * 3600 * 1000)
const again = '再提交一次'
const no = '不用了'

async function lookFromForm(search: typeof fullList) {
  const list = vi.fn(search.list)
  inPage(() => useDraftCleanup({ ...search, list }))
  await waitFor(() => expect(list).toHaveResolved())
  // The list has resolved, but the code that waits for it may not have run yet. One more timer
  // lets it finish.
  await new Promise(resolve => setTimeout(resolve))
}

/** Without a choice, the back button closes the question. */
async function answer([text, choice]: [text: RegExp, choice?: string]) {
  await waitFor(() => expect(isDialogOpen()).toBe(true))
  if (!choice) return dismissDialogs()
  await waitFor(() => {
    // Several dialogs may contain the same text, so the choice is clicked in each. `waitFor`
    // repeats this until the text has appeared and no dialog is open.
    for (const found of dialogs().getAllByText(text)) {
      fireEvent.click(within(found.closest<HTMLElement>('[role=dialog]')!).getByText(choice))
    }
    expect(isDialogOpen()).toBe(false)
  })
}

beforeAll(() => openApp())
beforeEach(() => {
  // The old entry has the same content as `toChen`, so each test also shows that the app doesn't
  // take it for the new gift. It's the 1 in the expected lengths below.
  rows = [{ ...toChen, id: '0', createTime: '2024-03-01 08:00:00' }]
  // Without this, an unanswered gift from one test would raise questions in the next one.
  removeStorage('unanswered')
  refusal = undefined
  change.mockClear()
})
afterEach(() => void vi.useRealTimers())

// `isLost` takes the first gift off the server, `between` runs before the second try, and `count`
// is the number of gifts after it without the old entry. `hasArrived` is false if the user has
// decided nothing that settles the first gift.
test.each<{
  case: string
  isLost?: boolean
  between?: () => unknown
  next?: Gift
  search?: LostRecordSearch<Gift, Entry>
  question?: [text: RegExp, answer?: string]
  hasArrived?: boolean
  count: number
}>([
  { case: 'the first gift has arrived, and the user sends the same again', count: 1 },
  { case: 'the first gift hasn\'t arrived, and the user sends the same again', isLost: true, count: 1 },
  {
    case: 'the second gift differs only in a field that the app fills in',
    next: { ...toChen, amount: 61 }, search: { ...fullList, filledByApp: ['amount'] },
    count: 1,
  },
  {
    case: 'the app has already found the first gift in the list, and the user wants a second one',
    between: () => forgetArrived(fullList), count: 2,
  },
  { case: 'the form still contains the first gift, and the user sends it again', between: () => lookFromForm(fullList), count: 1 },
  { case: 'hours later the user wants a second gift like the first', between: () => hoursLater(), question: [/相同内容上次已提交成功/, again], count: 2 },
  {
    case: 'hours later the user sends the first gift again, but doesn\'t want a second one',
    between: () => hoursLater(), question: [/相同内容上次已提交成功/, no], count: 1,
  },
  {
    case: 'hours later the user sends the first gift again, and closes the question without an answer',
    // Closing the question is no decision, so the result is false and the next try asks again. In
    // the case above, '不用了' gives true, because the user accepts that the gift has arrived.
    between: () => hoursLater(), question: [/相同内容上次已提交成功/], hasArrived: false, count: 1,
  },
  {
    case: 'a month later the form still contains the first gift', search: { ...fullList, draft: { key: 'draft:gift' } },
    between() {
      setStorage('draft:gift', { isSent: true })
      hoursLater(30 * 24)
    },
    question: [/相同内容上次已提交成功/, no], count: 1,
  },
  {
    case: 'the first gift hasn\'t arrived, and hours later the user has sent an equal one on a computer', isLost: true,
    between() {
      // The clock moves first, so the gift from the computer is five hours younger than the lost
      // try and can't be that one. The two gifts in `count` are this one and the second try.
      hoursLater()
      add(toChen)
    },
    count: 2,
  },
  {
    case: 'the first gift hasn\'t arrived, and the list only shows when an equal one was paid years ago', isLost: true,
    search: { ...fullList, list: async () => (await list()).map(({ createTime: payTime, ...row }) => ({ ...row, payTime }) as never) },
    count: 1,
  },
  { case: 'the first gift hasn\'t arrived, but another one of the same amount has', isLost: true, between: () => add(purchase), count: 2 },
  { case: 'the user also wants a gift for another person', next: toLin, question: [/与这次填写的不同/, again], count: 2 },
  {
    case: 'the user doesn\'t want the gift for another person after all',
    next: toLin, question: [/与这次填写的不同/, no], hasArrived: false, count: 1,
  },
  { case: 'the user keeps the first gift and wants another one', next: toLin, search: changeable, question: [/与这次填写的不同/, '两份都要'], count: 2 },
  { case: 'the user changes the receiver of the first gift', next: toLin, search: changeable, question: [/与这次填写的不同/, '替换上次的'], count: 1 },
  {
    case: 'each person can get only one gift, and the user changes its amount',
    next: { ...toChen, amount: 80 }, search: { ...uniqueGift, change }, count: 1,
  },
  {
    case: 'each person can get only one gift, and the user sends one to another person',
    next: toLin, search: { ...uniqueGift, change }, count: 2,
  },
  {
    case: 'each person can get only one gift, and its amount can\'t be changed',
    next: { ...toChen, amount: 80 }, search: uniqueGift, question: [/不能再改/, '知道了'], hasArrived: false,
    count: 1,
  },
  {
    case: 'the list doesn\'t show all fields, but it shows that another gift isn\'t the first one',
    search: shortList, isLost: true, between: () => add({ ...purchase, amount: 61 }),
    count: 2,
  },
  {
    case: 'the server refuses to show the list, so the user decides', isLost: true,
    // The refusal stays until the end of the test, so the app can't find out by itself and needs
    // the user's choice.
    between: () => void (refusal = new ApiError({ code: 500, msg: 'Read timed out' })),
    question: [/现在也查不到是否成功/, again], count: 1,
  },
  {
    case: 'the list doesn\'t show all fields, and the user says that another entry isn\'t the first gift',
    search: shortList, isLost: true, between: () => add(purchase),
    question: [/已有“兑换”/, '不是'], count: 2,
  },
  {
    case: 'the list doesn\'t show all fields, and the user says that an entry is the first gift',
    search: shortList, question: [/已有“转赠陈建国”/, '是的'], count: 1,
  },
])('$case', async ({ isLost, between, next = toChen, search = fullList, question, hasArrived = true, count }) => {
  await giveUnanswered(search)
  // The newest row is the first gift, so removing it leaves the server as if the gift had never
  // arrived.
  if (isLost) rows.shift()
  await between?.()
  const giving = give(next, search)
  if (question) await answer(question)
  // The result may be true or the entry that was found, so only its truth is compared here.
  expect(Boolean(await giving)).toBe(hasArrived)
  expect(rows).toHaveLength(1 + count)
  // A third try shows whether the second one has settled the matter. In the first case there are 2
  // rows after the second try, and this one is sent as a new gift, which makes 3. If nothing was
  // settled, the same question returns and no row is added.
  const oneMore = give(next, search)
  if (!hasArrived) await answer(question!)
  expect(await oneMore).toBe(hasArrived)
  expect(rows).toHaveLength(1 + count + Number(hasArrived))
})

test('while a gift is being sent, the same gift isn\'t sent again, and a different gift waits', async () => {
  // Each call of `slowly` leaves its `resolve` here, so the test decides when the answer comes.
  const arrive: (() => void)[] = []
  const slowly = () => new Promise<void>(resolve => arrive.push(resolve))
  const first = give(toChen, fullList, slowly)
  await waitFor(() => expect(rows).toHaveLength(2))
  const same = give(toChen)
  const other = give(toLin)
  // The pause gives both waiting gifts time to be sent by mistake. The length must still be 2: the
  // old entry and the first gift.
  await new Promise(resolve => setTimeout(resolve, 50))
  expect(rows).toHaveLength(2)
  arrive[0]()
  expect(await Promise.all([first, same])).toEqual([true, true])
  await answer([/与这次填写的不同/, again])
  expect(await other).toBe(true)
  expect(rows).toMatchObject([toLin, toChen, toChen])
})

test('after a lost answer the app looks for the gift at once, and reports a failure only if the gift isn\'t there', async () => {
  // The gift disappears and returns after 1.5 seconds, so a single look right after the failure
  // would miss it. The app has to look again before it reports an error.
  const late = async () => {
    const sent = rows.shift()!
    setTimeout(() => rows.unshift(sent), 1500)
    throw lost()
  }
  expect(await give(toChen, fullList, late)).toMatchObject(toChen)
  // The list shows only the text and the amount, so the user must confirm the entry. '是的' makes
  // the entry the result, while '不是' below lets the original error through.
  const giving = give(toLin, shortList, async () => { throw lost() })
  await answer([/已有“转赠林小雨”的记录/, '是的'])
  expect(await giving).toMatchObject({ about: '转赠林小雨' })
  const other = give(toLin, shortList, async () => { throw lost() }).catch((error: ApiError) => error.code)
  await answer([/已有“转赠林小雨”的记录/, '不是'])
  expect(await other).toBe('REQUEST_FAIL')
})

test('a gift that never arrives isn\'t taken for an earlier one that looks the same in the list', async () => {
  // The amount isn't compared, so the gifts of 60, 80 and 90 look the same to the search.
  const search: typeof fullList = { ...fullList, identifyBy: ['kind', 'to'] }
  expect(await give(toChen, search)).toBe(true)
  const next = { ...toChen, amount: 80 }
  expect(await give(next, search, async () => { throw lost() })).toMatchObject(next)
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] })
  // This gift is never added to `rows`. The entries of 60 and 80 both match it, but they were
  // there before, so the only correct result after all the waiting is the error.
  const giving = sendOnce({ ...toChen, amount: 90 }, async () => { throw lost() }, search).catch(error => error)
  await vi.advanceTimersByTimeAsync(30_000)
  expect(await giving).toBeInstanceOf(ApiError)
})

test.each([
  ['the user wants a second one', async () => {}, () => answer([/与这次填写的不同/, again])],
  ['the app has found the first one', forgetArrived, () => {}],
])('nor is it taken for an earlier one whose answer got lost, when %s', async (_, look, decide) => {
  // Without `createTime` in the entries, the app can't use their age to tell that the first gift
  // is older than this try.
  const search: typeof fullList = {
    ...fullList, identifyBy: ['kind', 'to'], list: async () => (await list()).map(({ createTime: _, ...row }) => row as Entry),
  }
  await giveUnanswered(search)
  await look(search)
  const giving = sendOnce({ ...toChen, amount: 90 }, async () => { throw lost() }, search).catch(error => error)
  await decide()
  expect(await giving).toBeInstanceOf(ApiError)
})

test('nor is it taken for one from another phone, if the page has loaded the list', async () => {
  add(toChen)
  // `knownIds` names the entries that the page has already loaded. The gift from the other phone
  // is among them, so it can't be the one that was just sent.
  const search: typeof fullList = {
    ...fullList, list: async () => (await list()).map(({ createTime: _, ...row }) => row as Entry), knownIds: () => rows.map(({ id }) => id),
  }
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] })
  const giving = sendOnce(toChen, async () => { throw lost() }, search).catch(error => error)
  await vi.advanceTimersByTimeAsync(30_000)
  expect(await giving).toBeInstanceOf(ApiError)
})

test('the question waits until the user is back on the form, and another user doesn\'t get it', async () => {
  const loseGift = () => give(toChen, shortList, async () => { throw lost() }).catch((error: ApiError) => error.code)
  const giving = loseGift()
  await push('/pagesSub/login/login')
  await waitFor(() => expect(modals).toHaveLength(1))
  // The question exists but isn't shown, because the login page covers the form. It appears only
  // after `back`.
  expect(isDialogOpen()).toBe(false)
  await back()
  await answer([/已有“转赠陈建国”的记录/, '是的'])
  expect(await giving).toMatchObject({ about: '转赠陈建国' })

  const lostAgain = loseGift()
  await waitFor(() => expect(isDialogOpen()).toBe(true))
  await signIn('13800000002')
  dismissDialogs()
  // After the change of user the call ends as cancelled, not as failed, so the new user gets no
  // message about someone else's gift.
  expect(await lostAgain).toBe('REQUEST_ABORT')
})

test.each([
  ['another user signs in', () => signIn('13800000002')],
  ['the user signs out', () => store.LogOut()],
])('if %s while another page covers the question, nobody else reads what was sent', async (_, change) => {
  const giving = give(toChen, shortList, async () => { throw lost() }).catch((error: ApiError) => error.code)
  await push('/pagesSub/login/login')
  await waitFor(() => expect(modals).toHaveLength(1))
  await change()
  expect(await giving).toBe('REQUEST_ABORT')
  // The hidden question must be gone too. Otherwise it would show the former user's gift after
  // going back.
  expect(modals).toHaveLength(0)
})

test('if another user signs in while the app looks once more for the lost gift, it isn\'t sent in their name', async () => {
  await signIn()
  await giveUnanswered(fullList)
  vi.useRealTimers()
  refusal = new ApiError({ code: 500, msg: 'Read timed out' })
  // At first the list is refused at once, which brings up the question. Once `refusal` is cleared,
  // the same function makes a real request that the sandbox never answers, so the other user signs
  // in while the app is still looking.
  const loadSlowly = async () => refusal ? list() : request<Entry[]>({ url: '/app/gifts' }).then(({ data }) => data)
  sandbox.get('/app/gifts', () => new Promise(() => {}))
  const send = vi.fn(async () => {})
  const giving = sendOnce(toChen, send, { ...fullList, list: loadSlowly }).catch((error: ApiError) => error.code)
  await waitFor(() => expect(isDialogOpen()).toBe(true))
  refusal = undefined
  await answer([/现在也查不到是否成功/, again])
  await signIn('13800000002')
  expect(await giving).toBe('REQUEST_ABORT')
  expect(send).not.toHaveBeenCalled()
})

test('if the list loads again while the user decides to send the gift once more, the first one counts', async () => {
  await giveUnanswered(fullList)
  refusal = new ApiError({ code: 500, msg: 'Read timed out' })
  const giving = give(toChen)
  await waitFor(() => expect(isDialogOpen()).toBe(true))
  // The list works again before the user answers, so the look after the answer finds the first
  // gift. It's returned instead of being sent again, and the rows remain the old entry and this
  // gift.
  refusal = undefined
  await answer([/现在也查不到是否成功/, again])
  expect(await giving).toMatchObject(toChen)
  expect(rows).toHaveLength(2)
})

test('a user who has left the form for good gets the question on the present page, because the gift would be neither sent nor mentioned', async () => {
  await giveUnanswered(shortList)
  vi.useRealTimers()
  await push('/pagesSub/login/login')
  const send = vi.fn(async () => {})
  const second = sendOnce(toLin, send, shortList)
  await back()
  // Two questions follow each other: first whether the entry is the unanswered gift to Chen, then
  // whether the different gift to Lin should be sent as well.
  await answer([/已有“转赠陈建国”的记录/, '是的'])
  await answer([/与这次填写的不同/, again])
  expect(await second).toBe(true)
  expect(send).toHaveBeenCalledOnce()
})

test('who sends another gift from another page gets the question there, because nobody sees it on the first page', async () => {
  const first = give(toChen, shortList, async () => { throw lost() }).catch((error: ApiError) => error.code)
  await push('/pagesSub/login/login')
  await waitFor(() => expect(modals).toHaveLength(1))
  const second = give(toLin, shortList)
  // The first call stops waiting for its hidden question and fails with its original error, so the
  // question can move to the page where the second gift was sent.
  expect(await first).toBe(lost().code)
  await answer([/已有“转赠陈建国”的记录/, '是的'])
  await answer([/与这次填写的不同/, again])
  expect(await second).toBe(true)
  expect(rows).toMatchObject([toLin, toChen, toChen])
})

test('who sends the same gift again from another page gets the question there', async () => {
  await giveUnanswered(shortList)
  vi.useRealTimers()
  const sendOther = () => sendOnce(toLin, async () => {}, shortList)
  const first = sendOther()
  await push('/pagesSub/login/login')
  await waitFor(() => expect(modals).toHaveLength(1))
  const second = sendOther()
  // The earlier call for the same gift gives way with false, and only the later one asks and
  // sends. Otherwise the gift could be sent twice.
  expect(await first).toBe(false)
  await answer([/已有“转赠陈建国”的记录/, '是的'])
  await answer([/与这次填写的不同/, again])
  expect(await second).toBe(true)
})

test('if the server refuses the second try while nobody can load the list, the next one still finds what the first has made', async () => {
  await giveUnanswered(fullList)
  refusal = new ApiError({ code: 500, msg: 'Read timed out' })
  const send = vi.fn(async () => { throw new ApiError({ code: 500, msg: '今天已送过' }) })
  const second = sendOnce(toChen, send, fullList).catch(error => error)
  await answer([/现在也查不到是否成功/, again])
  expect(await second).toMatchObject({ msg: '今天已送过' })
  refusal = undefined
  // The refusal of the second try must not erase the note about the first one. Now that the list
  // loads, the third try returns the entry of the first gift, and `send` isn't called again.
  expect(await sendOnce(toChen, send, fullList)).toBe(rows[0])
  expect(send).toHaveBeenCalledOnce()
})

test('a gift is sent even if the server refuses to show the list', async () => {
  // No earlier gift is unanswered here, so there is nothing to ask about and the refused list
  // doesn't hold up the gift.
  refusal = new ApiError({ code: 500, msg: 'Read timed out' })
  expect(await give(toChen)).toBe(true)
  expect(rows).toHaveLength(2)
})

test('if the server refuses a change, the user gets an error message, unless the server already has this change', async () => {
  sandbox.put('/app/thing', () => { throw new Refusal('状态已变化，请刷新后重试') })
  const change = (hasArrived: boolean) => sendChange(() => request({ url: '/app/thing', method: 'put' }), async () => hasArrived)
  // The successful case must run first, since the message from the failing case would still be in
  // `shownToast` afterwards.
  await change(true)
  expect(shownToast.value?.text ?? '').not.toMatch('状态已变化')
  await expect(change(false)).rejects.toThrow()
  expect(shownToast.value?.text).toMatch('状态已变化')
})
