/*
 * Checks how the agreement page deals with an empty text and with harmful HTML.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { expect, test } from 'vitest'
import { FullAnswer } from '~/sandbox/http'
import { dialogs, openApp, page, tap } from '~/test/app'
import { sandbox } from '~/test/sandbox'

test('an empty agreement can be loaded again, and the text of an agreement can\'t run scripts or lead out of the app', async () => {
  // The handler reads this on each request, so the new text below arrives with the reload.
  let msg = ''
  sandbox.get('/app/agreement/getContextByKey/privacy_policy', () => new FullAnswer({ msg }))
  await openApp('/pagesSub/agreement/privacy-policy')
  await waitFor(() => dialogs().getByText('协议内容为空'))
  page().getByText('内容加载失败')
  msg = '<h1 onclick="hacked()">隐私政策</h1><script>hacked()</script><map><area href="https://evil.example"></map>'
  await tap('重新加载')
  expect((await waitFor(() => page().getByText('隐私政策'))).outerHTML).toMatch(/^<h1[^>]*>隐私政策<\/h1>$/)
  expect(document.querySelector('.rich-text')!.innerHTML).not.toContain('hacked')
  // `fireEvent` returns false if a handler has called `preventDefault`, so the browser doesn't
  // follow the link.
  expect(fireEvent.click(document.querySelector('.rich-text area')!)).toBe(false)
})
