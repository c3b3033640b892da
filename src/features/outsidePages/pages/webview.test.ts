/*
 * Opens outside addresses through the app's web view pages and checks the frame's address, the
 * title and the mark in the bar. `open` encodes the address once, as a query needs, so a test that
 * passes an encoded address gets it encoded twice. The tests share one signed-in user, without
 * whom no phone number could be added.
 */
import { waitFor } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import { topPage } from '@/platform/pages'
import { decryptField } from '~/sandbox/ciphers'
import { openApp, page, signIn } from '~/test/app'
import { origin } from '~/test/sandbox'

const frame = () => document.querySelector<HTMLIFrameElement>('.page.top iframe')
const common = 'pagesSub/webview/commonwebview'
const plain = 'pagesSub/webview/webview'
const outLine = 'pagesSub/home/outLinePage/outLinePage'
const open = (path: string, url: string, more = '') => openApp(`${path}?url=${encodeURIComponent(url)}${more}`)

beforeAll(async () => {
  await signIn()
  await openApp()
})

test('an outside page opens at its complete address, and only trusted sites get the user\'s phone number', async () => {
  // The escapes and the question mark inside the fragment must survive. As `#/d?e=f` already has a
  // query there, the flags are expected at its end; the `outLine` page adds none.
  const foreign = 'https://evil.example/a?b=1&c=%E4%BD%A0#/d?e=f'
  const flags = '&cv_host_platform=app&cv_pay_bridge=1&cv_bridge_version=1.0.0&cv_app_code=wlm&cv_app_name=Welmo'
  for (const [path, address] of [[common, foreign + flags], [outLine, foreign]]) {
    await open(path, foreign, '&title=%E9%97%AE%E5%8D%B7')
    await waitFor(() => expect(frame()!.getAttribute('src')).toBe(address))
    page().getByText('问卷')
  }
  await open(common, encodeURIComponent(`${origin}/outside/classes#/a`)) // some menus encode the address twice
  // `#/a` has no query yet, so the phone number starts one with a question mark. It is decrypted
  // below, because the address carries only the encrypted text.
  await waitFor(() => expect(frame()!.src).toMatch(/#\/a\?userPhone=/))
  expect(decryptField(/userPhone=(\w+)/.exec(frame()!.src)![1])).toBe('13800000001')
})

// The slash goes before the query, so `/app?x=1` becomes `/app/?x=1…#/`, and the one in `/app/`
// isn't doubled. A path that ends in a file extension, in capitals too, gets no "#/".
test.each([
  ['https://a.example/app?x=1', /^https:\/\/a\.example\/app\/\?x=1&cv_host_platform=app&.*cv_app_name=Welmo#\/$/],
  ['https://a.example', /^https:\/\/a\.example\/\?cv_host_platform=app&.*#\/$/],
  ['https://a.example/app/', /^https:\/\/a\.example\/app\/\?cv_.*#\/$/],
  ['https://a.example/form.PDF?x=1', /form\.PDF\?x=1&cv_[^#]*$/],
  ['https://a.example/index.html', /index\.html\?cv_[^#]*$/],
])('%s opens with "#/" at its end, unless it is the address of a file', async (url, address) => {
  await open(common, url)
  await waitFor(() => expect(frame()!.getAttribute('src')).toMatch(address))
})

test('the plain page opens an address, encoded or not, or a file of the app, and shows the given title', async () => {
  for (const [url, address] of [['https://a.example/x.pdf', 'https://a.example/x.pdf'], ['https%3A%2F%2Fa.example', 'https://a.example'],
    ['/icon.svg', `${location.origin}/icon.svg`]]) {
    await open(plain, url)
    await waitFor(() => expect(frame()!.getAttribute('src')).toBe(address))
    // Without a title in the query, the page shows the one from its route.
    page().getByText('详情')
  }
  await open(plain, '/icon.svg', '&title=%E5%9B%BE%E6%A0%87')
  page().getByText('图标')
})

test('the bar marks an outside page, unless its site is trusted', async () => {
  for (const path of [common, plain, outLine]) {
    // What stands before the `@` is only a user name: the host is `pay.evil.example`, so the bar
    // has to mark it, even under a title that sounds like the app's own.
    for (const [url, site] of [['https://welmo.cn@pay.evil.example/', '外部网页'], [`${origin}/outside/classes`, undefined]]) {
      await open(path, url!, '&title=%E6%94%AF%E4%BB%98%E5%AF%86%E7%A0%81%E9%AA%8C%E8%AF%81')
      await waitFor(() => expect(frame()).toBeTruthy())
      page().getByText('支付密码验证')
      expect(document.querySelector('.page.top .van-nav-bar__title small')?.textContent).toBe(site)
    }
  }
})

// The second address hides its scheme behind an escaped colon, so it has to be refused after
// decoding too.
test.each(['javascript:parent.hacked=1', 'javascript%3Aparent.hacked=1', 'data:text/html,<script>1</script>', 'blob:https://a.cn/1'])(
  'the address %s opens nothing', async (url) => {
    await open(outLine, url)
    await waitFor(() => page().getByText('无法打开这个地址'))
    // No frame may exist at all, and the app must still be on the page that shows the message.
    expect([frame(), topPage()!.path]).toEqual([null, outLine])
  })
