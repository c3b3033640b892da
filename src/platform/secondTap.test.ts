/*
 * Checks that copying and opening a link still succeed after a refusal, once the user taps the
 * button in a dialog.
 */
import { expect, test, vi } from 'vitest'
import { dialogs, openApp, tap } from '~/test/app'
import { openInBrowser } from './appLinks'
import { copyText } from './clipboard'

test('if the browser refuses to copy a text or open a link, the app asks for another tap', async () => {
  await openApp()
  // Only the first write is refused, so the one after the tap succeeds.
  const writeText = vi.fn(async () => {}).mockRejectedValueOnce(new DOMException('', 'NotAllowedError'))
  Object.assign(navigator, { clipboard: { writeText } })
  Object.assign(document, { execCommand: () => false })
  const copied = copyText('Welmo')
  await tap('复制', dialogs)
  expect(await copied).toBe(true)
  await dialogs().findByText('已复制')

  // A browser returns null when it blocks the new window.
  vi.spyOn(window, 'open').mockReturnValue(null)
  const followed: string[] = []
  // Records the address instead of following the link.
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) { followed.push(this.href) })
  const opened = openInBrowser('https://example.com/book')
  await dialogs().findByText('将在浏览器中打开 example.com')
  await tap('打开', dialogs)
  await opened
  expect(followed).toEqual(['https://example.com/book'])
})
