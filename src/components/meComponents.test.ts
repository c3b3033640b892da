/*
 * Shows small shared components in the running test app and checks what they display, which events
 * they send and where they lead. One `Screen` stands for both the home tab and the login page;
 * tests change its props through the refs `bar` and `current`, and its handlers write to
 * `sentEvents`. Each test starts on the login page right above home, with `bar` and `sentEvents`
 * emptied.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { defineComponent, h, nextTick, ref } from 'vue'
import { dialogs, moveClock, openApp, page, tap, type } from '~/test/app'
import { back, pageStack, pressBack, push, switchTab, topPage } from '../platform/pages'
import { setScreen } from '../platform/pages/screens'
import { showPromptModal } from '../utils/showPromptModal'
import MeEmpty from './MeEmpty.vue'
import MeNavbar from './MeNavbar.vue'
import MeSearch from './MeSearch.vue'
import MeTabs from './MeTabs.vue'
import TavoPage from './TavoPage.vue'
import TimeText from './TimeText.vue'

const home = '/pages/home/home'
const login = '/pagesSub/login/login'
const sentEvents: unknown[][] = []
const bar = ref({})
const current = ref<string | number>('')
const tabs = [{ label: '全部' }, { label: '待付款' }]

/**
 * Rendering reads both refs, so a test that sets one must wait for `nextTick` before it looks at
 * the page.
 */
const Screen = defineComponent(() => () => h(TavoPage, () => [
  h(MeNavbar, { title: '标题', ...bar.value }),
  h(MeSearch, { showBtn: true, onSearch: text => sentEvents.push(['search', text]), onChange: text => sentEvents.push(['change', text]) }),
  h(TimeText, { time: new Date(Date.now() - 300000).toISOString() }),
  h(MeTabs, { list: tabs, keyName: 'label', current: current.value, onClick: tab => sentEvents.push(['tab', tab]) }),
]))
const routes = () => pageStack.map(({ path }) => `/${path}`)

beforeAll(async () => {
  for (const path of [home, login]) setScreen(path.slice(1), Screen)
  await openApp()
})

beforeEach(async () => {
  bar.value = {}
  await switchTab(home)
  await push(login)
  // Emptied last, so that events sent while the pages change don't count. The handlers push to
  // this same array, so it is cleared in place.
  sentEvents.length = 0
})

test('the search box sends both its events after each change and each submit; a submit also closes the keyboard', async () => {
  await type('搜索想要的服务', '保洁。 ')
  const input = page().getByPlaceholderText('搜索想要的服务')
  // Without the focus here, the later check that the field has lost it would prove nothing.
  input.focus()
  await tap('搜索')
  await nextTick()
  expect(document.activeElement).not.toBe(input)
  fireEvent.click(page().getByLabelText('清除'))
  await nextTick()
  // Typing, submitting and clearing give two events each, search before change. The typed full
  // stop and space are missing from the sent text.
  expect(sentEvents).toEqual(['保洁', '保洁', ''].flatMap(text => [['search', text], ['change', text]]))
})

test('while the user composes a Chinese word, the search box waits for the whole word, which each browser ends differently', async () => {
  const input = page().getByPlaceholderText('搜索想要的服务')
  const write = (text: string) => fireEvent.input(input, { target: { value: text } })
  // The final text comes before the end of the composition, after it, or with no end event at all,
  // only a change event.
  for (const [word, end] of [
    ['保洁', () => [write('保洁'), fireEvent.compositionEnd(input)]],
    ['洗衣', () => [fireEvent.compositionEnd(input), write('洗衣')]],
    // Some keyboards of Android compose until the field loses the focus.
    ['wifi', () => [write('wifi'), fireEvent.change(input)]],
  ] as const) {
    fireEvent.compositionStart(input)
    for (const letters of ['x', 'xi']) write(letters)
    await nextTick()
    expect(sentEvents).toEqual([])
    end()
    await nextTick()
    // `splice(0)` also empties the list, so that the next word starts with no events.
    expect(sentEvents.splice(0)).toEqual([['search', word], ['change', word]])
  }
})

