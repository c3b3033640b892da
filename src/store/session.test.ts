/*
 * Follows a session from the sign-in through expiry to the next user, and checks what the store
 * keeps, which pages open and which questions appear. The tests start sessions directly through
 * the store's services or through the login form, then move between pages and compare the store,
 * the page stack and the dialogs. The sandbox server's records stand behind all of this: tests
 * change them or replace answers to imitate failures, approvals and expired tokens. Every test
 * begins signed out on the login page.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeEach, expect, test } from 'vitest'
import type { Community } from '@/api/house'
import { request } from '@/api/request'
import type { ServiceMenu } from '@/api/service'
import { dismissDialogs, modals } from '@/platform/dialogs'
import { back, pageStack, push, switchTab, topPage } from '@/platform/pages'
import { getStorage, setStorage } from '@/platform/storage'
import { keepCommunityToday } from '@/services/session/communityDistance'
import { loadMissingCommunityFacts, refreshHouses } from '@/services/session/houses'
import { fetchNavigationConfig } from '@/services/session/pageAccess'
import { startSession } from '@/services/session/wantedPage'
import { Refusal } from '~/sandbox/http.ts'
import { tokenOf } from '~/sandbox/world.ts'
import { dialogs, openApp, page, tap, type } from '~/test/app'
import { rewriteAnswers, sandbox } from '~/test/sandbox'
import { store } from '.'
import { userKey } from './userKey'

/**
 * The constants are named after the users' houses, not their phones: `two` belongs to 13800000001,
 * and `none` to 13800000004. The empty first entry only fills a place and is skipped.
 */
const [, two, one, pending, none] = ['', '13800000001', '13800000002', '13800000003', '13800000004'].map(phone => phone && tokenOf(phone))
/**
 * `startSession` resolves before the user's data is there, so this also waits for `loaded`. If
 * loading fails, this rejects although the token is already stored.
 */
const begin = async (token: string) => (await startSession(token)).loaded
/**
 * Paths in the stack have no leading slash, but the addresses given to `push` do.
 */
const top = () => `/${pageStack.at(-1)!.path}`

/**
 * Needs the login page on top. It returns as soon as the code is entered, which starts the
 * sign-in, so callers have to wait for the result themselves.
 */
async function signInBySms(phone: string) {
  await type('请输入手机号', phone)
  page().getByRole('checkbox').click()
  await tap('发送验证码')
  const code = await waitFor(() => page().getByLabelText<HTMLInputElement>('验证码'))
  fireEvent.input(code, { target: { value: '1234' } })
}

beforeEach(async () => {
  await openApp('/pagesSub/login/login')
  await store.LogOut()
})

test('the first of two houses becomes the current one after a sign-in, and the next user sees nothing of this user', async () => {
  await begin(two)
  expect(store.userInfo.nickName).toBe('王晓梅')
  expect(store.houseList).toHaveLength(2)
  expect([store.currentHouse.communityName, store.communityId]).toEqual(['江畔云庭', '101'])
  // Choosing the community of one of the user's houses also makes that house the current one. The
  // order 1, 0 ends at the first house again, which the check for "101" below relies on.
  for (const place of [1, 0]) {
    store.SET_currentCommunity(sandbox.world.communities[place])
    expect(store.currentHouse.communityId).toBe(store.communityId)
  }
  store.SET_currentCommunity(sandbox.world.communities[2])
  // The first id follows the current house, the second the chosen community. The user has houses
  // in 101 and 102, so choosing 103 leaves the house in 101.
  const places = () => [store.curCommunityDef.communityId, store.curSelectedCommunity.communityId]
  expect(places()).toEqual(['101', '103'])

  store.SET_currentHouse(store.houseList[1])
  store.SET_currentCommunity(sandbox.world.communities[2])
  // The same user signs in again and gets back both choices, not the first house as after the
  // first sign-in.
  await begin(two)
  expect(places()).toEqual(['102', '103'])

  await begin(none)
  expect(store.userInfo.nickName).toBe('周明')
  store.SET_HOME_PAGE_CONFIG({ commonModuleList: [{ moduleName: '呼叫物业', routeAddress: 'call?phoneNumber=1' }] })
  await store.LogOut()
  expect(store.commonlyUsedList.map(({ menuName }) => menuName)).not.toContain('呼叫物业')
  expect(top()).toBe('/pagesSub/login/login')
  expect([store.token, store.communityId, store.menuList]).toEqual(['', '', []])
  expect(getStorage('App-Token')).toBe('')
})

