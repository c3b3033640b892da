/*
 * Drives the navigation functions against one running app and checks the page stack, the address
 * and the events that the pages see. The app opens and the user signs in only once, so each test
 * begins with a relaunch of the home page rather than with a new app. Four addresses show the same
 * small test screen, whose refs lie outside it: setting one changes the behaviour of every open
 * page that uses the screen. A test that sets `isSending` or a popup has to set it back, because
 * only `keepPage` and the log are reset between tests.
 */
import { waitFor } from '@testing-library/dom'
import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { defineComponent, h, onMounted, onUnmounted, ref } from 'vue'
import { allRoutes } from '@/routes'
import { dialogs, openApp, page, signIn, tap } from '~/test/app'
import { appEvents } from '../appEvents'
import { pageDialogs, shownLoading, toast } from '../dialogs'
import { lifecycle } from '../lifecycle'
import { wait } from '../timers'
import {
  addNavigationGuard, back, closeOnBack, continueInBackground, formatAddress, onBackPress, onPageHide, onPageShow, openAddress, pageStack, pressBack, push,
  redirect, relaunch, reopenPages,
  switchTab, topPage, usePage, usePageQuery,
} from '.'
import { setScreen } from './screens'

const about = '/pagesSub/mime/about'
const setting = '/pagesSub/mime/setting'
const order = '/pages/car/order'
const home = '/pages/home/home'

const log: string[] = []
/**
 * A page's `path` has no leading slash, so one is added here to compare it with the addresses
 * above.
 */
const routes = () => pageStack.map(({ path }) => `/${path}`)
const keepPage = ref(false)
const isSending = ref(false)
const popups = [ref(false), ref(false)]

/**
 * Sits one level below the screen, so its log proves that page events also reach nested
 * components. The name joins the last part of the path and the id: `about` with id 1 logs as
 * `about1`.
 */
const Part = defineComponent(() => {
  const { path, query } = usePage()
  const name = `${path.split('/').at(-1)}${query.id ?? ''}`
  onPageShow(() => log.push(`${name} show`))
  onPageHide(() => log.push(`${name} hide`))
  onMounted(() => log.push(`${name} ready`))
  onUnmounted(() => log.push(`${name} unload`))
  return () => h('p', name)
})

const Screen = defineComponent(() => {
  const query = usePageQuery()
  // Unlike the shared refs, this one belongs to a single instance. The text therefore survives
  // only as long as the page stays mounted.
  const typed = ref('')
  onBackPress(() => keepPage.value)
  continueInBackground(() => isSending.value)
  popups.forEach(open => closeOnBack(open))
  return () => h('div', [
    h('input', {
      'placeholder': '写点什么', 'value': typed.value,
      'onInput': (event: Event) => (typed.value = (event.target as HTMLInputElement).value),
    }),
    h('code', JSON.stringify(query)),
    h('section', h(Part)),
  ])
})

beforeAll(async () => {
  // Screens are registered under paths without the slash. This happens before the app opens, so
  // the home page uses the test screen too and writes to the log.
  for (const path of [about, setting, order, home]) setScreen(path.slice(1), Screen)
  await openApp()
  await signIn()
})

beforeEach(async () => {
  // One test leaves this true at its end, and a page that refuses back would disturb the next
  // test.
  keepPage.value = false
  await relaunch(home)
  // Comes after the relaunch, so that the events of the relaunch itself don't count. Emptying the
  // array in place keeps the one that `Part` writes to.
  log.length = 0
})

test('the same page can be open twice, and each one keeps the text that was typed into it', async () => {
  await push(about, { id: 1 })
  const input = page().getByPlaceholderText<HTMLInputElement>('写点什么')
  input.value = '第一页'
  // Setting `value` from a script fires no event, so without this line `typed` would stay empty.
  input.dispatchEvent(new Event('input'))
  await push(about, { id: 2 })
  expect(routes()).toEqual([home, about, about])
  expect(page().getByPlaceholderText<HTMLInputElement>('写点什么').value).toBe('')
  await back()
  expect(page().getByPlaceholderText<HTMLInputElement>('写点什么').value).toBe('第一页')
})

test('if several navigations begin together, they run one after another', async () => {
  await push(about, { id: 1 })
  await push(about, { id: 2 })
  // Not awaited, so `redirect` is called while this still runs. In the right order, back leaves
  // home and about 1, then setting replaces about 1. The other way round, the stack would end as
  // home and about 1.
  void back()
  await redirect(setting)
  expect(routes()).toEqual([home, setting])
  void push(about, { id: 3 })
  // Switching the tab removes setting and about 3, so only the last push lies above the order tab.
  void switchTab(order)
  await push(about, { id: 4 })
  expect(routes()).toEqual([order, about])
  expect(location.hash).toBe(`#${about}?id=4`)
})

