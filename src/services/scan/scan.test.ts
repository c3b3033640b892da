/*
 * Feeds codes to a replaced scanner and checks which page, message or callback `scanQrCode` and
 * `scanPersonalCode` lead to. `show` sets what the scanner reads next, and `scan` starts a scan
 * without waiting for its end. The tests begin on a page that isn't the home page, so an unchanged
 * top page proves that nothing opened. They share one sandbox world and one session; those that
 * sign out or alter a setting restore what the following ones need.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import dayjs from 'dayjs'
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { envConfig } from '@/envConfig'
import { pressBack, topPage } from '@/platform/pages'
import { scanner } from '@/platform/scanner'
import { wait } from '@/platform/timers'
import { store } from '@/store'
import { encryptRecord } from '@/utils/crypto/recordCipher'
import { Refusal } from '~/sandbox/http'
import { awaitPage, dialogs, openApp, signIn, tap, topPath, type } from '~/test/app'
import { delayAnswers, goOfflineAfter, loseAnswers, origin, refusalPattern, sandbox } from '~/test/sandbox'
import { scanPersonalCode, scanQrCode, type ScanQrCodeOptions } from './scan'

const start = 'pagesSub/healthdiet/healthdiet'

/**
 * Text goes to the scanner as it is, anything else as JSON. The text `null` is thus a readable
 * code without content.
 */
function show(code: unknown) {
  const result = typeof code === 'string' ? code : JSON.stringify(code)
  scanner.replace({ scan: async () => ({ result, scanType: 'QR_CODE' }) })
}

/**
 * Not awaited, because a scan may ask something that the test answers only afterwards.
 */
async function scan(code: unknown, options?: ScanQrCodeOptions) {
  show(code)
  void scanQrCode(options)
}

beforeAll(() => signIn())
beforeEach(() => openApp(start))

/**
 * Cuts off the padding, so the scan has to read Base64 whose length isn't a multiple of four.
 */
const scene = (fields: object) => btoa(JSON.stringify(fields)).replace(/=+$/, '')
const venueLink = `https://venue.example.com/book?scene=${scene({ biz: 'Fitness', cid: 101, vid: 7 })}&x=1`

// Each row holds a name, the code, the expected page and its query. Values with `+`, `?`, `&` or
// `#` must reach the page whole: `10%2B1` arrives as `10+1`, and an id that looks like an address
// stays a single parameter.
test.each<[string, unknown, string, object]>([
  ['a venue', venueLink, 'pagesProperty/venueRent/scanBridge', { q: venueLink }],
  [
    'a visitor pass if the user has a house in its community',
    { type: 'visitor', id: 42, communityId: 101 }, 'pagespropertyServices/visitorRegister/verifyqrcode', { id: '42' },
  ],
  [
    'a code with an id and `params`, which replace the id',
    { type: 'washCar', id: 1, params: 'machineno=10%2B1' }, 'pagesSub/washCar/index', { machineno: '10+1' },
  ],
  [
    'a service point, and passes on which coupons it accepts',
    { type: 'chargeServicePointPay', params: 'servicePointId=1&couponUseScope=7' },
    'pagesCharge/servicePoint/pay', { servicePointId: '1', couponUseScope: '7' },
  ],
  [
    'a code whose id looks like another address',
    { type: 'renovation', id: '../x?y=1&id=2#' }, 'pagesProperty/renovation/voucher', { id: '../x?y=1&id=2#' },
  ],
])('a scan opens the page of %s', async (_name, code, path, query) => {
  await scan(code)
  // Compares only the named fields, so further parameters in the query don't matter.
  await waitFor(() => expect(topPage()).toMatchObject({ path, query }))
})

/**
 * The encoded `&` belongs to the value: `gt` is `a&b`, not `a` followed by another parameter.
 */
const groupBuy = `${origin}/pages/activity/status/index?gt=a%26b&pt=2`