test('a tap on a tab is reported to the page; the page selects the tab, and may give its index as a text', async () => {
  const selected = () => page().getAllByRole('tab').map(tab => tab.getAttribute('aria-selected'))
  expect(selected()).toEqual(['false', 'false'])
  await tap('待付款')
  expect(sentEvents).toEqual([['tab', { item: tabs[1], index: 1 }]])
  current.value = '1'
  await nextTick()
  expect(selected()).toEqual(['false', 'true'])
})

test('a clear navigation bar gets a colour when the page scrolls past 40 px; its back button can open a tab', async () => {
  const styleAt = async (scrollTop: number) => {
    topPage()!.events.emit('scroll', scrollTop)
    await nextTick()
    // The home page uses the same `Screen` with a bar of its own, so only the top page is
    // searched.
    return document.querySelector<HTMLElement>('.page.top .me-navbar')!.getAttribute('style')
  }
  expect(await styleAt(0)).toContain('--tavo-color-bg-card')
  bar.value = { bgColor: 'transparent' }
  expect(await styleAt(40)).toContain('transparent')
  // At 40 the bar is still clear; 41 is the first position with the colour.
  expect(await styleAt(41)).toContain('--tavo-color-bg-card')
  bar.value = { leaveUrl: home }
  await nextTick()
  fireEvent.click(page().getByLabelText('返回'))
  await waitFor(() => expect(routes()).toEqual([home]))
  bar.value = { back: false }
  await nextTick()
  expect(page().queryByLabelText('返回')).toBeNull()
})

test('a prompt stays open after a wrong entry; if the user leaves it or another prompt opens, it counts as cancelled', async () => {
  const ask = () => showPromptModal({
    placeholder: '请输入签到人数', validate: text => /^\d+$/.test(text) || '请输入正确的签到人数',
  })
  const answer = ask()
  await type('请输入签到人数', '1a')
  await tap('确定')
  await waitFor(() => dialogs().getByText('请输入正确的签到人数'))
  // The pattern would reject the trailing space, so this entry passes only because the text is
  // trimmed before the check.
  await type('请输入签到人数', '12 ')
  await tap('确定')
  expect(await answer).toEqual({ confirm: true, content: '12' })

  const no = { confirm: false, content: '' }
  for (const leave of [() => tap('取消'), pressBack, ask, back]) {
    const answer = ask()
    await nextTick()
    // Not awaited, because when this is `ask`, its promise settles only in the next round, when
    // another prompt replaces this one.
    void leave()
    expect(await answer).toEqual(no)
    // `pressBack` closes only the prompt, but `back` is about the page itself, so it comes last
    // and its routes aren't compared.
    if (leave !== back) expect(routes()).toEqual([home, login])
  }
})

test('a text such as "5分钟前" is updated while the page is open', async () => {
  // `parseInt` reads the digits at the start, so "5分钟前" gives 5.
  const minutes = () => Number.parseInt(page().getByText(/分钟前$/).textContent!)
  const before = minutes()
  moveClock(60000)
  await waitFor(() => expect(minutes()).toBeGreaterThan(before))
})

test('the button of an empty page opens another page; if that page is right below, the app goes back to it', async () => {
  const [list, emptyPage] = ['/pagesSub/login/register', '/pagesSub/login/forgetPassword'] as const
  setScreen(list.slice(1), Screen)
  setScreen(emptyPage.slice(1), defineComponent(() => () => h(MeEmpty, { nextStep: ['去看看', list] })))
  await push(emptyPage)
  await tap('去看看')
  await waitFor(() => expect(routes()).toEqual([home, login, emptyPage, list]))
  // Now the list is right below the empty page, so the tap drops the upper page and leaves four
  // routes; another push would make six.
  await push(emptyPage)
  await tap('去看看')
  await waitFor(() => expect(routes()).toEqual([home, login, emptyPage, list]))
})

test('if a record no longer exists, its page has a button that leads back', async () => {
  const gone = '/pagesSub/login/register'
  setScreen(gone.slice(1), defineComponent(() => () => h(MeEmpty, { title: '未找到订单', gone: true })))
  await push(gone)
  await tap('返回')
  await waitFor(() => expect(routes()).toEqual([home, login]))
})