test('the stored searches and home page of a user show only for this user, even if another one lives in the same community', async () => {
  // `userKey` runs at each call, so this looks under the key of whoever is signed in at that
  // moment.
  const kept = () => [getStorage(userKey('searchHistory')), store.lastHome.services?.some(({ menuName }) => menuName === '只给她')]
  await store.StartLogin(two)
  setStorage(userKey('searchHistory'), ['保洁'])
  store.KEEP_HOME({ services: [{ id: '1', menuId: '2', menuName: '只给她', coverImageUrl: '', ratio: 1 }] })
  store.SET_homeMenus([{ id: '9', menuName: '上门保洁' } as ServiceMenu])
  await store.StartLogin(one)
  expect(store.homeMenus.map(({ menuName }) => menuName)).not.toEqual(['上门保洁'])
  // Both users are in community 101, so a key made from the community alone would show the first
  // user's data here.
  expect([store.communityId, ...kept().map(Boolean)]).toEqual(['101', false, false])
  await store.StartLogin(two)
  expect([store.communityId, ...kept()]).toEqual(['101', ['保洁'], true])
})

test('if the user\'s record fails to load after the sign-in, it loads when a page needs it', async () => {
  let down = true
  sandbox.get('/getInfo', ({ user }) => {
    // Reads `down` at each request, so the server recovers for later calls without another
    // replacement.
    if (down) throw new Refusal('系统繁忙')
    return { user, houseInfo: sandbox.world.houses.filter(house => house.userId === user.userId) }
  })
  await expect(begin(one)).rejects.toMatchObject({ msg: '系统繁忙' })
  // The failed load doesn't undo the sign-in: the token stays, and the account merely counts as
  // not loaded.
  expect([store.token, store.isAccountLoaded()]).toEqual([one, false])
  down = false
  // Nothing has asked for the record again since the failure, so this navigation has to load it
  // before the page opens.
  await push('/pagesProperty/notice')
  expect([store.userInfo.nickName, store.communityName, top()]).toEqual(['陈建国', '江畔云庭', '/pagesProperty/notice'])
})

test('the sign-in works even if the menus fail to load, and staff can still open their pages', async () => {
  const work = '/pagesOrder/chargeOrder/orderManage'
  let down = true
  // Makes a handler that checks `down` when a request arrives, not when the handler is registered.
  const answer = (menus: object[]) => () => {
    if (down) throw new Refusal('系统繁忙')
    return menus
  }
  sandbox.get('/app/service/queryServiceMenuList', answer([{ id: '9', parentId: '0', menuName: '上门保洁' }]))
  sandbox.get('/myAppMenuList', answer([
    { id: '1', parentId: '0', menuName: '工作台' }, { id: '2', parentId: '1', menuName: '订单管理', menuRoute: work },
  ]))
  await openApp('/pages/home/home')
  await expect(begin(tokenOf('13800000007'))).rejects.toMatchObject({ msg: '系统繁忙' })
  // The user's record has loaded even though the menus failed, so the home page no longer shows
  // its text for guests.
  expect([store.isAccountLoaded(), page().queryByText(/赶快登录/)]).toEqual([true, null])
  await switchTab('/pages/mime/mime')
  await page().findByText('重新加载')
  down = false
  // The page is allowed because a menu entry has it as its `menuRoute`. That entry arrives only
  // now, so the menus must load again before the check can pass.
  await push(work)
  expect(top()).toBe(work)
  // The button for loading again is never tapped: both tabs show their menus once the server
  // answers.
  await back()
  await page().findByText('订单管理')
  await switchTab('/pages/home/home')
  await page().findByText('上门保洁')
})

test('staff can open a page if their home page has an entry for it', async () => {
  const staffPages = ['/pagesProperty/venueRent/reservationVerify', '/pagesProperty/venueRent/adminRent/cateringAdminApply']
  await openApp('/pages/home/home')
  await begin(one)
  for (const work of staffPages) await expect(push(work)).rejects.toMatchObject({ reason: 'refused' })
  // One entry goes into each of the two lists of the home page, because an entry in either of them
  // is enough to open its page.
  const [quick, common] = staffPages.map(routeAddress => ({ moduleName: '核验', jumpType: 1, routeAddress, enabled: 'Y' }))
  sandbox.get('/app/homePageConfig/queryConfig', () =>
    ({ bizAppHomePageThemeVo: {}, moduleMenuList: [quick], commonModuleList: [common] }))
  await store.getHomePageConfig()
  for (const work of staffPages) {
    await push(work)
    expect(top()).toBe(work)
  }
})