// The type `constructor` is a name that plain objects inherit, so a lookup that doesn't check for
// own keys would find something under it.
test.each<[string, unknown, string]>([
  ['a community in which the user has no house', { type: 'volunteer', id: 1, communityId: 104 }, '您还未绑定该小区，是否前往绑定？'],
  ['an unknown type', { type: 'constructor', id: 1 }, '未知的二维码类型'],
  ['a table without its number', { type: 'rms_table' }, '未知的二维码类型'],
  ['a table-ordering page of another site', { type: 'rms_table', params: 'a=1', requestUrl: 'https://evil.example.com/' }, '二维码格式错误'],
  [
    'an encrypted address of another site',
    { type: 'rms_table', params: 'a=1', requestUrl: encryptRecord('https://evil.example.com/') }, '二维码格式错误',
  ],
  ['a file that anybody can upload', { type: 'rms_table', params: 'a=1', requestUrl: `${origin}/oss/1.xml` }, '二维码格式错误'],
  ['a product without its data', { type: 'scanDetail' }, '二维码无效'],
  ['an empty code', 'null', '二维码格式错误'],
  ['a mall link on a page that can\'t use it', groupBuy, '二维码格式错误'],
])('a scan opens no page for %s', async (_name, code, text) => {
  await scan(code)
  await waitFor(() => dialogs().getByText(text))
  expect(topPage()!.path).toBe(start)
  // Some refusals are questions. They are closed here so that none is left over for the next row.
  const cancel = dialogs().queryByText('取消')
  if (cancel) fireEvent.click(cancel)
})

test('a table\'s code opens the ordering page with the user\'s token, but only if the app\'s settings name such a page', async () => {
  // The address already has a query, so the rest must be joined with `&`. In `params`, `=` and the
  // space are encoded as `%3D` and `%20`.
  const code = { type: 'rms_table', params: 'tableNo=A 1', requestUrl: encryptRecord(`${origin}/tables?shop=2`) }
  await scan(code)
  await waitFor(() => expect(topPage()!.path).toBe('pagesSub/webview/commonwebview'))
  // A string given to `toMatch` need only occur somewhere, which leaves the value of the token
  // open.
  expect(topPage()!.query.url).toMatch(`${origin}/tables?shop=2&type=rms_table&params=tableNo%3DA%201&token=`)

  await openApp(start)
  const configured = envConfig.RMS_TABLE_URL
  // Without this setting even an address of another site gets the message that ordering isn't
  // open, which shows that the setting is looked at first. It is put back below, because a later
  // test opens a table again.
  envConfig.RMS_TABLE_URL = ''
  await scan({ ...code, requestUrl: 'https://evil.example.com/' })
  await waitFor(() => dialogs().getByText('扫码点餐暂未开放'))
  envConfig.RMS_TABLE_URL = configured
})

test('the caller of the scan gets products and shared pages of the mall', async () => {
  const scanDetailResult = vi.fn()
  const scanGroupBuyResult = vi.fn()
  await scan({ type: 'scanDetail', params: { detailId: 3, code: 3 } }, { scanDetailResult })
  // The same link is refused as malformed in the table above; only the callback makes it usable.
  // Parameters missing from the link are passed on as empty strings.
  await scan(groupBuy, { scanGroupBuyResult })
  await waitFor(() => expect(scanDetailResult).toHaveBeenCalledWith({ detailId: 3, code: 3 }))
  await waitFor(() => expect(scanGroupBuyResult)
    .toHaveBeenCalledWith({ type: 'groupBuy', params: { gt: 'a&b', pt: '2', rd: '', sd: '' }, origin }))
})

test('staff check a participant in with a whole number of people', async () => {
  const sent = vi.fn()
  sandbox.post('/app/communityActivity/scanSignUp', ({ body }) => void sent(body))
  await import('@/platform/dialogs/DialogField.vue') // the app would load this file only with the first prompt
  await scan({ type: 'volunteer', id: '9' })
  await type('请输入签到人数', '1.5')
  await tap('确定')
  await waitFor(() => dialogs().getByText('请输入正确的签到人数'))
  await type('请输入签到人数', '0')
  await tap('确定')
  await waitFor(() => dialogs().getByText('签到成功'))
  // Comparing the whole list of calls shows that 1.5 never reached the server, and that 0 is
  // accepted and sent as a number.
  expect(sent.mock.calls).toEqual([[{ signupId: '9', signUpCount: 0 }]])
})

