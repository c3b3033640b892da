/*
 * Runs the app against a sandbox server and checks what the home page shows to guests, residents
 * and users without a community. The tests replace the sandbox's answers, change the store or cut
 * the connection, then wait for the page to follow. Store, storage and sandbox are shared modules,
 * so the setup before each test signs the user out and returns to the home tab. Many checks are
 * about timing: late answers, lost answers and repeated network events.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeEach, expect, test } from 'vitest'
import type { ServiceMenu } from '@/api/service'
import { appEvents } from '@/platform/appEvents'
import { awaitReturn } from '@/platform/network'
import { switchTab, topPage } from '@/platform/pages'
import { position } from '@/platform/position'
import { removeStorage, setStorage } from '@/platform/storage'
import { wait } from '@/platform/timers'
import { keepCommunityToday } from '@/services/session/communityDistance'
import { store } from '@/store'
import { userKey } from '@/store/userKey'
import { collectToasts, dialogs, openApp, page, signIn, tap } from '~/test/app'
import { loseAnswers, sandbox } from '~/test/sandbox'

const communities = sandbox.world.communities
/**
 * The Swedish locale writes dates as YYYY-MM-DD, the format that `useCheckInReminder` compares
 * with.
 */
const today = () => new Date().toLocaleDateString('sv')

beforeEach(async () => {
  // With today's date stored for the sandbox's users, the check-in reminder stays closed. The test
  // about reminders removes the date again.
  sandbox.world.users.forEach(({ userId }) => setStorage(`user:${userId}:signInDate`, today()))
  keepCommunityToday() // the app won't suggest another community today
  await openApp('/pagesSub/login/login')
  await store.LogOut()
  await switchTab('/pages/home/home')
})

test('a guest sees the default home page and is asked to sign in; a resident sees their community', async () => {
  await waitFor(() => page().getByText('暂无消息'))
  expect(page().getByText('马上登录')).toBeTruthy()
  expect(page().queryByText('更多')).toBeNull()
  await tap('积分')
  await tap('暂不登录', dialogs)
  expect(topPage()!.path).toBe('pages/home/home')

  await signIn()
  await waitFor(() => page().getByText('江畔云庭'))
  await waitFor(() => page().getAllByText('更多'))
  await waitFor(() => page().getByText(/您有\d+条未读消息/))
  expect(page().queryByText('马上登录')).toBeNull()
  await waitFor(() => page().getByText('优惠卡券'))
})

test('the entries that a user has added are still there when they sign in again, and other users don\'t see them', async () => {
  const signInAndWait = (phone: string) => signIn(phone).then(() => waitFor(() => page().getByText('健康膳食')))
  await signInAndWait('13800000001')
  await wait(100)
  // The entry is added to the existing list, so the check after the next sign-in shows that a
  // user's own entry survives signing out.
  store.saveCommonlyUsedList([...store.commonlyUsedList, { id: 'own', menuName: '我自己加的' } as ServiceMenu])
  await store.LogOut()
  await switchTab('/pages/home/home')
  await signInAndWait('13800000001')
  await wait(200)
  expect(page().getByText('我自己加的')).toBeTruthy()
  await store.LogOut()
  await switchTab('/pages/home/home')
  await signInAndWait('13800000002') // another user in the same community
  // The check is repeated because the page may still be changing when `signInAndWait` returns.
  await waitFor(() => expect(page().queryByText('我自己加的')).toBeNull())
})

test('when the community changes, the whole home page changes, and a late answer for the community before is ignored', async () => {
  await signIn()
  await waitFor(() => page().getByText('优惠卡券'))
  store.saveCommonlyUsedList([...store.commonlyUsedList, { id: 'own', menuName: '我自己加的' } as ServiceMenu])
  await waitFor(() => page().getByText('我自己加的'))

  // Builds a home page with one module that arrives after `ms` milliseconds, so that a test can
  // choose which answer comes last.
  const config = (name: string, ms: number) => new Promise(resolve => setTimeout(() => resolve({
    bizAppHomePageThemeVo: {}, moduleMenuList: [{ moduleName: name, routeAddress: '', jumpType: 1 }], commonModuleList: [],
  }), ms))
  sandbox.get('/app/homePageConfig/queryConfig', ({ query }) => query.communityId === '102' ? config('慢小区', 300) : config('快小区', 0))
  store.SET_currentCommunity(communities[1])
  // Vue runs watchers in a microtask. This pause lets them see the first community; without it,
  // the two changes would merge and no slow request would start.
  await Promise.resolve()
  store.SET_currentCommunity(communities[2])
  await waitFor(() => page().getByText('快小区'))
  // The slow answer takes 300 ms, so after 500 ms it has arrived and would be visible if it
  // weren't ignored.
  await wait(500)
  expect(page().queryByText('慢小区')).toBeNull()
  expect(page().getByText('听澜雅苑')).toBeTruthy()
  expect(page().queryByText('我自己加的')).toBeNull()
  expect(page().queryByText('优惠卡券')).toBeNull()
})

