/*
 * Tests the page that asks WeChat for a login code or a payment on behalf of an outside site and
 * brings the answer back in that site's address. `weixinPay` is replaced by mocks. In the first
 * two tests `ask` opens the payment page, waits until the app is back on the start page and
 * returns the address stored for the way back.
 */
import { waitFor } from '@testing-library/dom'
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { back, push, topPage } from '@/platform/pages'
import { getStorage, removeStorage } from '@/platform/storage'
import { weixinPay } from '@/platform/weixinPay'
import { userKey } from '@/store/userKey'
import { awaitSiteAddress, dialogs, openApp, signIn } from '~/test/app'
import { origin } from '~/test/sandbox'

// `vi.hoisted` runs before the imports, so modules that read the user agent while loading already
// find a mini-program.
vi.hoisted(() => Object.defineProperty(navigator, 'userAgent', { value: 'MicroMessenger miniProgram' }))
const key = () => userKey('mp-pay-bridge:return-to-webview')
const start = 'pagesSub/healthdiet/healthdiet'
const requestPayment = vi.fn(async () => true)
const login = vi.fn(async () => ({ code: 'c1' }))
weixinPay.replace({ login, requestPayment })

beforeAll(async () => {
  await openApp()
  await signIn()
})
beforeEach(() => openApp(`/${start}`))

async function ask(query: Record<string, string>) {
  // A record left by an earlier call would otherwise pass for the answer to this one.
  removeStorage(key())
  await push('/pagesSub/pay/mpPayBridge', query)
  await waitFor(() => expect(topPage()!.path).toBe(start))
  // `Object` allows for an empty storage: then `url` is undefined, and so is the result of `ask`.
  // The time stamp at the end differs from run to run and is cut off.
  const { url } = Object(getStorage(key()))
  return url && url.replace(/&_mp_ts=\d+$/, '')
}

/**
 * The address already carries an old `mp_pay_status=fail`; the expected addresses show that it is
 * dropped, not kept beside the new answer.
 */
const returnUrl = `${origin}/shop/#/pay?id=5&mp_pay_status=fail`
const params = { timeStamp: '1', nonceStr: 'n', package: 'prepay_id=1', paySign: 'a b' }

test('the outside page opens again with WeChat\'s answer in its address', async () => {
  expect(await ask({ action: 'requestCode', returnUrl, requestId: 'r1' })).toBe(`${origin}/shop/#/pay?id=5&mp_code=c1&mp_request_id=r1`)
  const order = { action: 'requestPayment', returnUrl, outTradeNo: 'T1' }
  expect(await ask({ ...order, ...params, payPayload: 'none' })).toBe(`${origin}/shop/#/pay?id=5&outTradeNo=T1&mp_pay_status=success`)
  // A plus sign in a query is read as a space, so 'a b' has to reach WeChat as 'a+b'. The
  // `payPayload` 'none' isn't JSON, so the separate params were used.
  expect(requestPayment).toHaveBeenCalledExactlyOnceWith({ ...params, signType: 'RSA', paySign: 'a+b' })

  requestPayment.mockRejectedValueOnce({ errMsg: 'requestPayment:fail cancel' })
  expect(await ask({ ...order, payPayload: JSON.stringify(params) })).toContain('mp_pay_status=cancel')
  expect(await ask({ ...order, ...params, payPayload: '{"timeStamp":1}' })).toContain('mp_pay_status=fail')
  // Still two calls: an incomplete JSON payload fails before WeChat is asked, even though complete
  // params stand beside it.
  expect(requestPayment).toHaveBeenCalledTimes(2)
})

test('an untrusted site gets neither a login code nor a payment', async () => {
  const asked = ask({ action: 'requestCode', returnUrl: 'https://elsewhere.example.com/' })
  await dialogs().findByText('回跳地址无效')
  expect(await asked).toBeUndefined()
  expect(login).not.toHaveBeenCalled()
})

test('an answer that comes after the user has left opens only on the site that has asked', async () => {
  const showSite = (name: string) => push('/pagesSub/webview/commonwebview', { url: `${origin}/${name}` })
  let answer = (_isPaid: boolean) => {}
  // The payment stays open until `answer` is called, which happens only after `back` has left the
  // payment page.
  requestPayment.mockReturnValueOnce(new Promise(resolve => (answer = resolve)))
  await showSite('calligraphy')
  await push('/pagesSub/pay/mpPayBridge', { action: 'requestPayment', returnUrl: `${origin}/calligraphy`, ...params })
  await back()
  answer(true)
  await waitFor(() => expect(getStorage(key())).toBeTruthy())
  // The second site opens as another page, so it must leave the stored answer alone until the user
  // is back on the first one.
  await showSite('mall')
  expect(await awaitSiteAddress()).toContain('/mall')
  await back()
  await waitFor(async () => expect(await awaitSiteAddress()).toMatch(/calligraphy.*mp_pay_status=success/))
})
