/*
 * Opens the news pages with and without a type, and checks which articles they list and how an
 * article shows its text and pictures. The first test adds markup to a notice in the sandbox
 * before the page loads it.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import { formatTime } from '@/utils/timeText'
import { newsOf } from '~/sandbox/features/news/communityNews'
import { openApp, page, signIn, tap } from '~/test/app'
import { sandbox } from '~/test/sandbox'

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('a notice opens with its whole text and all pictures, and its text can\'t run scripts', async () => {
  const [notice] = newsOf(sandbox.world)
  // Three ways to run a script from the text of an article: an event handler, a link and a script
  // element.
  notice.content += '<img src=x onerror="window.hacked = 1"><a href="javascript:window.hacked = 1">链接</a><script>window.hacked = 1</script>'
  await openApp('/pagesProperty/notice?type=1&title=小区公告')
  await waitFor(() => page().getByText('元旦假期物业服务安排'))
  expect(page().queryByText('南门口袋公园开放了')).toBeNull()
  await tap('本周六二次供水水箱清洗')
  await waitFor(() => page().getByText('停水通知'))
  page().getByText(formatTime(notice.publishTime))
  expect(page().getAllByAltText('查看大图')).toHaveLength(2)
  expect(page().getByText('停水通知').style.textAlign).toBe('center')
  // "script" also matches "javascript:", so one pattern covers all three additions above.
  expect(document.querySelector('.page.top .rich-text')!.innerHTML).not.toMatch(/onerror|script/)
  fireEvent.click(document.querySelector('.page.top .rich-text img')!)
  await waitFor(() => expect(document.querySelector('.van-image-preview')).toBeTruthy())
})

test('the page of hot topics lists nothing else, and a news page without a type lists all news', async () => {
  await openApp('/pagesProperty/hotTopic')
  await waitFor(() => page().getByText('南门口袋公园开放了'))
  expect(page().queryByText('元旦假期物业服务安排')).toBeNull()
  await openApp('/pagesProperty/notice')
  // Once this notice is visible the list has loaded, so the lines below can check without waiting.
  await waitFor(() => page().getByText('元旦假期物业服务安排'))
  expect(page().getByText('公告')).toBeTruthy()
  expect(page().getByText('南门口袋公园开放了')).toBeTruthy()
})

test('the neighbourhood page lists its own news of one type, and an article without pictures opens too', async () => {
  await openApp('/pagesneighborhood/neighborhoodNews/list?type=1')
  await waitFor(() => page().getByText('江边步道全线贯通'))
  expect(page().getByText('公告')).toBeTruthy()
  // An article of another type must be missing, which shows that the type in the address limits
  // the list.
  expect(page().queryByText('邻里羽毛球赛报名')).toBeNull()
  await tap('街道图书角换新书啦')
  await waitFor(() => page().getByText(/凭手机号即可借阅/))
  expect(page().queryByAltText('查看大图')).toBeNull()
})