test('entries that the user has added show their latest names; a community without its own home page gets the default one', async () => {
  await signIn()
  await waitFor(() => expect(store.menuList.length).toBeGreaterThan(0))
  const menu = store.menuList.find(({ menuRoute }) => menuRoute)!
  // The saved entry has the id of a current menu but an old name. Reading the list back must give
  // the menu's current name.
  store.saveCommonlyUsedList([{ ...menu, menuName: '以前的名字' }])
  expect(store.commonlyUsedList.at(-1)!.menuName).toBe(menu.menuName)

  sandbox.get('/app/homePageConfig/queryConfig', ({ query }) =>
    query.communityId === '102' ? null : { bizAppHomePageThemeVo: {}, commonModuleList: [{ moduleName: '小区班车' }] })
  // The community that has its own home page comes first, so the next change shows that its module
  // disappears when the answer is `null`.
  store.SET_currentCommunity(communities[2])
  await waitFor(() => page().getByText('小区班车'))
  store.SET_currentCommunity(communities[1])
  await waitFor(() => expect(page().queryByText('小区班车')).toBeNull())
})

test('the reminders of the daily check-in and of the payment password show one after the other', async () => {
  sandbox.get('/app/user/balance/payPassword/status', () => ({ configured: false }))
  await signIn()
  // The date is removed after signing in because the key contains the user's id. Opening the app
  // again then runs the reminders with nothing stored for today.
  removeStorage(userKey('signInDate'))
  await openApp()
  const reminders = ['签到提醒', '支付密码提醒']
  const popup = (title: string) => page().queryByText(title)?.parentElement
  // A popup that is closed may still be in the document, so finding its title isn't enough. An
  // empty `display` means that it isn't hidden.
  const shown = () => reminders.filter(title => popup(title)?.style.display === '')
  await waitFor(() => expect(shown()).toHaveLength(1))
  // Half a second leaves time for the second reminder to appear by mistake. The test accepts
  // either order, but the two must not overlap.
  await wait(500)
  const [first] = shown()
  expect(shown()).toEqual([first])
  fireEvent.click(popup(first)!.querySelector('.van-popup__close-icon')!)
  await waitFor(() => expect(shown()).toEqual(reminders.filter(title => title !== first)))
})

test('if the home page of a new community can\'t be loaded, the old one stays; it loads again when the user comes back', async () => {
  // The handler below reads both variables at every request, so the test can break and repair the
  // server later without replacing the handler.
  let [down, moduleName] = [false, '小区班车']
  sandbox.get('/app/homePageConfig/queryConfig', () => {
    if (down) throw new Error('down')
    return { bizAppHomePageThemeVo: {}, commonModuleList: [{ moduleName }] }
  })
  await signIn()
  await waitFor(() => page().getByText('小区班车'))
  down = true
  store.SET_currentCommunity(communities[3])
  await waitFor(() => dialogs().getByText('系统异常'))
  // The failed load must leave the module of the previous community on the page.
  expect(page().getByText('小区班车')).toBeTruthy()

  ;[down, moduleName] = [false, '小区食堂']
  await switchTab('/pages/car/order')
  // Showing the page again runs `loadMissing` in `useHomeRefresh`. The failed request is still in
  // `failedLoads`, so a new refresh starts.
  await switchTab('/pages/home/home')
  await waitFor(() => page().getByText('小区食堂'))
})