test('if the session has expired, the user is asked only once, and late answers to an older session don\'t ask again', async () => {
  await begin(one)
  await openApp('/pagesSub/healthdiet/healthdiet')
  // This answer never comes, so only an abort can end the calls to it.
  sandbox.get('/slow', () => new Promise(() => {}))
  sandbox.get('/expired', () => {
    throw new Refusal('登录状态已过期', 401)
  })
  const calls = [request({ url: '/slow' }), request({ url: 'slow' }), request({ url: '/expired' }), request({ url: '/expired' })]
  const codes = (await Promise.allSettled(calls)).map(call => (call as PromiseRejectedResult).reason.code)
  // Only one of the two expired calls gets the 401. The other one and both slow calls are aborted,
  // which makes three aborts. Sorting keeps the test independent of which expired call is answered
  // first.
  expect(codes.toSorted()).toEqual([401, 'REQUEST_ABORT', 'REQUEST_ABORT', 'REQUEST_ABORT'].toSorted())
  expect(dialogs().getAllByText('登录已失效，是否前往登录？')).toHaveLength(1)
  expect(store.token).toBe(one)
  await tap('暂不登录', dialogs)

  const asked = () => dialogs().queryAllByText('登录已失效，是否前往登录？').length
  // After the user has declined, further expired calls stay quiet until the user taps something on
  // the page. The loop tries the content and the title bar, and declines again each time so that
  // the next round starts quiet.
  for (const part of ['.page-scroller', '.van-nav-bar__title']) {
    await request({ url: '/expired' }).catch(() => {})
    expect(asked()).toBe(0)
    fireEvent.click(document.querySelector(`.page.top ${part}`)!)
    await request({ url: '/expired' }).catch(() => {})
    expect(asked()).toBe(1)
    await tap('暂不登录', dialogs)
  }

  // The request leaves with the old token, and the token changes before the answer arrives. The
  // 401 then says nothing about the new session, so the call counts as aborted.
  const late = request({ url: '/expired' })
  store.SET_token(two)
  await expect(late).rejects.toMatchObject({ code: 'REQUEST_ABORT' })
  expect(dialogs().queryByText('登录已失效，是否前往登录？')).toBeNull()
})

test.each([
  ['a guest', '', '/pagesSub/mime/message/index', '当前未登录，是否前往登录？'],
  ['a user without a house', none, '/pagesProperty/notice', '您当前未认证房屋，是否前往认证？'],
  ['a user with a pending house', pending, '/pagesProperty/renovation/renovation', '您的房屋绑定申请正在审核中，请稍后重试'],
])('%s can\'t open the page and sees why', async (_who, token, address, question) => {
  await openApp('/pages/home/home')
  // Keeps the home page from asking about a nearer community, because on a slow computer that question would come first.
  keepCommunityToday()
  if (token) await begin(token)
  await expect(push(address)).rejects.toMatchObject({ reason: 'refused' })
  // The second attempt is refused as well, but must not put a second copy of the question on the
  // screen.
  await expect(push(address)).rejects.toMatchObject({ reason: 'refused' })
  expect(await dialogs().findAllByText(question)).toHaveLength(1)
  document.querySelectorAll<HTMLElement>('.van-dialog__cancel').forEach(button => button.click())
})

test('a page for residents doesn\'t open if the user\'s house is in another community than the chosen one', async () => {
  await begin(two)
  const repair = '/pagespropertyServices/repairRequest/repairRequest'
  await push(repair)
  expect(top()).toBe(repair)
  store.SET_currentCommunity(sandbox.world.communities[2])
  await expect(push(repair)).rejects.toMatchObject({ reason: 'refused' })
  await tap('取消', dialogs)
})

