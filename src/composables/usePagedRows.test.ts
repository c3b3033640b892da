/*
 * Drives a paged list through reloads, further pages, background refreshes and retries, and checks
 * which rows it then shows. Some tests page through a local array. Those about the user's own
 * changes send requests to sandbox routes, which slice the shared `listed`; a test that reads it
 * must set it first, because it keeps the previous test's rows. Waits run in real time, so their
 * lengths matter.
 */
import { expect, test, vi } from 'vitest'
import { request, requestList, type PageRequest } from '@/api/request'
import { countNewRecord } from '@/api/userChanges'
import { wait } from '@/platform/timers'
import { sandbox } from '~/test/sandbox'
import { usePagedRows } from './usePagedRows'

function openList() {
  const server = { name: 'a', failing: false, delay: 0 }
  const list = usePagedRows(async ({ pageNum, pageSize }: PageRequest) => {
    // These are read before the wait, so a call that has begun keeps its name, failure and delay
    // when a test changes `server` afterwards.
    const { name, failing, delay } = server
    await wait(delay)
    if (failing) throw new Error('down')
    return [1, 2, 3, 4, 5].map(row => name + row).slice((pageNum - 1) * pageSize, pageNum * pageSize)
  }, 2)
  return { server, list }
}

test('a retry repeats the call that has failed: the next page of the list, or the first page of a new list', async () => {
  const { server, list } = openList()
  await list.reload()
  server.failing = true
  await list.loadMore()
  expect(list.status.value).toBe('failed')
  server.failing = false
  await list.retry()
  expect(list.rows.value).toEqual(['a1', 'a2', 'a3', 'a4'])

  // This time page 1 fails, so the retry must replace the "a" rows instead of adding b3 and b4
  // below them.
  Object.assign(server, { name: 'b', failing: true })
  await list.reload()
  server.failing = false
  await list.retry()
  expect(list.rows.value).toEqual(['b1', 'b2'])
})

test('a list whose pages aren\'t always full goes on until the server says that it ends', async () => {
  const pages = [[1], [2, 3], [], []]
  // Page 1 has one row of two, but `isEnd` is false, so the list must go on. Page 3 is empty and
  // is the first to say that the list ends.
  const list = usePagedRows(async ({ pageNum }: PageRequest) => ({ rows: pages[pageNum - 1], isEnd: !pages[pageNum - 1].length }), 2)
  await list.reload()
  while (list.status.value === 'more') await list.loadMore()
  expect(list.rows.value).toEqual([1, 2, 3])
})

let listed: string[] = []
sandbox.get('/test/record/list', ({ query: { pageNum, pageSize } }) =>
  listed.slice((Number(pageNum) - 1) * Number(pageSize), Number(pageNum) * Number(pageSize)))
// Posting doesn't touch `listed`. The tests assign it themselves, and so decide how late the
// server's list shows the change.
sandbox.post('/test/record', () => {})
sandbox.post('/test/other', () => {})
const changeRecord = () => request({ url: '/test/record', method: 'post' })
const listRecords = (params: PageRequest) => requestList<string>({ url: '/test/record/list', params })

test.each([
  ['was open before', true], ['opens right after the change', false],
])('if the server is slow to list the user\'s change, a list that %s is loaded once more', async (_how, wasOpen) => {
  listed = []
  const before = wasOpen ? usePagedRows(listRecords) : undefined
  await before?.reload()
  await changeRecord()
  const { rows, refresh } = before ?? usePagedRows(listRecords)
  await refresh()
  // The refresh has already been answered with an empty list, so the new row can only appear if
  // the list asks again by itself.
  listed = ['new']
  await vi.waitFor(() => expect(rows.value).toEqual(['new']), 3000)
})

test('if the user scrolls on before the list shows their change, the change and the further rows come together', async () => {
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
  // The pages are now new, a and b, c, while d has moved to page 3. Joining the old first page to
  // the new second one would show b twice and miss the new row.
  await vi.waitFor(() => expect(list.rows.value).toEqual(['new', 'a', 'b', 'c']), 5000)
})

