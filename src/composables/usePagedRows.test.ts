import { expect, test, vi } from 'vitest'
import { request, requestList, type PageRequest } from '@/api/request'
import { wait } from '@/platform/timers'
import { sandbox } from '../../test/sandbox'
import { usePagedRows } from './usePagedRows'

/** Makes a list of five rows, with two rows on a page. The test can make it fail or wait. */
function openList() {
  const mood = { name: 'a', failing: false, delay: 0 }
  const list = usePagedRows(async ({ pageNum, pageSize }: PageRequest) => {
    const { name, failing, delay } = mood
    await wait(delay)
    if (failing) throw new Error('down')
    return [1, 2, 3, 4, 5].map(row => name + row).slice((pageNum - 1) * pageSize, pageNum * pageSize)
  }, 2)
  return { mood, list }
}

test('what failed is tried again: the next page after the rows shown, a new list from its first page', async () => {
  const { mood, list } = openList()
  await list.reload()
  mood.failing = true
  await list.loadMore()
  expect(list.status.value).toBe('failed')
  mood.failing = false
  await list.retry()
  expect(list.rows.value).toEqual(['a1', 'a2', 'a3', 'a4'])

  Object.assign(mood, { name: 'b', failing: true })
  await list.reload()
  mood.failing = false
  await list.retry()
  expect(list.rows.value).toEqual(['b1', 'b2'])
})

test('a list whose pages aren\'t always full goes on until the service says that it ends', async () => {
  const pages = [[1], [2, 3], [], []]
  const list = usePagedRows(async ({ pageNum }: PageRequest) => ({ rows: pages[pageNum - 1], isEnd: !pages[pageNum - 1].length }), 2)
  await list.reload()
  while (list.status.value === 'more') await list.loadMore()
  expect(list.rows.value).toEqual([1, 2, 3])
})

/** The rows that the server lists. */
let listed: string[] = []
sandbox.get('/test/record/list', ({ query: { pageNum, pageSize } }) =>
  listed.slice((Number(pageNum) - 1) * Number(pageSize), Number(pageNum) * Number(pageSize)))
sandbox.post('/test/record', () => {})
sandbox.post('/test/other', () => {})
const changeRecord = () => request({ url: '/test/record', method: 'post' })
const listRecords = (params: PageRequest) => requestList<string>({ url: '/test/record/list', params })

test.each([
  ['was empty', true], ['opens right after it', false],
])('a list that %s and shows a change late is asked once more', async (_how, isOpen) => {
  listed = []
  const before = isOpen ? usePagedRows(listRecords) : undefined
  await before?.reload()
  await changeRecord()
  const { rows, refresh } = before ?? usePagedRows(listRecords)
  await refresh()
  listed = ['new']
  await vi.waitFor(() => expect(rows.value).toEqual(['new']), 3000)
})

test('what a list shows late comes with the further rows that somebody waits for', async () => {
  listed = ['a', 'b', 'c', 'd']
  const list = usePagedRows(async (page) => {
    const rows = await listRecords(page)
    if (page.pageNum > 1) await wait(1700)
    return rows
  }, 2)
  await list.reload()
  await changeRecord()
  await list.refresh()
  void list.loadMore()
  listed = ['new', ...listed]
  await vi.waitFor(() => expect(list.rows.value).toEqual(['new', 'a', 'b', 'c']), 5000)
})

test.each([
  ['has changed something else', () => request({ url: '/test/other', method: 'post' })],
  ['has changed it, and it shows that', async () => {
    await changeRecord()
    listed = ['new', 'a']
  }],
])('a list is asked only once when the user %s', async (_what, change) => {
  listed = ['a']
  const ask = vi.fn(listRecords)
  const { reload, refresh } = usePagedRows(ask)
  await reload()
  await change()
  await refresh()
  await wait(1800)
  expect(ask).toHaveBeenCalledTimes(2)
})

test('a page of the list before that answers late is dropped', async () => {
  const { mood, list } = openList()
  await list.reload()
  mood.delay = 30
  const late = list.loadMore()
  Object.assign(mood, { name: 'b', delay: 0 })
  await list.reload()
  await late
  expect(list.rows.value).toEqual(['b1', 'b2'])
})

test('rows are brought up to date in silence, stay when that fails, and go on from there', async () => {
  const { mood, list } = openList()
  await list.reload()
  Object.assign(mood, { name: 'b', failing: true })
  const failing = list.refresh()
  expect(list.status.value).toBe('more')
  await failing
  expect([list.status.value, list.rows.value]).toEqual(['more', ['a1', 'a2']])

  mood.failing = false
  void list.refresh()
  await list.loadMore()
  expect(list.rows.value).toEqual(['b1', 'b2', 'b3', 'b4'])
})

test('a long list is loaded again by a few calls, and goes on where it was', async () => {
  const calls: PageRequest[] = []
  const list = usePagedRows(async (page: PageRequest) => {
    calls.push(page)
    return Array.from({ length: page.pageSize }, (_, index) => (page.pageNum - 1) * page.pageSize + index)
  }, 20)
  await list.reload()
  for (let page = 2; page <= 12; page++) await list.loadMore()
  const shown = list.rows.value
  calls.length = 0
  await list.refresh()
  expect([calls.length, list.rows.value]).toEqual([6, shown])
  expect(Math.max(...calls.map(({ pageSize }) => pageSize))).toBeLessThanOrEqual(50)
  await list.loadMore()
  expect(list.rows.value).toEqual([...Array(260).keys()])
})