test('while a house in a new community is pending, the user\'s approved house stays the current one', async () => {
  const { houses, communities } = sandbox.world
  // Copies the pending house of user 3 for user 2, who already has an approved house in 101. The
  // copy is in community 103, which is the one chosen below.
  const pendingHouse = { ...houses.find(({ userId }) => userId === '3')!, userId: '2', identity: '1' }
  houses.push(pendingHouse)
  await begin(one)
  store.SET_currentCommunity(communities[2])
  await push('/pagesProperty/notice')
  expect([top(), store.communityId]).toEqual(['/pagesProperty/notice', '103'])
  await push('/pagesProperty/vacant-rooms/vacant-rooms')
  // The page itself opens, but the application on it needs an approved house in this community.
  expect((await page().findByRole<HTMLButtonElement>('button', { name: '代管申请' })).disabled).toBe(true)
  await expect(push('/pagespropertyServices/repairRequest/repairRequest')).rejects.toMatchObject({ reason: 'refused' })
  await dialogs().findByText('您的房屋绑定申请正在审核中，请稍后重试')
  dismissDialogs()
  // Gives a late navigation time to happen, because the next line checks that the refusal left the
  // user where they were.
  await new Promise(resolve => setTimeout(resolve, 500))
  expect(top()).toBe('/pagesProperty/vacant-rooms/vacant-rooms')
  expect(store.currentHouse.communityId).toBe('101')
  // The sandbox's list holds this same object, so the change is what the server sends at the next
  // refresh.
  pendingHouse.approvalStatus = '1'
  await refreshHouses()
  expect(store.currentHouse.communityId).toBe('103')
  houses.pop()

  const second = { ...houses.find(({ userId }) => userId === '2')!, id: '902', houseId: '902', doorNumber: '9幢902室', approvalStatus: '0' }
  houses.push(second)
  await refreshHouses()
  await tap('知道了', dialogs) // The popped house was the current one.
  // Makes a house the current one that is still waiting for approval. As the user also has an
  // approved house, the dialog offers to choose another one.
  store.SET_currentHouse(store.houseList.find(({ houseId }) => houseId === '902')!)
  await expect(push('/pagespropertyServices/repairRequest/repairRequest')).rejects.toMatchObject({ reason: 'refused' })
  await tap('去选择', dialogs)
  await waitFor(() => expect(top()).toBe('/pagesSub/house/house-select/houseSelectPage'))
  expect(store.currentHouse.houseId).toBe('902')
})

test('the app takes changes of the community from the server, and leaves a house that is no longer the user\'s', async () => {
  const { houses, communities } = sandbox.world
  await store.StartLogin(two)
  const house = houses.find(({ houseId }) => houseId === store.currentHouse.houseId)!
  // Keeps the old values, because the lines below change the sandbox's own record.
  const before = { ...house }
  house.communityName = '江畔云庭一期'
  await store.RefreshUserInfo()
  expect(store.currentCommunity).toMatchObject({ id: '101', communityName: '江畔云庭一期' })
  // The server now reports the house as unbound, so the house in 102 takes over and the chosen
  // community moves along with it.
  house.isUnbind = '1'
  await store.RefreshUserInfo()
  expect([store.currentHouse.communityId, store.communityId]).toEqual(['102', '102'])
  Object.assign(house, before)

  const { areaCode, ...chosen } = communities[3]
  // Removes the area code from each community in the list, so that the app can't simply read it
  // from there.
  const restoreAnswers = rewriteAnswers('/areaCommunityList', area => ({
    ...area, communityInfoList: area.communityInfoList.map((community: Partial<Community>) => ({ ...community, areaCode: undefined })),
  }))
  // Stores a community without its area code and with an outdated phone number: the first must be
  // filled in, the second replaced.
  store.SET_currentCommunity({ ...chosen, emergencyPhone: '0571-1' })
  await loadMissingCommunityFacts()
  expect(store.currentCommunity).toMatchObject({ areaCode, emergencyPhone: chosen.emergencyPhone })
  restoreAnswers()
})

test('a guest is sent to the login page, and the page that they wanted opens after it', async () => {
  await openApp('/pages/home/home')
  // The refusal rejects the promise, which is expected here. The app still remembers the address
  // for after the sign-in.
  await push('/pagesSub/mime/setting').catch(() => {})
  await tap('去登录', dialogs)
  await waitFor(() => expect(top()).toBe('/pagesSub/login/login'))
  await signInBySms('13800000001')
  // The login page has left the stack, so going back from the settings leads to the home page.
  await waitFor(() => expect(pageStack.map(({ path }) => path)).toEqual(['pages/home/home', 'pagesSub/mime/setting']))
  expect(store.userInfo.phonenumber).toBe('13800000001')
})