test('two taps open a page only once, and back cancels a page that is still loading', async () => {
  const [first, second] = await Promise.all([push(about), push(about)])
  expect(second).toBe(first)
  for (const goBack of [pressBack, () => history.back()]) {
    // This promise never settles, so the push hangs in the guard until something else ends it.
    const guard = vi.fn(() => new Promise<boolean>(() => {}))
    const remove = addNavigationGuard(guard)
    const opening = push(setting)
    // Going back earlier could come before the push has started, and then it wouldn't test a page
    // that is loading.
    await waitFor(() => expect(guard).toHaveBeenCalled())
    void goBack()
    await expect(opening).rejects.toMatchObject({ reason: 'left' })
    remove()
    // The press of back is used up by cancelling: about, which was in view, must stay open.
    expect([location.hash, ...routes()]).toEqual([`#${about}`, home, about])
  }
  // A single step has to reach home, which shows that the two cancelled pushes left nothing behind
  // on the way.
  await back()
  expect([location.hash, ...routes()]).toEqual([`#${home}`, home])
})

test('a component inside a page learns when the page shows, hides and closes', async () => {
  await push(about, { id: 1 })
  await push(about, { id: 2 })
  await push(about, { id: 3 })
  await back(2)
  expect(routes()).toEqual([home, about])
  // `back(2)` goes straight to the first page: about 2 unloads without a further show, and about
  // 3, although in view, unloads without a hide. The page below shows only after both are gone.
  expect(log).toEqual([
    'home hide', 'about1 ready', 'about1 show', 'about1 hide', 'about2 ready', 'about2 show',
    'about2 hide', 'about3 ready', 'about3 show', 'about2 unload', 'about3 unload', 'about1 show',
  ])
})

test('a page that is still sending is hidden when the user leaves it, and they come back to the same page', async () => {
  await push(about)
  isSending.value = true
  await back()
  await push(about)
  // Has to stay true until the second push is done, because `createPage` only takes up a left page
  // that is still busy. The log then has no second `about ready`, and the last back unloads the
  // page instead of hiding it.
  isSending.value = false
  await back()
  expect(log).toEqual(['home hide', 'about ready', 'about show', 'about hide', 'home show', 'home hide', 'about show', 'about unload', 'home show'])
})

test('a tab stays open behind other pages, gets a query only by `relaunch`, and can\'t be pushed', async () => {
  const first = topPage()!.id
  await switchTab(order)
  await push(about)
  await switchTab(home)
  // Each new page gets a new number, so an equal id means that the tab's page was kept and not
  // created again.
  expect(topPage()!.id).toBe(first)
  expect(routes()).toEqual([home])
  await expect(push(order)).rejects.toMatchObject({ reason: 'tab' })
  await expect(redirect(order)).rejects.toMatchObject({ reason: 'tab' })
  await relaunch(`${order}?moduleCode=7`)
  expect(topPage()!.query).toEqual({ moduleCode: '7' })
})

test('an unknown address opens nothing, and the user gets a message', async () => {
  // `PageAddress` lets a plain string through, but turns the literal of an unknown path into the
  // `NoPage` message type.
  await expect(push('/pages/shop/detail' as string)).rejects.toMatchObject({ reason: 'unknown' })
  expect(dialogs().getByText('暂未开放')).toBeTruthy()
  expect(routes()).toEqual([home])
})

test('if a page can\'t show because of an error, the user gets a message and can try again', async () => {
  const fails = ref(true)
  // Setup runs once for each mount and doesn't track `fails`, so changing the ref alone redraws
  // nothing. The screen has to be mounted anew by the tap on the retry button.
  setScreen('pagesSub/mime/points/pointSignIn', defineComponent(() => {
    if (fails.value) throw new Error('a stored value is broken')
    return () => h('p', '账户')
  }))
  await push('/pagesSub/mime/points/pointSignIn')
  await waitFor(() => page().getByText('页面出错了'))
  fails.value = false
  await tap('重试')
  await waitFor(() => page().getByText('账户'))
})