test.each([[4, 1], [10, 2]])('shows all that is open, though others finish ten rows, %i at a time from page %i on', async (times, from) => {
  const open = Array.from({ length: 40 }, (_, index) => ({ id: index }))
  const list = usePagedRows(({ pageNum, pageSize }: PageRequest) =>
    open.slice((pageNum - 1) * pageSize, pageNum * pageSize), 10, ({ id }) => id)
  await list.reload()
  for (let page = 1; list.status.value === 'more'; page++) {
    if (page >= from) open.splice(0, Math.min(times, open.length - 30))
    await list.loadMore()
  }
  expect(open).toHaveLength(30)
  expect(list.rows.value).toEqual(expect.arrayContaining(open))
})

test('rows without an id come once, though new ones push them to the next page', async () => {
  const said = Array.from({ length: 12 }, (_, index) => ({ text: `第${index}条` }))
  const list = usePagedRows(({ pageNum, pageSize }: PageRequest) =>
    said.slice((pageNum - 1) * pageSize, pageNum * pageSize).map(row => ({ ...row })))
  await list.reload()
  said.unshift({ text: '新的一条' })
  await list.loadMore()
  expect(list.rows.value).toEqual(said.slice(1))
})

test.each([
  [[2, 2, 0], undefined, 4],
  [[1, 2, 1], 6, 4],
  [[1, 2], undefined, 1],
  [[1, 0, 2], 6, 1],
])('of pages of %j rows, %s in all by the service\'s count, %i rows show', async (lengths, total, shown) => {
  const list = usePagedRows(({ pageNum }: PageRequest) =>
    ({ rows: Array.from({ length: lengths[pageNum - 1] ?? 0 }, (_, index) => `${pageNum}.${index}`), total }), 2)
  await list.reload()
  while (list.status.value === 'more') await list.loadMore()
  expect(list.rows.value).toHaveLength(shown)
})

/** The lists have 20 or 25 rows, with ten on a page. Like many servers, this one sends the last page again when asked for a later one. */
test.each([
  ['full pages', 20, {}],
  ['a page that isn\'t full', 25, {}],
  ['a page that isn\'t full, and only an empty one ends it', 25, { isEnd: false }],
  ['a count that is too high', 25, { total: 1000 }],
])('a list ends though its last page comes again and again: %s', async (_name, length, told) => {
  let calls = 0
  const list = usePagedRows(({ pageNum, pageSize }: PageRequest) => {
    const start = (Math.min(pageNum, Math.ceil(length / pageSize)) - 1) * pageSize
    const rows = Array.from({ length }, (_, index) => ({ text: `第${index}条`, picture: `https://x/${index}.png?sign=${++calls}` }))
    return { rows: rows.slice(start, start + pageSize), ...told }
  })
  await list.reload()
  for (let tries = 0; list.status.value === 'more' && tries < 9; tries++) await list.loadMore()
  expect([list.status.value, list.rows.value.length]).toEqual(['end', length])
})

test('a list goes on though others have added a whole page of rows above', async () => {
  const said = Array.from({ length: 40 }, (_, id) => ({ id }))
  const list = usePagedRows(({ pageNum, pageSize }: PageRequest) =>
    said.slice((pageNum - 1) * pageSize, pageNum * pageSize), 10, ({ id }) => id)
  await list.reload()
  await list.loadMore()
  said.unshift(...Array.from({ length: 12 }, (_, index) => ({ id: 100 + index })))
  const known = said.slice(12)
  while (list.status.value === 'more') await list.loadMore()
  expect([list.rows.value, list.hasNews.value]).toEqual([known, true])
  await list.reload()
  expect([list.rows.value, list.hasNews.value]).toEqual([said.slice(0, 10), false])
})

test.each([
  ['a new one comes in above', [9, 1, 2, 3, 4], [1, 2, 3, 4], [], true],
  ['the first one is taken away', [2, 3, 4, 5], [1, 2, 3, 4, 5], [1], false],
  ['the last one moves to the next page', [9, 1, 2, 3], [1, 2, 3, 4], [], true],
  ['all are taken away', [], [1, 2, 3, 4], [1, 2, 3, 4], false],
  ['all are others', [6, 7, 8, 9], [1, 2, 3, 4], [], true],
])('rows stay where they are when %s', async (_what, later, shown, over, hasNews) => {
  let listed = [1, 2, 3, 4]
  let state = 'open'
  const list = usePagedRows(async () => listed.map(id => ({ id, state })), 4, ({ id }) => id)
  await list.reload()
  listed = later
  state = 'paid'
  await list.catchUp()
  const { rows } = list
  expect([
    rows.value.map(({ id }) => id), rows.value.filter(list.isDeleted).map(({ id }) => id), list.hasNews.value,
  ]).toEqual([shown, over, hasNews])
  expect(rows.value.filter(row => later.includes(row.id) && row.state !== 'paid')).toEqual([])
  // After a change by the user, the list shows the new rows at once.
  await changeRecord()
  await list.catchUp()
  expect([rows.value.map(({ id }) => id), list.hasNews.value]).toEqual([later, false])
})

test.each([
  ['nothing has moved', []],
  ['a new one has pushed them to the next page', ['新的一条']],
])('rows without an id that say the same all show when %s', async (_what, added) => {
  const said = ['签到', '答题', '签到', '签到', '签到', '抽奖', '签到', '签到', '签到'].map(text => ({ text }))
  const all = [...said]
  const list = usePagedRows(({ pageNum, pageSize }: PageRequest) => all.slice((pageNum - 1) * pageSize, pageNum * pageSize), 4)
  await list.reload()
  all.unshift(...added.map(text => ({ text })))
  while (list.status.value === 'more') await list.loadMore()
  expect(list.rows.value).toEqual(said)
})