test('if the answer to a check-in gets lost, it isn\'t sent again; the next scan says that it has probably succeeded', async () => {
  let count = 0
  sandbox.post('/app/communityActivity/scanSignUp', () => {
    // The first request passes and the later ones are refused, like on a server that has already
    // recorded the check-in.
    if (count++) throw new Refusal('该报名已签到')
  })
  const checkIn = async (answer: RegExp) => {
    await scan({ type: 'volunteer', id: '8' })
    await type('请输入签到人数', '2')
    await tap('确定')
    await dialogs().findByText(answer)
  }
  loseAnswers('/scanSignUp', 1)
  await checkIn(/^没有收到结果，可能已经成功/)
  // Still one request: a check-in with an unknown outcome must not be repeated on its own.
  expect(count).toBe(1)
  // The server's refusal alone would look like a failure, so the app adds that this phone has
  // submitted the check-in before.
  await checkIn(/^该报名已签到。这部手机 .+ 提交过一次，.*很可能那次已经成功/)
})

test('a user who has just got a house in a code\'s community can open the code\'s page', async () => {
  const house = sandbox.world.houses.find(({ userId }) => userId === '1')!
  // Gives user 1 a house in community 104, which the table above treats as not bound. The houses
  // that the app already knows don't include it, so it has to ask the server again before it
  // refuses.
  sandbox.world.houses.push({ ...house, id: '990', houseId: '991', communityId: '104' })
  await scan({ type: 'visitor', id: 1, communityId: 104 })
  await waitFor(() => expect(topPage()!.path).toBe('pagespropertyServices/visitorRegister/verifyqrcode'))
})

test('if the session has ended, staff are asked to sign in, and don\'t read that the code was refused', async () => {
  sandbox.post('/app/communityActivity/scanSignUp', () => {
    // The code 401 marks the end of the session, as opposed to a refusal of the scanned code.
    throw new Refusal('登录状态已过期', 401)
  })
  await scan({ type: 'volunteer', id: '7' })
  await type('请输入签到人数', '2')
  await tap('确定')
  await dialogs().findByText('登录已失效，是否前往登录？')
  // The server's own text must not appear beside the question.
  expect(dialogs().queryByText(/登录状态已过期/)).toBeNull()
  await tap('暂不登录', dialogs)
})

test('before a visitor pass opens, the user must sign in, and reads a network error if their houses can\'t be loaded', async () => {
  const pass = { type: 'visitor', id: 1, communityId: 101 }
  await store.LogOut()
  await openApp()
  show(pass)
  await tap('扫一扫')
  await tap('暂不登录', dialogs)

  // The connection breaks off after the account's request, so the houses stay unknown. Unknown
  // must not be taken for none, or the user would be asked to bind a house they may already have.
  const answer = goOfflineAfter('/getInfo')
  await signIn('13800000001').catch(() => {})
  await scanQrCode()
  await dialogs().findByText('网络异常，请检查网络')
  // A wrong question could still appear after the network error, so its absence is checked only
  // after a pause.
  await wait(300)
  expect(dialogs().queryByText(/未绑定/)).toBeNull()
  answer()
  await store.ensureAccount().catch(() => {})
  await scan(pass)
  await waitFor(() => expect(topPage()!.path).toBe('pagespropertyServices/visitorRegister/verifyqrcode'))
})

test('a scan binds the user to an inviter, and a second inviter is refused with the server\'s reason', async () => {
  const invitation = { type: 'invite', code: 'WM000002' }
  await scan(invitation)
  await waitFor(() => dialogs().getByText('绑定成功'))
  await scan({ ...invitation, code: 'WM000005' })
  await waitFor(() => dialogs().getByText(refusalPattern('您已绑定过邀请人')))
})