test.each([
  ['after an expired session, the same user finds their pages still open', '13800000002', '/pagesSub/healthdiet/healthdiet', 3],
  ['after an expired session, another user finds only the home page open', '13800000001', '/pages/home/home', 1],
])('%s', async (_who, phone, address, openPages) => {
  await begin(one)
  const [terms, neighborhood] = [[{ menuName: '保洁' } as ServiceMenu], { id: '7', communityName: '江畔' }]
  store.SET_SEARCH_HISTORY_LIST(terms)
  store.SET_NEIGHBORHOOD(neighborhood)
  await openApp('/pages/car/order')
  await switchTab('/pages/home/home')
  await push('/pagesSub/healthdiet/healthdiet')
  // Compared at the end to tell a page that stayed open from one that was opened anew at the same
  // address.
  const { visit } = topPage()!
  sandbox.get('/expired', () => {
    throw new Refusal('登录状态已过期', 401)
  })
  await request({ url: '/expired' }).catch(() => {})
  await tap('去登录', dialogs)
  await waitFor(() => expect(top()).toBe('/pagesSub/login/login'))
  // On the login page, another expired call must not ask the user to go there.
  await request({ url: '/expired' }).catch(() => {})
  expect(dialogs().queryByText('登录已失效，是否前往登录？')).toBeNull()
  await signInBySms(phone)
  await waitFor(() => expect([top(), store.userInfo.phonenumber]).toEqual([address, phone]))
  expect(document.querySelectorAll('[data-page]')).toHaveLength(openPages)
  const isSame = phone === '13800000002'
  // The same user keeps the search terms and the neighborhood, while another user must start with
  // neither.
  expect([store.searchHistoryList, store.neighborhood.id]).toEqual(isSame ? [terms, '7'] : [[], undefined])
  expect(topPage()!.visit === visit).toBe(isSame)
})

test('if a page opens while the app asks for a new sign-in, the question stays, and the page is still open afterwards', async () => {
  await begin(one)
  await openApp('/pages/home/home')
  sandbox.get('/expired', () => {
    throw new Refusal('登录状态已过期', 401)
  })
  const asked = () => dialogs().findByText('登录已失效，是否前往登录？')
  await request({ url: '/expired' }).catch(() => {})
  await asked()
  await push('/pagesSub/healthdiet/healthdiet')
  await request({ url: '/expired' }).catch(() => {})
  await asked()
  // The question was asked again after the new page opened, but only one dialog may remain.
  await waitFor(() => expect(modals).toHaveLength(1))
  await tap('去登录', dialogs)
  await waitFor(() => expect(top()).toBe('/pagesSub/login/login'))
  await signInBySms('13800000002')
  await waitFor(() => expect(pageStack.map(({ path }) => path)).toEqual(['pages/home/home', 'pagesSub/healthdiet/healthdiet']))
})

test('if a link signs in another user during the question about an expired session, the question closes', async () => {
  await begin(one)
  await openApp('/pages/home/home')
  sandbox.get('/expired', () => {
    throw new Refusal('登录状态已过期', 401)
  })
  await request({ url: '/expired' }).catch(() => {})
  await dialogs().findByText('登录已失效，是否前往登录？')
  // Starts the new session without touching the dialog, so the dialog has to close by itself.
  await begin(two)
  expect(store.userInfo.nickName).toBe('王晓梅')
  await waitFor(() => expect(modals).toHaveLength(0))
})

test('if the session has expired, a page that needs a house only asks for the sign-in, and opens after it', async () => {
  const repair = '/pagespropertyServices/repairRequest/repairRequest'
  await openApp('/pagesSub/agreement/privacy-policy')
  // The sandbox never issued this token, so the server refuses it as soon as the app asks for the
  // user's record.
  store.SET_token('expired')
  await expect(push(repair)).rejects.toMatchObject({ reason: 'refused' })
  // Without the record the app can't know the user's houses, so a question about a house must not
  // appear as well.
  expect(modals.map(({ options }) => options.text)).toEqual(['登录已失效，是否前往登录？'])
  await tap('去登录', dialogs)
  await signInBySms('13800000002')
  await waitFor(() => expect(top()).toBe(repair))
})

test('if the phone has stored only the token, the user and their community load before a page opens', async () => {
  // Stores a valid token but doesn't start a session, so the user's record is still missing when
  // the page is pushed.
  store.SET_token(sandbox.world.createToken('13800000001'))
  await push('/pagesneighborhood/neighborhoodActivity/list')
  expect([store.userInfo.nickName, store.communityId]).toEqual(['王晓梅', '101'])
})

test('the user sees no message if a call fails that the app made by itself, but sees one for other calls', async () => {
  sandbox.get('/app/navigation/config', () => {
    throw new Refusal('系统繁忙')
  })
  // Resolves although the server refuses the call. The same address called through `request` below
  // rejects and shows the message.
  await fetchNavigationConfig()
  expect(dialogs().queryByText('系统繁忙')).toBeNull()
  await expect(request({ url: '/app/navigation/config' })).rejects.toMatchObject({ msg: '系统繁忙' })
  expect(await dialogs().findByText('系统繁忙')).toBeTruthy()
})