test('the home page loads again after a lost answer, as soon as the server can be reached', async () => {
  await signIn()
  await waitFor(() => page().getAllByText('更多'))
  sandbox.get('/app/homePageConfig/queryConfig', ({ query }) =>
    ({ bizAppHomePageThemeVo: {}, commonModuleList: [{ moduleName: `小区${query.communityId}` }] }))
  // The loss is set up before the community changes, so it hits the request that this change
  // causes. One answer is lost, and the repeated request gets through.
  const lost = loseAnswers('/app/homePageConfig/queryConfig', 1)
  store.SET_currentCommunity(communities[2])
  await lost
  // The test does nothing between the loss and this check, so the page has to recover by itself.
  await waitFor(() => page().getByText(`小区${communities[2].id}`))
})

test('when the home page loads again by itself after a lost answer, further lost answers show no message', async () => {
  await signIn()
  await waitFor(() => page().getAllByText('更多'))
  // Two kinds of failure are mixed here: the home page config gets an error from the server, while
  // the answers for the service list are lost again and again.
  sandbox.get('/app/homePageConfig/queryConfig', () => {
    throw new Error('down')
  })
  void loseAnswers('/app/service/queryServiceInfoList', Infinity)
  appEvents.emit('onShowEmit')
  await awaitReturn()
  await awaitReturn() // By now, the page has finished what it loaded because of the event.
  // Messages are collected from this point on. Those caused by the event above are allowed; the
  // ones from the automatic reload are not.
  const toasts = collectToasts()
  await awaitReturn()
  expect(toasts).toEqual([])
})

test('if the session has expired during an outage, the home page asks the user to sign in again', async () => {
  await signIn()
  await waitFor(() => page().getAllByText('更多'))
  const { handle, world } = sandbox
  let checks = 0
  // Cuts every connection without an answer and counts the requests whose address ends in
  // `/config`. The original handler is kept in `handle` and put back below.
  sandbox.handle = async ({ url }, response) => {
    if (url?.endsWith('/config')) checks++
    response.destroy()
  }
  appEvents.emit('onShowEmit')
  // The outage lasts until four such requests have been cut. The `online` events stand for a
  // network that seems to return while the server stays out of reach.
  while (checks < 4) {
    window.dispatchEvent(new Event('online'))
    await wait(100)
  }
  // The session ends before the connection is restored, so the first request to get an answer
  // already meets an expired session.
  world.userOfToken = () => undefined
  sandbox.handle = handle
  await dialogs().findByText('登录已失效，是否前往登录？')
})

test('the messages load again after a lost answer', async () => {
  await signIn()
  // The loss is set up before the app opens again, so that one of the new requests for the unread
  // count is hit.
  const lost = loseAnswers('/userMessage/unreadCount', 1)
  await openApp()
  await lost
  await page().findByText(/^您有\d+条未读消息/)
})

test('if the network comes back twice within a moment, the home page loads again only once', async () => {
  await signIn()
  await waitFor(() => page().getAllByText('更多'))
  // Gives the requests from signing in time to finish, so that they aren't counted in `loads`.
  await wait(1000)
  let loads = 0
  sandbox.get('/app/service/queryServiceMenuList', () => {
    loads++
    return []
  })
  const setNetwork = (name: string) => {
    // `navigator.onLine` can't simply be assigned, so the property is redefined. `configurable`
    // allows this to happen again on the next call.
    Object.defineProperty(navigator, 'onLine', { value: name === 'online', configurable: true })
    window.dispatchEvent(new Event(name))
  }
  setNetwork('online') // the phone was already online, so nothing is loaded
  // The four events follow each other without a pause. The second return falls into the running
  // reload and is dropped by `useNetworkReturn`.
  for (const name of ['offline', 'online', 'offline', 'online']) setNetwork(name)
  await waitFor(() => dialogs().getByText('网络已恢复，首页已刷新'))
  // One request comes from `reload` itself, the other from the refresh that follows `onShowEmit`.
  // A second reload would make the count higher than two.
  await waitFor(() => expect(loads).toBe(2)) // a single reload after a lost connection asks for the menus twice
  await wait(300)
  expect(loads).toBe(2)
})