// In the first case the answer stays the same, which must not be taken for a slow server, because
// the post went elsewhere. In the second, the refresh already gets a different answer.
test.each([
  ['another kind of record was changed', () => request({ url: '/test/other', method: 'post' })],
  ['the list shows the change at once', async () => {
    await changeRecord()
    listed = ['new', 'a']
  }],
])('after a change, a list is loaded only once if %s', async (_reason, change) => {
  listed = ['a']
  const ask = vi.fn(listRecords)
  const { reload, refresh } = usePagedRows(ask)
  await reload()
  await change()
  await refresh()
  // Leaves time for an unwanted third call, after those of `reload` and `refresh`.
  await wait(1800)
  expect(ask).toHaveBeenCalledTimes(2)
})

test('after a list has been loaded anew, a late answer to an earlier call is ignored', async () => {
  const { server, list } = openList()
  await list.reload()
  server.delay = 30
  // This asks for a3 and a4, but answers only after the new list is shown. If the answer counted,
  // they would end up below b1 and b2.
  const late = list.loadMore()
  Object.assign(server, { name: 'b', delay: 0 })
  await list.reload()
  await late
  expect(list.rows.value).toEqual(['b1', 'b2'])
})

test('rows load again in the background: they stay if that fails, and the user can load more rows meanwhile', async () => {
  const { server, list } = openList()
  await list.reload()
  Object.assign(server, { name: 'b', failing: true })
  const failing = list.refresh()
  expect(list.status.value).toBe('more')
  await failing
  expect([list.status.value, list.rows.value]).toEqual(['more', ['a1', 'a2']])

  server.failing = false
  // The refresh isn't awaited, so `loadMore` starts during it. Both pages must still come from the
  // same list, not a1 and a2 followed by b3 and b4.
  void list.refresh()
  await list.loadMore()
  expect(list.rows.value).toEqual(['b1', 'b2', 'b3', 'b4'])
})

test('a long list loads again with few calls, and then the user can load more rows', async () => {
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
  // Twelve pages of 20 are 240 rows. Six calls for 40 rows each cover them, and 40 stays within
  // the limit of 50 checked below.
  expect([calls.length, list.rows.value]).toEqual([6, shown])
  expect(Math.max(...calls.map(({ pageSize }) => pageSize))).toBeLessThanOrEqual(50)
  await list.loadMore()
  // Page 13 in the original size must follow without a gap or a repeat: 240 + 20 = 260 rows.
  expect(list.rows.value).toEqual([...Array(260).keys()])
})

test.each([
  [4, 1], [10, 2],
])('the list misses no open task while others finish tasks, %i at a time from page %i on', async (atOnce, from) => {
  const open = Array.from({ length: 40 }, (_, index) => ({ id: index }))
  const list = usePagedRows(({ pageNum, pageSize }: PageRequest) =>
    open.slice((pageNum - 1) * pageSize, pageNum * pageSize), 10, ({ id }) => id)
  await list.reload()
  for (let page = 1; list.status.value === 'more'; page++) {
    // Finished tasks leave from the front, so later ones move up. If 0 to 3 go after page 1, tasks
    // 10 to 13 take positions 6 to 9, and a plain page 2 would start at 14. The removal stops at
    // 30 open tasks.
    if (page >= from) open.splice(0, Math.min(atOnce, open.length - 30))
    await list.loadMore()
  }
  expect(open).toHaveLength(30)
  // The list may also hold tasks that were finished after they were loaded, so this only asks that
  // no open one is missing.
  expect(list.rows.value).toEqual(expect.arrayContaining(open))
})

test('a row without an id shows only once, even if new rows have pushed it to the next page', async () => {
  const records = Array.from({ length: 12 }, (_, index) => ({ text: `第${index}条` }))
  // The copies make the rows of each answer new objects, so a repeated row can be recognized only
  // by its content.
  const list = usePagedRows(({ pageNum, pageSize }: PageRequest) =>
    records.slice((pageNum - 1) * pageSize, pageNum * pageSize).map(row => ({ ...row })))
  await list.reload()
  records.unshift({ text: '新的一条' })
  await list.loadMore()
  expect(list.rows.value).toEqual(records.slice(1))
})

