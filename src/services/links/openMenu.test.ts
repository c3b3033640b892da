/*
 * Sends menu entries through `handleMenuJump` in a running app and checks where the user ends up.
 * The dialler and WeChat are mocks, so calls and mini-program launches are read from their
 * recorded arguments, while opened pages are read from the top of the page stack. Addresses in the
 * web view are also fetched, to see whether the outside site recognises the user. Each test begins
 * on the same page with no recorded calls, and the tests that need a guest sign out themselves.
 */
import { waitFor } from '@testing-library/dom'
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { topPage } from '@/platform/pages'
import { phone } from '@/platform/phone'
import { wechat, type MiniProgramLaunch } from '@/platform/wechat'
import { loadMissingCommunityFacts } from '@/services/session/houses'
import { store } from '@/store'
import { getQueryValue } from '@/utils/urlQuery'
import { decryptField } from '~/sandbox/ciphers'
import { partnerOrigin } from '~/sandbox/http'
import { dialogs, openApp, page, signIn } from '~/test/app'
import { delayAnswers, origin } from '~/test/sandbox'
import { handleMenuJump, type MenuJump } from './openMenu'

const start = 'pagesSub/healthdiet/healthdiet'
const detail = 'pagesSub/healthdiet/detail/detail'
const list = 'pagesSub/service/service-list/service-list'
const rentedVenues = 'pagesProperty/venueRent/apply-list'
const dial = vi.fn(async () => {})
const launchMiniProgram = vi.fn<(target: MiniProgramLaunch) => Promise<void>>(async () => {})
const refuse = async () => Promise.reject({ errMsg: 'fail' })

phone.replace({ dial })
wechat.replace({ installed: async () => true, share: refuse, launchMiniProgram, openCustomerServiceChat: refuse })

beforeAll(() => signIn())
beforeEach(async () => {
  // This clears the recorded calls but keeps what the mocks do, so call counts hold for one test
  // alone.
  vi.clearAllMocks()
  await openApp(start)
})

/**
 * Loads the address that the web view was given and returns the page's text. Each call sends a new
 * request, so calling it twice shows whether an address can be used again.
 */
async function visit() {
  expect(topPage()!.path).toBe('pagesSub/webview/commonwebview')
  return (await fetch(topPage()!.query.url)).text()
}

// A route is followed only if `enabled` is "Y". In the fifth row it is missing, so the service
// list opens with the entry's `id` although there is a route. A name with "&", "#" and "%" must
// reach that list unchanged.
test.each<[MenuJump, string, object]>([
  [{ jumpType: '1', enabled: 'Y', menuRoute: `${detail}?id=1` }, detail, { id: '1' }],
  [{ jumpType: '1', enabled: 'Y', menuRoute: '/pages/car/order' }, 'pages/car/order', {}],
  [{ jumpType: '1', enabled: 'Y', menuRoute: `${rentedVenues}?status=6` }, rentedVenues, { status: '6' }],
  [{ enabled: 'Y', id: '7', menuName: '洗衣 & 洗鞋 #50%' }, list, { menuId: '7', menuName: '洗衣 & 洗鞋 #50%' }],
  [{ jumpType: '1', menuRoute: detail, id: '7' }, list, { menuId: '7' }],
  [{ jumpType: '2', menuRoute: '/pages/car/order' }, start, {}],
])('%o opens %s', async (jump, path, query) => {
  await handleMenuJump(jump)
  expect(topPage()).toMatchObject({ path, query })
})

// A call action with a query but no `phoneNumber` fails with a message. It doesn't fall back to
// the community's number, as a plain "call" does.
test.each<[MenuJump, string]>([
  [{ jumpType: '1', enabled: 'N', menuRoute: '/pages/car/order' }, '该服务暂未开放'],
  [{ jumpType: '1', enabled: 'Y', menuRoute: '/pages/shop/detail' }, '暂未开放'],
  [{ jumpType: '3', menuRoute: 'pages/a' }, '小程序配置不存在'],
  [{ jumpType: '4' }, '未配置菜单路由'],
  [{ jumpType: '4', menuRoute: `${origin}/pages/auth/sso-login` }, '未配置 APP ID，无法 SSO 跳转'],
  [{ jumpType: '4', menuRoute: `https://evil.example/pages/auth/sso-login?appId=culture` }, '未授权的第三方应用'],
  [{ jumpType: '5', menuRoute: 'scan' }, '未获取到联系电话'],
  [{ jumpType: '5', menuRoute: 'call?from=menu' }, '未获取到联系电话'],
])('%o opens nothing and says "%s"', async (jump, text) => {
  await handleMenuJump(jump)
  await waitFor(() => dialogs().getByText(text))
  expect(topPage()!.path).toBe(start)
})