test('a page gets its values unchanged, whether they come from a record or from the text of an address', async () => {
  // These characters have a meaning of their own in an address. Decoding twice would turn `50%25`
  // into `50%`, and decoding as form data would turn `a+b` into `a b`.
  const values = { title: '洗衣&家政 #1 100%', json: '{"a":"b=c&d?e","f":"50%25"}', plus: 'a+b', empty: '' }
  await push(about, values)
  expect(topPage()!.query).toEqual(values)
  const address = location.hash
  await back()
  // The values now come from the text of the address and from a record at once. The number 1
  // arrives as text, as all query values do here.
  await push(address.slice(1), { more: 1 })
  expect(topPage()!.query).toEqual({ ...values, more: '1' })
  // A lone `%` isn't valid percent encoding, and `decodeURIComponent` throws on it. The value has
  // to arrive as it was written.
  await push(`${about}?rate=100%&__proto__=x`)
  expect(topPage()!.query.rate).toBe('100%')
})

test('a page and the page that opened it can send each other messages, even with functions', async () => {
  const { channel } = await push(about)
  const heard = vi.fn()
  const opened = topPage()!
  // The page answers by calling the function it was sent, so `heard` first gets the coupon text,
  // then 1 and 2 from `done`. The second `choose` comes after `stop` and adds no call.
  const stop = opened.openerChannel.on('choose', (answer: (text: string) => void) => answer('优惠券'))
  channel.on('done', heard)
  channel.emit('choose', heard)
  opened.openerChannel.emit('done', 1, 2)
  stop()
  channel.emit('choose', heard)
  expect(heard.mock.calls).toEqual([['优惠券'], [1, 2]])
})

// If the listeners were kept as a plain set of functions, both calls of `on` would share one
// entry, and the first `stop` would silence both.
test('if the same function listens to an app event twice, removing one listener leaves the other', () => {
  const listener = vi.fn()
  const stop = appEvents.on('refresh', listener)
  const stopOther = appEvents.on('refresh', listener)
  stop()
  appEvents.emit('refresh')
  expect(listener).toHaveBeenCalledTimes(1)
  stopOther()
})

test('a page can refuse to close when the user presses back, but `back()` closes it all the same', async () => {
  await push(about)
  keepPage.value = true
  await pressBack()
  expect(routes()).toEqual([home, about])
  const moved = vi.fn()
  window.addEventListener('popstate', moved)
  history.back()
  await waitFor(() => expect(moved).toHaveBeenCalledTimes(2)) // there, and back again
  expect([location.hash, ...routes()]).toEqual([`#${about}`, home, about])
  // `keepPage` is still true here, so this shows that `back()` doesn't ask the page.
  await back()
  expect(routes()).toEqual([home])
})

test('a press of back closes only the popup that has opened last', async () => {
  await push(about)
  const [password, sheet] = popups
  // The screen registers its popups in a fixed order, so both orders of opening are tried: what
  // counts is which one opened last, not which was registered last.
  for (const [first, last] of [[sheet, password], [password, sheet]]) {
    first.value = true
    last.value = true
    await pressBack()
    expect([first.value, last.value]).toEqual([true, false])
    await pressBack()
    expect([first.value, routes()]).toEqual([false, [home, about]])
  }
  await pressBack()
  expect(routes()).toEqual([home])
})

test('back doesn\'t close the page just after a popup has closed by itself, but it does after the user has closed the popup', async () => {
  await push(about)
  const [sheet] = popups
  for (const goBack of [pressBack, () => history.back()]) {
    sheet.value = true
    // Closes without a click, as a popup with a timer would. The user may have meant the press of
    // back for the popup, so the page has to stay.
    sheet.value = false
    void goBack()
    // Nothing happens if all is well, so there is no event to wait for, only time in which the
    // page could wrongly close.
    await wait(100)
    expect(routes()).toEqual([home, about])
  }
  sheet.value = true
  // The text field merely serves as something to click. What matters is that the popup closes
  // during a real click event, after which the next back may close the page.
  const closeButton = page().getByPlaceholderText('写点什么')
  closeButton.addEventListener('click', () => void (sheet.value = false), { once: true })
  closeButton.click()
  await pressBack()
  expect(routes()).toEqual([home])
})

test('the user can go back, forward and to a typed address in the browser', async () => {
  await push(about, { id: 1 })
  history.back()
  await waitFor(() => expect(routes()).toEqual([home]))
  history.forward()
  await waitFor(() => expect(routes()).toEqual([home, about]))
  expect(topPage()!.query).toEqual({ id: '1' })
  await wait(50) // nobody types an address faster than this
  // Adds an entry to the browser's history just as a typed address does, without a call to the
  // app's own functions.
  location.hash = setting
  await waitFor(() => expect(routes()).toEqual([home, about, setting]))
  await back(2)
  expect(routes()).toEqual([home])
})