// Without a count, a page with fewer than two rows ends the list, so [1, 2] shows one row. With a
// count of 6, a short page doesn't end it, but an empty one does: [1, 2, 1] goes on to an empty
// fourth page and shows four rows, while [1, 0, 2] stops after one.
test.each([
  [[2, 2, 0], undefined, 4],
  [[1, 2, 1], 6, 4],
  [[1, 2], undefined, 1],
  [[1, 0, 2], 6, 1],
])('if the pages have %j rows, and the server counts %s in all, the list shows %i rows', async (lengths, total, shown) => {
  const list = usePagedRows(({ pageNum }: PageRequest) =>
    ({ rows: Array.from({ length: lengths[pageNum - 1] ?? 0 }, (_, index) => `${pageNum}.${index}`), total }), 2)
  await list.reload()
  while (list.status.value === 'more') await list.loadMore()
  expect(list.rows.value).toHaveLength(shown)
})

/** If the app asks for a page after the end, many servers send the final page again. */
test.each([
  ['all pages are full', 20, {}],
  ['the last page isn\'t full', 25, {}],
  ['only an empty page ends the list', 25, { isEnd: false }],
  ['the server\'s count is too high', 25, { total: 1000 }],
])('a list ends even if the server sends the last page again and again: %s', async (_case, length, otherFields) => {
  let calls = 0
  const list = usePagedRows(({ pageNum, pageSize }: PageRequest) => {
    // With 25 rows and pages of 10, page 4 starts at (min(4, 3) - 1) * 10 = 20, just like page 3.
    // The picture's address differs in each answer, so repeated rows aren't exactly equal.
    const start = (Math.min(pageNum, Math.ceil(length / pageSize)) - 1) * pageSize
    const rows = Array.from({ length }, (_, index) => ({ text: `第${index}条`, picture: `https://x/${index}.png?sign=${++calls}` }))
    return { rows: rows.slice(start, start + pageSize), ...otherFields }
  })
  await list.reload()
  // The limit on tries makes an endless list fail the check below instead of hanging the test.
  for (let tries = 0; list.status.value === 'more' && tries < 9; tries++) await list.loadMore()
  expect([list.status.value, list.rows.value.length]).toEqual(['end', length])
})

test('the user can load more rows even if others have added a whole page of rows above', async () => {
  const records = Array.from({ length: 40 }, (_, id) => ({ id }))
  const list = usePagedRows(({ pageNum, pageSize }: PageRequest) =>
    records.slice((pageNum - 1) * pageSize, pageNum * pageSize), 10, ({ id }) => id)
  await list.reload()
  await list.loadMore()
  // Page 3 now holds the ids 8 to 17, which are all shown already. A page without unknown rows
  // must therefore not end the list.
  records.unshift(...Array.from({ length: 12 }, (_, index) => ({ id: 100 + index })))
  const known = records.slice(12)
  while (list.status.value === 'more') await list.loadMore()
  expect([list.rows.value, list.hasNews.value]).toEqual([known, true])
  await list.reload()
  expect([list.rows.value, list.hasNews.value]).toEqual([records.slice(0, 10), false])
})

