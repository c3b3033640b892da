/*
 * Tests the ways from the home page into the mall: the plain entry, a scanned product and a shared
 * link. Each test starts on the home page, replaces the scanner's result and then looks at the
 * address in the webview or at the message shown. The first test runs as a guest, and the other
 * two sign in.
 */
import { waitFor } from '@testing-library/dom'
import { beforeEach, expect, test, vi } from 'vitest'
import { topPage } from '@/platform/pages'
import { scanner } from '@/platform/scanner'
import { dialogs, openApp, signIn } from '~/test/app'
import { origin } from '~/test/sandbox'
import { openMallEntry, scanFromHome } from './mallEntry'

const start = 'pages/home/home'
const webview = 'pagesSub/webview/commonwebview'

beforeEach(() => openApp(start))

function scan(code: object | string) {
  scanner.replace({ scan: async () => ({ result: typeof code === 'string' ? code : JSON.stringify(code), scanType: 'QR_CODE' }) })
  scanFromHome()
}

/**
 * Fetches the address that the webview was given and returns the text of that page, then goes back
 * to the home page for the next step.
 */
async function visitMall() {
  await waitFor(() => expect(topPage()!.path).toBe(webview))
  const shown = await (await fetch(topPage()!.query.url)).text()
  await openApp(start)
  return shown
}

/**
 * The mall's address has `merId=3`, so a product code with 3 opens and one with 99 is refused.
 */
const product = (code: number) => ({ type: 'scanDetail', params: { detailId: '3', code } })
/**
 * `%26` is an encoded "&" inside the value of `rd`. If the app decoded it on the way, the value
 * would be cut to "a".
 */
const groupBuy = '/pages/activity/status/index?gt=1&pt=2&rd=a%26b'

test('a guest can look at the mall, but must sign in to open a shared link', async () => {
  await openMallEntry()
  expect(topPage()!.query).toEqual({ url: `${origin}/mall?merId=3`, title: 'Corvi商城' })
  expect(await visitMall()).toContain('赣南脐橙')
  scan(origin + groupBuy)
  await waitFor(() => dialogs().getByText('请先登录'))
  await waitFor(() => expect(topPage()!.path).toBe('pagesSub/login/login'))
})

test('the mall greets the signed-in user; a scanned product opens, but the next visit begins on the mall\'s first page', async () => {
  await signIn()
  scan(product(99))
  await waitFor(() => dialogs().getByText('二维码无效！'))
  scan(product(3))
  expect(await visitMall()).toMatch(/王晓梅，欢迎光临.*农家散养土鸡蛋.*查看全部商品/s)
  // Opens the mall without a scan, to show that the product from the scan before isn't kept.
  await openMallEntry()
  expect(await visitMall()).toMatch(/王晓梅，欢迎光临.*赣南脐橙/s)
})

test('a shared link signs the user in, but opens only on the mall\'s own host, and the log doesn\'t contain the token', async () => {
  const log = vi.spyOn(console, 'info').mockImplementation(() => {})
  await signIn()
  scan(origin + groupBuy)
  await waitFor(() => expect(topPage()!.query.url).toMatch(/&gt=1&pt=2&rd=a%26b$/))
  expect(await visitMall()).toMatch(/王晓梅，欢迎光临.*拼团/s)
  // Another port on the same host is accepted.
  scan(`http://localhost:1${groupBuy}`)
  await waitFor(() => expect(topPage()!.query.url).toMatch('http://localhost:1/pages/'))
  // These differ in scheme or host. In the last one "localhost" is only the user name before the
  // "@", and the host is what follows.
  for (const site of ['https://localhost', 'http://evil.example', 'http://localhost@evil.example']) {
    await openApp(start)
    scan(site + groupBuy)
    await waitFor(() => dialogs().getByText('二维码无效'))
    expect(topPage()!.path).toBe(start)
  }
  // Shows that the visit was logged at all; otherwise the check for the token would prove nothing.
  expect(log.mock.calls.join()).toContain('/pages/activity/status/index')
  expect(log.mock.calls.join()).not.toContain('token')
})