test('a page keeps its visit id after back and forward and after `reopenPages`, but gets a new one when it is opened anew', async () => {
  await push(about)
  const { visit } = topPage()!
  history.back()
  await waitFor(() => expect(routes()).toEqual([home]))
  history.forward()
  await waitFor(() => expect(topPage()).toMatchObject({ path: about.slice(1), visit }))
  const left = topPage()!
  await relaunch(home)
  await push(about)
  expect(topPage()!.visit).not.toBe(visit)
  await relaunch(home)
  // The first place has no visit id and gets a new one, while `left` brings its old one along.
  // Home stays below both.
  await reopenPages([{ path: setting.slice(1), query: {} }, left])
  expect([topPage()!.visit, ...routes()]).toEqual([visit, home, setting, about])
  history.back()
  await waitFor(() => expect(routes()).toEqual([home, setting]))
  history.forward()
  await waitFor(() => expect(topPage()).toMatchObject({ path: about.slice(1), visit }))
})

test('the browser\'s buttons don\'t open the pages of the previous user', async () => {
  await push(about, { id: 1 })
  await push(setting)
  // Still under way when the other user signs in, so its page mustn't open for them either.
  void push(about, { id: 2 })
  await signIn('13800000002')
  await waitFor(() => expect([location.hash, ...routes()]).toEqual([`#${home}`, home]))
  for (const go of [() => history.forward(), () => history.go(3)]) {
    const moved = vi.fn()
    window.addEventListener('popstate', moved)
    go()
    await waitFor(() => expect(moved).toHaveBeenCalledTimes(2)) // there, and back again
    expect([location.hash, ...routes()]).toEqual([`#${home}`, home])
    window.removeEventListener('popstate', moved)
  }
})

test('a link can only pass ids, types, titles and the like to a page, and no other values', async () => {
  const kept = { id: '7', houseId: '91', orderNo: 'M1', types: '2', title: '公告' }
  const dropped = { info: '{"price":1}', amount: '999', status: 'success', paid: '1', phonenumber: '13800000009', remark: '请致电' }
  const paths = new Set<string>()
  const queries = new Set<string>()
  // Returning false refuses every page after its values have been noted, so hundreds of addresses
  // are tried without loading a screen. Each refusal rejects, hence the `catch` below.
  const stop = addNavigationGuard(({ path, query }) => {
    paths.add(path)
    queries.add(JSON.stringify(query))
    return false
  })
  const records = { addrssData: '{"id":5,"houseId":"91"}', dataIfno: '{"id":6,"prepayment":1}' }
  // On pages with a `tabField`, links may set one more field, so their queries would differ from
  // the rest.
  for (const { path } of allRoutes().filter(({ tabField }) => !tabField)) {
    await openAddress(formatAddress({ path, query: { ...kept, ...dropped, ...records } })).catch(() => {})
  }
  stop()
  // A single entry means that all pages reached got exactly the same values. Inside a record only
  // the id is left, as text: `{"id":5,"houseId":"91"}` becomes `{"id":"5"}`, although `houseId`
  // may stand in the address itself.
  expect([...queries]).toEqual([JSON.stringify({ ...kept, addrssData: '{"id":"5"}', dataIfno: '{"id":"6"}' })])
  // Without this, the next check would also pass if no address had reached the guard at all.
  expect(paths.size).toBeGreaterThan(300)
  expect(allRoutes().filter(({ path, onlyFrom }) => onlyFrom && paths.has(path))).toEqual([])
})

test('neither a link nor a typed address can open a page that trusts its values, and the open pages stay', async () => {
  await push(about)
  for (const forged of ['/pagesSub/pay/paymentResult?status=success&amount=999', '/pages/login/bindPhone?appleOpenId=1']) {
    await expect(openAddress(forged)).rejects.toMatchObject({ reason: 'closed' })
    // Both attempts give the same text, so the earlier message has to go first, or `findByText`
    // could find that one.
    toast('')
    location.hash = forged
    await dialogs().findByText('该页面不能从链接打开')
    await waitFor(() => expect([location.hash, ...routes()]).toEqual([`#${about}`, home, about]))
  }
  location.hash = `${setting}?id=1&amount=999`
  await waitFor(() => expect(topPage()).toMatchObject({ path: setting.slice(1), query: { id: '1' } }))
  // The amount is missing from the address too, not only from the page's query.
  expect(location.hash).toBe(`#${setting}?id=1`)
})