// After the name, each case gives the server's later list, the ids shown after `catchUp`, those
// marked as deleted, whether there is news, and the ids shown after the user's own change. Row 1
// counts as deleted when 2 leads the list, but row 4 doesn't when 9 is added above, because it may
// just have moved to the next page.
test.each([
  ['a new row is added above', [9, 1, 2, 3, 4], [1, 2, 3, 4], [], true, [1, 2, 3, 4]],
  ['the first row is deleted', [2, 3, 4, 5], [1, 2, 3, 4, 5], [1], false, [2, 3, 4, 5]],
  ['the last row moves to the next page', [9, 1, 2, 3], [1, 2, 3, 4], [], true, [1, 2, 3]],
  ['one row is deleted while another is added', [9, 1, 3, 4], [1, 2, 3, 4], [2], true, [1, 3, 4]],
  ['all rows are deleted', [], [1, 2, 3, 4], [1, 2, 3, 4], false, []],
  ['the list has only other rows now', [6, 7, 8, 9], [1, 2, 3, 4], [], true, [6, 7, 8, 9]],
])('rows stay in their places when %s', async (_what, later, shown, deleted, hasNews, shownAfterOwnChange) => {
  let listed = [1, 2, 3, 4]
  let state = 'open'
  const list = usePagedRows(async () => listed.map(id => ({ id, state })), 4, ({ id }) => id)
  await list.reload()
  listed = later
  state = 'paid'
  await list.catchUp()
  const { rows } = list
  const idsAndNews = () => [rows.value.map(({ id }) => id), rows.value.filter(list.isDeleted).map(({ id }) => id), list.hasNews.value]
  expect(idsAndNews()).toEqual([shown, deleted, hasNews])
  // Rows that are still listed must take the new state although they keep their places.
  expect(rows.value.filter(row => later.includes(row.id) && row.state !== 'paid')).toEqual([])

  // The user may have added something to one of these rows, such as a refund.
  await changeRecord()
  countNewRecord()
  await list.refresh()
  // After the user's change, `refresh` drops the missing rows but still holds back a new row above
  // as news.
  expect(idsAndNews()).toEqual([shownAfterOwnChange, [], later[0] !== shownAfterOwnChange[0]])

  await changeRecord()
  countNewRecord()
  // Here `catchUp` takes over the server's list as it is, with row 9 on top, so no news is left.
  await list.catchUp()
  expect(idsAndNews()).toEqual([later, [], false])
})

test('a row that the user has deleted disappears even if the server is slow to remove it', async () => {
  listed = ['1', '2', '3']
  const list = usePagedRows(async page => (await listRecords(page)).map(id => ({ id })), 10, ({ id }) => id)
  await list.reload()
  await changeRecord()
  await list.refresh()
  // Row 2 must vanish without staying as a deleted row, while row 9, which the user didn't add, is
  // only announced as news.
  listed = ['9', '1', '3']
  await vi.waitFor(() => expect([list.rows.value.map(({ id }) => id), list.hasNews.value]).toEqual([['1', '3'], true]), 3000)
})

test('a row that others have overtaken isn\'t shown as deleted in a ranked list', async () => {
  let listed = [1, 2, 3, 4]
  const list = usePagedRows(() => listed.map(id => ({ id })), 4, ({ id }) => id, () => true)
  await list.reload()
  // Row 3 is missing although 4 is still listed, which would mark it as deleted in an ordinary
  // list. In a ranked one it may have dropped to a later page, so it stays, and 9 joins at the
  // end.
  listed = [1, 2, 4, 9]
  await list.catchUp()
  expect([list.rows.value.map(({ id }) => id), list.rows.value.filter(list.isDeleted)]).toEqual([[1, 2, 3, 4, 9], []])
})

test.each([
  ['nothing has moved', []],
  ['a new row has pushed them to the next page', ['新的一条']],
])('rows without an id all show, even if some have the same text, when %s', async (_what, added) => {
  const records = ['签到', '答题', '签到', '签到', '签到', '抽奖', '签到', '签到', '签到'].map(text => ({ text }))
  const listedNow = [...records]
  const list = usePagedRows(({ pageNum, pageSize }: PageRequest) => listedNow.slice((pageNum - 1) * pageSize, pageNum * pageSize), 4)
  await list.reload()
  // With the added row, page 2 begins with two rows "签到": the first is already shown as the fourth
  // record, the second is the fifth. Only one of them may be dropped. If nothing has moved, the
  // first row of page 2 has the same text as the last one shown, and must stay.
  listedNow.unshift(...added.map(text => ({ text })))
  while (list.status.value === 'more') await list.loadMore()
  expect(list.rows.value).toEqual(records)
})