// The last column waits for what should follow the login: a page, or for an invitation a question
// that has to be confirmed first.
test.each<[string, unknown, () => Promise<unknown>]>([
  ['a table', { type: 'rms_table', params: 'tableNo=1' }, () => awaitPage('pagesSub/webview/commonwebview')],
  [
    'a thing to borrow', { type: 'rentalBorrow', params: 'id=1&name=%E6%A2%AF%E5%AD%90', communityId: 101 },
    () => awaitPage('pagespropertyServices/RentalBorrow/RentalBorrow'),
  ],
  ['an inviter, but is asked first', { type: 'invite', code: 'WM000002' }, async () => {
    await tap('绑定', dialogs)
    await dialogs().findByText('绑定成功')
  }],
])('a guest who leaves the login page has given up the scanned code, and another one goes on with the code of %s', async (_name, code, awaitResult) => {
  // Signs out, scans on the home page and follows the question to the login page, where the code
  // waits for the login to finish.
  const scanAsGuest = async () => {
    await store.LogOut()
    await openApp()
    fireEvent.click(document.querySelector('.page.top .page-scroller')!)
    await scan(code)
    await tap('去登录', dialogs)
    await awaitPage('pagesSub/login/login')
  }
  await scanAsGuest()
  pressBack()
  await awaitPage('pages/home/home')
  await signIn('13800000002')
  await wait(300)
  // Going back has dropped the code, so a later login by another user neither opens its page nor
  // asks about the inviter.
  expect([topPath(), dialogs().queryByText('绑定')]).toEqual(['pages/home/home', null])

  await scanAsGuest()
  // Holds back the menus, so the scanned code must go on before the login has loaded everything.
  // The login is awaited at the end so that it doesn't run into the next row.
  const showMenus = delayAnswers('/myAppMenuList', 1)
  const signedIn = signIn('13800000001')
  await awaitResult() // The user doesn't wait for the menus.
  showMenus()
  await signedIn
})

const time = (hours: number) => dayjs().add(hours, 'hour').format('YYYY-MM-DD HH:mm:ss')
/**
 * Valid from an hour ago until an hour from now. The rows below spoil one field at a time; an end
 * of -0.5, for instance, lies half an hour back and makes the code expired.
 */
const customer = { type: 'personalQRCode', phonenumber: '13800000002', startTime: time(-1), endTime: time(1) }

test.each<[string, unknown, string]>([
  ['another kind of code', { type: 'visitor', id: 1 }, '请扫描顾客个人码'],
  ['a code without a phone number', { ...customer, phonenumber: '' }, '个人码信息不完整'],
  ['a code without a valid time', { ...customer, endTime: 'soon' }, '个人码时间无效'],
  ['a code that isn\'t valid yet', { ...customer, startTime: time(1) }, '个人码尚未生效'],
  ['an expired code', { ...customer, endTime: time(-0.5) }, '个人码已过期，请让顾客刷新'],
  ['a forged code', 'AAAAAAAAAAAAAAAAAAAAAA', '个人码解密失败'],
])('the cashier refuses %s', async (_name, code, text) => {
  const onInvalid = vi.fn()
  show(code)
  await scanPersonalCode({ onInvalid })
  await waitFor(() => dialogs().getByText(text))
  // The caller is told once, in addition to the message that the user sees.
  expect(onInvalid).toHaveBeenCalledOnce()
  expect(topPage()!.path).toBe(start)
})

test('a customer\'s code opens the cashier; closing the scanner shows no message, but a failure does', async () => {
  show(customer)
  await scanPersonalCode()
  const { phonenumber, startTime, endTime } = customer
  await waitFor(() => expect(topPage()).toMatchObject({
    path: 'pagesCharge/servicePoint/collect', query: { phonenumber, startTime, endTime },
  }))

  await openApp(start)
  // A reason with `cancel` means that the user closed the scanner. It calls `onCancel` if there is
  // one, and stays silent for `scanQrCode` too.
  scanner.replace({ scan: () => Promise.reject({ errMsg: 'scanCode:fail cancel' }) })
  const onCancel = vi.fn()
  await scanPersonalCode({ onCancel })
  await scanQrCode()
  expect(onCancel).toHaveBeenCalledOnce()
  expect(dialogs().queryByText('扫码失败')).toBeNull()

  // The same form of error without `cancel` is a real failure and must be shown.
  scanner.replace({ scan: () => Promise.reject({ errMsg: 'scanCode:fail no camera' }) })
  await scanQrCode()
  await waitFor(() => dialogs().getByText('扫码失败'))
})