test('a user without a community gets neither the guests\' home page nor the entries that other users have added', async () => {
  // The module's name contains the user and the community of the request, so the page shows for
  // whom it was loaded. 远方 stands for a request without a community.
  sandbox.get('/app/homePageConfig/queryConfig', ({ user, query }) => ({
    bizAppHomePageThemeVo: {}, commonModuleList: [{ moduleName: `${user.nickName}在${query.communityId || '远方'}` }],
  }))
  store.saveCommonlyUsedList([...store.commonlyUsedList, { id: 'own', menuName: '访客加的' } as ServiceMenu])
  // `locate` gives a promise that doesn't settle, so no position arrives that could lead to a
  // community during the test.
  position.replace({ isOn: async () => true, openSettings: async () => {}, locate: () => new Promise(() => {}) })
  await signIn('13800000004')
  await waitFor(() => page().getByText('周明在远方'))
  expect(page().queryByText('访客加的')).toBeNull()
  store.saveCommonlyUsedList([{ id: 'own', menuName: '周明加的' } as ServiceMenu])
  await waitFor(() => page().getByText('周明加的'))
  await signIn('13800000002')
  await waitFor(() => page().getByText('陈建国在101'))
  expect(page().queryByText('周明加的')).toBeNull()
  expect(page().queryByText('周明在远方')).toBeNull()
})

test('while the home page is loading, users see how it was last time in this community, and other users don\'t see it', async () => {
  // Sets the answers for the home page and the menus together, with one name in both, so that
  // `shows` can check that both parts come from the same time.
  const answer = (menuName: string) => {
    sandbox.get('/app/homePageConfig/queryConfig', () => ({
      bizAppHomePageThemeVo: {}, commonModuleList: [{ moduleName: `${menuName}入口` }],
    }))
    sandbox.get('/app/service/queryServiceMenuList', ({ query }) =>
      query.communityId ? [{ id: 1, parentId: 0, menuName: `${menuName}服务` }] : [])
  }
  // Requests for a community stay open for good. Whatever the page shows after this can't come
  // from a new answer, so it must have been kept from before.
  const silence = () => ['/app/homePageConfig/queryConfig', '/app/service/queryServiceMenuList'].forEach(url =>
    sandbox.get(url, ({ query }) => query.communityId ? new Promise(() => {}) : []))
  const shows = (name: string) => waitFor(() => [page().getByText(`${name}入口`), page().getByText(`${name}服务`)])

  answer('昨天的')
  await signIn()
  await shows('昨天的')
  store.SET_currentCommunity(communities[1])
  answer('那边的')
  await shows('那边的')
  silence()
  store.SET_currentCommunity(communities[0])
  await shows('昨天的')
  // The kept menus are for display: `store.menuList` still holds the last answer that arrived,
  // which belongs to the other community.
  expect(store.menuList.map(({ menuName }) => menuName)).toEqual(['那边的服务'])

  await store.LogOut()
  await switchTab('/pages/home/home')
  await signIn('13800000002')
  await waitFor(() => page().getByText('江畔云庭'))
  // The server is still silent, so this would find the first user's page if it were shown to other
  // users in the same community.
  expect(page().queryByText('昨天的入口')).toBeNull()
  await store.LogOut()
  await switchTab('/pages/home/home')
  await signIn()
  await shows('昨天的')
  // From here on the server answers again, and the new names must take the place of the kept ones.
  answer('今天的')
  store.SET_currentCommunity(communities[1])
  store.SET_currentCommunity(communities[0])
  await shows('今天的')
})

test('the page with all services loads the latest menus, and its search history leaves out services that no longer exist', async () => {
  const answer = (...menus: object[]) => sandbox.get('/app/service/queryServiceMenuList', () => [
    { id: '1', parentId: '0', menuName: '家政' }, ...menus,
  ])
  const closed = { id: '2', parentId: '1', menuName: '昨天的服务' }
  answer(closed)
  await signIn()
  await waitFor(() => expect(store.homeMenus).toHaveLength(2))
  // The history gets a service that is missing from the next answer, so the page has to leave it
  // out.
  store.SET_SEARCH_HISTORY_LIST([closed as ServiceMenu])
  // With the menus emptied, 今天的服务 can appear only if the page loads them itself.
  store.SET_menuList([])
  answer({ id: '3', parentId: '1', menuName: '今天的服务' })
  await openApp('/pages/home/service')
  await waitFor(() => page().getByText('今天的服务'))
  expect(page().queryByText('昨天的服务')).toBeNull()
})
