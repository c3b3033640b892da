/*
 * Walks through the diet pages in the opened app, with the sandbox as the server. The first test
 * goes from the list to an article and its large pictures; the second replaces the article's
 * answer to check failure, retry and the cleaning of its HTML.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import { pressBack, topPage } from '@/platform/pages'
import { formatTime } from '@/utils/timeText'
import { dialogs, openApp, page, signIn, tap } from '~/test/app'
import { sandbox } from '~/test/sandbox'

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('a tap in the list opens the article; back closes its large pictures, and the article stays open', async () => {
  await openApp('/pagesSub/healthdiet/healthdiet')
  await tap('给爸妈的低盐菜谱')
  await waitFor(() => page().getByText(/用葱姜蒜、醋和柠檬提味/))
  page().getByText('发布时间:')
  page().getByText(formatTime('2026-12-18 09:00:00'))
  fireEvent.click(page().getByAltText('查看大图'))
  await waitFor(() => expect(document.querySelector('.van-image-preview__index')?.textContent).toBe('1 / 2'))
  void pressBack()
  await waitFor(() => expect(document.querySelector('.van-image-preview')).toBeNull())
  // If back had also left the article, the list would be on top, and its path doesn't contain
  // "detail".
  expect(topPage()!.path).toContain('detail')
})

test('an article that couldn\'t be loaded can be loaded again, and scripts in its text don\'t run', async () => {
  // The handler reads this at each request, so the same route can fail first and answer later.
  let failing = true
  sandbox.get('/app/healthyDiet/:id', () => {
    if (failing) throw new Error('down')
    return { title: '坏文章', content: '<p>正文</p><img src=x onerror="window.hacked = 1"><script>window.hacked = 1</script>' }
  })
  await openApp('/pagesSub/healthdiet/detail/detail?id=1')
  await page().findByText('重新加载')
  failing = false
  await tap('重新加载')
  await waitFor(() => page().getByText('正文'))
  expect(document.querySelector('.rich-text')!.innerHTML).not.toMatch(/onerror|script/)
  // The answer above has no `dietItemsPicUrl`, so a message must appear instead of a preview.
  fireEvent.click(page().getByLabelText('查看大图'))
  await waitFor(() => dialogs().getByText('暂无可预览图片'))
})