test('an outside page knows the user who opened it, and a single sign-on address only works once', async () => {
  await handleMenuJump({ jumpType: '4', menuRoute: `${origin}/outside/classes?from=menu#/list`, menuName: '社区课堂' })
  // Here the token lands in the fragment, which `fetch` doesn't send to a server. That is why the
  // greeting is checked below with an address that has no "#".
  expect(topPage()!.query).toMatchObject({ title: '社区课堂', url: expect.stringMatching(/#\/list&token=[^&]+$/) })
  await handleMenuJump({ jumpType: '4', menuRoute: `${origin}/outside/classes?from=menu` })
  expect(await visit()).toContain('王晓梅，您好')
  // The entry has no `appId` of its own, so the one in the address's query is used.
  await handleMenuJump({ jumpType: '4', menuRoute: `${partnerOrigin(origin)}/partner/culture/pages/auth/sso-login?appId=culture` })
  expect(await visit()).toContain('王晓梅，您好')
  // The first visit has used up the sign-on, so the same address now shows the message about
  // expired credentials.
  expect(await visit()).toContain('登录凭证已失效')
})

test('a mini-program gets the user\'s phone number in a form that only the server can read', async () => {
  await handleMenuJump({ jumpType: '3', appId: 'wx0000sandbox02', menuRoute: 'pages/a?x=1' })
  await waitFor(() => expect(launchMiniProgram).toHaveBeenCalledOnce())
  const { id, path = '' } = launchMiniProgram.mock.calls[0][0]
  // The launch gets the "gh_" id that belongs to the app id. The route keeps its own query in
  // front, and the phone number is added after an "&".
  expect([id, path.split('&')[0]]).toEqual(['gh_sandbox02', 'pages/a?x=1'])
  expect(decryptField(getQueryValue(path, 'userPhone'))).toBe('13800000001')
})

test('a guest can call a number, and can open a mini-program, which gets no data about them', async () => {
  await store.LogOut()
  await handleMenuJump({ jumpType: '5', menuRoute: 'call?phoneNumber=0571%2D110' })
  // "%2D" is decoded to a dash, and the dash is gone by the time the number reaches the dialler:
  // 0571%2D110 becomes 0571110.
  expect(dial).toHaveBeenCalledWith('0571110')
  await handleMenuJump({ jumpType: '3', appId: 'wx0000sandbox02', menuRoute: 'pages/a?x=1' })
  // A guest has no phone number, so no `userPhone` is added and the path stays exactly as the menu
  // gave it.
  expect(launchMiniProgram).toHaveBeenCalledWith(expect.objectContaining({ path: 'pages/a?x=1' }))
})

test('a menu can show the personal QR code, and call the community or another number', async () => {
  // The spaces check that the action's name is trimmed before it is compared.
  await handleMenuJump({ jumpType: '5', menuRoute: ' personalQRCode ' })
  await page().findByText('个人二维码')
  await handleMenuJump({ jumpType: '5', menuRoute: 'call' })
  await handleMenuJump({ jumpType: '5', menuRoute: 'call?phoneNumber=0571%2D110' })
  expect(dial.mock.calls).toEqual([['057186660110'], ['0571110']])
})

test('the app finds the community\'s phone number even if the record of the user\'s house has none', async () => {
  // With the number taken out of the house's record, it has to come from somewhere else.
  store.SET_currentHouse({ ...store.currentHouse, emergencyPhone: undefined })
  await handleMenuJump({ jumpType: '5', menuRoute: 'call' })
  expect(dial).toHaveBeenCalledWith('057186660110')

  await loadMissingCommunityFacts()
  // The server's answer is held back until `answer()` runs. A jump that waited for it would hang
  // on the next line.
  const answer = delayAnswers('/selectUserCommunityList')
  await handleMenuJump({ jumpType: '5', menuRoute: 'call' })
  expect(dial).toHaveBeenCalledTimes(2) // the number is on the phone by now, so the app doesn't wait for the server
  answer()
})

test('if the user calls for help right after signing in, the app dials as soon as it knows their community', async () => {
  await store.LogOut()
  // Holding this answer keeps the app in the state where the token exists but the user's community
  // isn't known yet.
  const answer = delayAnswers('/getInfo')
  void signIn().catch(() => {}) // the test doesn't wait until everything has loaded
  // Without a token, a plain "call" would ask the guest to sign in instead of looking for the
  // number.
  await waitFor(() => expect(store.token).toBeTruthy())
  // This must not be awaited yet, because the jump can only finish once the held answer has been
  // released.
  const called = handleMenuJump({ jumpType: '5', menuRoute: 'call' })
  answer()
  await called
  expect(dial).toHaveBeenCalledWith('057186660110')
})