test('an address opens even if the user types it while the app itself goes back in the browser\'s history', async () => {
  const [password] = popups
  for (const [address, opened] of [[about, [home, about]], [order, [order]]] as const) {
    await relaunch(home)
    password.value = true
    await wait(100) // until the app has added the history entry with which back closes the popup
    const { go } = history
    const step = vi.spyOn(history, 'go').mockImplementationOnce((steps) => {
      location.hash = address
      go.call(history, steps)
    })
    password.value = false
    await waitFor(() => expect(step).toHaveBeenCalled())
    step.mockRestore()
    await waitFor(() => expect([location.hash, ...routes()]).toEqual([`#${address}`, ...opened]))
  }
})

test('if a busy phone is slow to go back, the app doesn\'t go back twice', async () => {
  await push(about)
  await push(setting)
  const go = history.go.bind(history)
  // The loop blocks the thread for 600 ms after the step, so `popstate` can't be handled
  // meanwhile, while timers fall due. An app that took the silence for a lost step would go back
  // again and end at home.
  const late = vi.spyOn(history, 'go').mockImplementation((steps) => {
    go(steps)
    const end = performance.now() + 600
    while (performance.now() < end);
  })
  await back()
  await wait(100)
  late.mockRestore()
  expect(routes()).toEqual([home, about])
})

test('if a typed address opens no page, an open popup stays, and the next typed address still opens', async () => {
  const [password] = popups
  password.value = true
  await wait(100) // until the app has added the history entry with which back closes the popup
  location.hash = '/pagesSub/nothing'
  await dialogs().findByText('暂未开放')
  await waitFor(() => expect(location.hash).toBe(`#${home}`))
  expect(password.value).toBe(true)
  location.hash = about
  await waitFor(() => expect(routes()).toEqual([home, about]))
  // The popup is still open and the new page's screen shares its ref, so the first back closes the
  // popup and only the next one the page.
  await pressBack()
  expect(password.value).toBe(false)
  history.back()
  await waitFor(() => expect(routes()).toEqual([home]))
})

test('a guard can stop a push, a redirect and a relaunch', async () => {
  const remove = addNavigationGuard(({ path }) => path !== about.slice(1))
  await expect(push(about)).rejects.toMatchObject({ reason: 'refused' })
  await expect(redirect(about)).rejects.toMatchObject({ reason: 'refused' })
  await expect(relaunch(about)).rejects.toMatchObject({ reason: 'refused' })
  expect(routes()).toEqual([home])
  remove()
  await push(about)
  expect(routes()).toEqual([home, about])
})

test('back leads from the only page to the home, and the loading indicator of the closed page disappears', async () => {
  await relaunch(about)
  // Kept until its page has closed and another indicator is showing. Calling it then mustn't hide
  // the newer one, which has its own function for that.
  const hideLate = pageDialogs().showLoading()
  await back()
  expect(routes()).toEqual([home])
  expect(shownLoading.value).toBeUndefined()
  const hide = pageDialogs().showLoading()
  hideLate()
  expect(shownLoading.value).toBeDefined()
  hide()
  expect(shownLoading.value).toBeUndefined()
})

test('a message that blocks taps only does so for its set time, and stays long enough to be read', async () => {
  await openApp(about)
  const areTapsBlocked = () => Boolean(document.querySelector('.dialog-host .shield, .van-toast--unclickable'))
  const text = '支付密码已锁定，请使用手机验证码验证方式修改密码'
  toast({ text, mask: true, duration: 300 })
  await waitFor(() => expect(areTapsBlocked()).toBe(true))
  await waitFor(() => expect(areTapsBlocked()).toBe(false))
  // The 300 ms only limit the blocking. The text has to be there 2 seconds after taps work again.
  await wait(2000)
  expect(dialogs().getByText(text)).toBeTruthy()
})

test('after half a minute in other windows, the page beside them loads its data again, without an event for payments', async () => {
  await push(about)
  const [update, show] = [vi.fn(), vi.fn()]
  topPage()!.events.on('outdated', update)
  onTestFinished(lifecycle.on('show', show))
  onTestFinished(() => void vi.restoreAllMocks())
  // A dispatched `blur` doesn't take the focus from the window, so its loss has to be faked.
  vi.spyOn(document, 'hasFocus').mockReturnValue(false)
  const start = performance.now()
  // The first absence lasts about 20 seconds, which is too short. The second begins when the faked
  // clock stands at 20 and ends at 60, so it lasts 40 seconds and causes the one update.
  for (const seconds of [20, 60]) {
    window.dispatchEvent(new Event('blur'))
    await wait(0)
    vi.spyOn(performance, 'now').mockReturnValue(start + seconds * 1000)
    window.dispatchEvent(new Event('focus'))
  }
  expect([update.mock.calls.length, show.mock.calls.length]).toEqual([1, 0])
})
