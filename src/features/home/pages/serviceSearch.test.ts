/*
 * Types into the search page and follows the terms through results, page changes and stored
 * history. The user signs in once for the whole group, so the stored history carries over between
 * tests; the history test sets its own starting list.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { pageStack, push, topPage } from '@/platform/pages'
import { getStorage, setStorage } from '@/platform/storage'
import { wait } from '@/platform/timers'
import { userKey } from '@/store/userKey'
import { dialogs, openApp, page, signIn, tap, type } from '~/test/app'
import { sandbox } from '~/test/sandbox'

const ask = (text: string) => type('试试输入关键词搜一搜', text)
const storedTerms = () => getStorage(userKey('searchHistory'))

beforeAll(async () => {
  await openApp()
  await signIn()
})
// Opening the home page first gives a stack of two pages, so a test can tell whether a result
// replaces the search page or is added on top.
beforeEach(async () => {
  await openApp('/pages/home/home')
  await push('/pagesSub/home/search')
})

test('a question in plain words leads to a service, and its page replaces the search page', async () => {
  await ask(' 空调不制冷怎么办 ')
  await tap('空调维修')
  await waitFor(() => expect(topPage()!.query.menuName).toBe('空调维修'))
  expect(pageStack.map(({ path }) => path)).toEqual(['pages/home/home', 'pagesSub/service/service-list/service-list'])
  // The term is stored without the spaces around it.
  expect(storedTerms()).toEqual(['空调不制冷怎么办'])

  await openApp('/pagesSub/home/search')
  await ask('共享工具')
  // The selector limits the match to the result buttons, as the same text may also appear
  // elsewhere on the page.
  fireEvent.click(await waitFor(() => page().getByText('共享工具', { selector: '.search-results button' })))
  await waitFor(() => dialogs().getByText('该服务暂未开放'))
  expect(topPage()!.path).toBe('pagesSub/home/search')
})

test('the phone stores the last ten search terms, the latest first, until the user deletes them', async () => {
  // Starts with a full history of ten, so that the next terms show both moving and dropping.
  setStorage(userKey('searchHistory'), Array.from({ length: 10 }, (_, index) => `旧词${index}`))
  await openApp('/pagesSub/home/search')
  await ask('旧词4')
  // A repeated term moves to the front and isn't stored twice, so the list still has ten.
  await waitFor(() => expect(storedTerms()).toEqual(['旧词4', ...[0, 1, 2, 3, 5, 6, 7, 8, 9].map(index => `旧词${index}`)]))
  await ask('新词')
  // The eleventh term pushes out the oldest, 旧词9.
  await waitFor(() => expect(storedTerms()).toEqual(['新词', '旧词4', ...[0, 1, 2, 3, 5, 6, 7, 8].map(index => `旧词${index}`)]))
  await ask('   ')
  fireEvent.click(page().getByLabelText('删除 新词'))
  await wait(600)
  // The blank search added nothing and one of ten terms was deleted, which leaves nine.
  expect(storedTerms()).toHaveLength(9)
  expect(page().queryByText('搜索结果')).toBeNull()

  await tap('清空搜索历史')
  await tap('取消', dialogs)
  expect(page().getByText('旧词4')).toBeTruthy()
  await tap('清空搜索历史')
  await tap('确定', dialogs)
  await waitFor(() => page().getByText('暂无搜索历史'))
  expect(storedTerms()).toBe('')
})

test('a late answer to an earlier search doesn\'t replace the latest results, and a search that has failed can be repeated', async () => {
  let isDown = true
  // 慢 is answered 400 ms late, after 快. The 500 ms wait below lets that answer arrive before the
  // check.
  sandbox.post('/app/agent/knowledgeMenuSearch', async ({ body: { query } }) => {
    if (query === '坏' && isDown) throw new Error('down')
    if (query === '慢') await wait(400)
    return [{ menuName: `${query}的答案`, redirectUrl: '' }]
  })
  for (const query of ['慢', '快']) {
    await ask(query)
    await tap('搜索')
  }
  await waitFor(() => page().getByText('快的答案'))
  await wait(500)
  expect(page().queryByText('慢的答案')).toBeNull()
  await ask('坏')
  await waitFor(() => page().getByText('重新加载'))
  // A failed search must not look like one without results.
  expect(page().queryByText('暂无搜索结果')).toBeNull()
  isDown = false
  await tap('重新加载')
  await waitFor(() => page().getByText('坏的答案'))
})
