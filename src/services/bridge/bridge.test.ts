/*
 * Checks, from the side of an outside page, what the webview bridge answers and what it refuses.
 * The app runs signed in, and before each test it opens a page in a frame, whose `postMessage` is
 * replaced so that answers land in `replies`. `say` sends a message as if from that frame, with an
 * origin of choice; `invoke` adds a fresh id and waits for the reply that carries it. Tests that
 * clear the token put it back, because they all share one store.
 */
import { waitFor } from '@testing-library/dom'
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { openModals } from '@/platform/dialogs'
import { topPage } from '@/platform/pages'
import { scanner } from '@/platform/scanner'
import { store } from '@/store'
import { openApp, signIn } from '../../../test/app'
import { origin } from '../../../test/sandbox'

const elsewhere = 'https://elsewhere.example'
const frame = () => document.querySelector<HTMLIFrameElement>('.page.top iframe')!
let replies: { message: Record<string, unknown>, to: string }[] = []
let count = 0

/** What a page posts reaches the app with the origin that the browser knows; what the app posts says who may read it. */
function say(data: unknown, from = origin) {
  // The inner `data` is the wrapper of a messenger, which the bridge takes off.
  window.dispatchEvent(new MessageEvent('message', { data: { data }, origin: from, source: frame().contentWindow }))
}

async function invoke(method: string, params = {}, from = origin) {
  const id = `call${++count}`
  say({ v: 1, type: 'invoke', id, method, params }, from)
  const reply = await waitFor(() => {
    const found = replies.find(({ message }) => message.id === id)
    expect(found).toBeTruthy()
    return found!
  })
  // The reply must be addressed to the origin that asked, or another site in the frame could read
  // it.
  expect(reply.to).toBe(from)
  const { data, error } = reply.message as { data?: object, error?: { code: string, msg: string } }
  // Refusals come back as values too, so a test compares them like any other answer.
  return data ?? error!
}

async function openPartner() {
  await openApp(`/pagesSub/webview/commonwebview?url=${encodeURIComponent(`${origin}/bridge`)}`)
  await waitFor(() => expect(frame()).toBeTruthy())
  // Replies to the page of an earlier test don't count for this one.
  replies = []
  vi.spyOn(frame().contentWindow!, 'postMessage').mockImplementation(((message: Record<string, unknown>, to: string) =>
    void replies.push({ message, to })) as typeof window.postMessage)
}

beforeAll(async () => {
  await signIn()
  await openApp()
})
beforeEach(openPartner)

// The origin that ends in `.example` starts like the app's own, so a check of only the beginning
// would let it in.
test.each([
  ['bridge.handshake', elsewhere, { ok: true, platform: 'app', appCode: 'wlm' }],
  ['community.getCurrent', elsewhere, { community: expect.objectContaining({ communityName: '江畔云庭' }) }],
  ['user.getInfo', elsewhere, { code: 'NO_AUTH', msg: '当前页面不在可信域名白名单' }],
  ['user.getInfo', `${origin}.example`, { code: 'NO_AUTH', msg: '当前页面不在可信域名白名单' }],
  ['user.getInfo', origin, { nickName: '王晓梅', phonenumber: '138****0001' }],
  ['pay.allinpay', elsewhere, { code: 'NO_AUTH', msg: '当前页面不在可信域名白名单' }],
  ['pay.allinpay', origin, { code: 'INTERNAL', msg: '缺少支付金额或支付参数' }],
  ['pay.native', origin, { code: 'NOT_SUPPORTED', msg: '不支持的能力: pay.native' }],
  ['file.upload', origin, { code: 'INVALID_PARAMS', msg: '缺少 filePath' }],
  ['media.saveImage', origin, { code: 'INVALID_PARAMS', msg: '缺少 image' }],
  ['location.open', origin, { code: 'INVALID_PARAMS', msg: '缺少 latitude/longitude' }],
  ['sso.getTicket', origin, { code: 'INVALID_PARAMS', msg: '缺少 appId' }],
])('%s, asked by %s, answers %j', async (method, from, answer) => {
  expect(await invoke(method, {}, from)).toMatchObject(answer)
})

test('without a session only what is public is left, and nothing of the user', async () => {
  const { token } = store
  store.SET_token('')
  expect(await invoke('user.getInfo')).toEqual({ code: 'NO_AUTH', msg: '请先登录' })
  expect(await invoke('route.openNative', { page: '/pagesSub/mime/wallet/wallet' })).toEqual({ code: 'NO_AUTH', msg: '请先登录' })
  expect(await invoke('app.getEnv')).toMatchObject({ platform: 'app' })
  store.SET_token(token)
})

test('a call runs once, one scan at a time runs in the whole app, and its answer outlives the scanner', async () => {
  // Does nothing until the scan starts; from then on, calling it ends the scan.
  let end = (_code: { result: string, scanType: string }) => {}
  const scan = vi.fn(() => new Promise<{ result: string, scanType: string }>(resolve => (end = resolve)))
  scanner.replace({ scan })
  const call = { v: 1, type: 'invoke', id: 'twice', method: 'media.scanCode', params: {} }
  say(call)
  say(call)
  await waitFor(() => expect(scan).toHaveBeenCalledOnce())
  // This call has an id of its own, so it is refused because of the open scan and not as a repeat.
  expect(await invoke('media.scanCode')).toMatchObject({ code: 'BUSY' })
  end({ result: '码', scanType: 'QR_CODE' })
  await waitFor(() => expect(replies.filter(({ message }) => message.id === 'twice')).toHaveLength(1))
})

test('an older page is answered in its own words, and opens nothing that today\'s rules refuse', async () => {
  scanner.replace({ scan: async () => ({ result: '码', scanType: 'QR_CODE' }) })
  say({ action: 'mall.scanCode', requestId: 'r1' })
  await waitFor(() => expect(replies.at(-1)?.message).toEqual({
    type: 'legacy', reply: { action: 'mall.scanCodeResult', requestId: 'r1', success: true, result: '码' },
  }))
  const { token } = store
  store.SET_token('')
  say({ action: 'openNativePage', params: { page: '/mime/setting' } })
  // No page should open, so there is no change to wait for; the pause gives a wrong one time to
  // appear.
  await new Promise(resolve => setTimeout(resolve, 100))
  expect(topPage()!.path).toBe('pagesSub/webview/commonwebview')
  store.SET_token(token)
  // The same message opens the page now, which shows that only the missing session stopped it
  // before.
  say({ action: 'openNativePage', params: { page: '/mime/setting' } })
  await waitFor(() => expect(topPage()!.path).toBe('pagesSub/mime/setting'))
  expect(openModals).toEqual([])
})
