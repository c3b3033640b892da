/*
 * Drives the account tab in the running app against a sandbox server, and checks where its menu
 * leads and what its balance line shows. The app is opened and signed in once, so the tests share
 * one session and one store. They steer the server by replacing, delaying or losing the answer of
 * a route, then open the page or return to it and wait until its text fits.
 */
import { waitFor } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import { readAllMessages } from '@/features/account/api/messages'
import { back, push, topPage } from '@/platform/pages'
import { store } from '@/store'
import { openApp, page, signIn, tap } from '~/test/app'
import { delayAnswers, loseAnswers, sandbox } from '~/test/sandbox'

/**
 * Each row holds an entry as the server sends it, the page it must open and, if given, the query.
 * The number 2 in `types` must arrive as the text '2', and a route may come with or without a
 * leading slash.
 */
const entries: [entry: { menuName: string, [field: string]: unknown }, path: string, query?: object][] = [
  [{ menuName: '全部服务', menuRoute: '/pages/home/service', types: null }, 'pages/home/service'],
  [{ menuName: '待服务的订单', menuRoute: '', types: 2 }, 'pages/car/order', { types: '2' }],
  [{ menuName: '回到首页', menuRoute: 'pages/home/home' }, 'pages/home/home'],
  [{ menuName: '合作商城', menuRoute: 'https://shop.example.com/', menuType: null, jumpType: 4 }, 'pagesSub/webview/commonwebview'],
  [{ menuName: '服务协议', menuRoute: '/pages/login/harmonyPrivacy' }, 'pagesSub/login/harmonyPrivacy'],
]

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('each menu entry from the server opens its page', async () => {
  // `entry` is spread last, so its own fields win: the shop's `menuType: null` replaces the '1'.
  sandbox.get('/myAppMenuList', () => [
    { id: '1', parentId: '0', menuName: '更多' },
    ...entries.map(([entry], index) => ({ id: `1${index}`, parentId: '1', menuType: '1', ...entry })),
  ])
  await store.GetMyMenuList()
  for (const [{ menuName }, path, query = {}] of entries) {
    await openApp('/pages/mime/mime')
    await tap(menuName)
    await waitFor(() => expect(topPage()).toMatchObject({ path, query }))
  }
})

test('the page shows dashes until the balance has loaded, and also while it loads again after a change by the user', async () => {
  const balance = () => page().getByText(/^可用余额/).textContent
  await openApp('/pages/mime/mime')
  await waitFor(() => expect(balance()).toMatch(/^\d/))
  await push('/pagesSub/mime/about')
  await readAllMessages()
  // The delay must be in place before `back()`, because returning to the page starts the new load.
  const answer = delayAnswers('/app/user/balance/query')
  await back()
  expect(balance()).toBe('--可用余额(元)')
  answer()
  await waitFor(() => expect(balance()).toMatch(/^\d/))

  // This promise never settles, so the balance stays in loading. Waiting for the points first
  // proves that the page has received other answers, and that the dashes aren't just its first
  // state.
  sandbox.get('/app/user/balance/query', () => new Promise(() => {}))
  await openApp('/pages/mime/mime')
  await waitFor(() => expect(page().getByText(/^我的积分/).textContent).toMatch(/^\d+我的积分/))
  expect(balance()).toBe('--可用余额(元)')
})

test('a balance whose answer got lost loads again by itself', async () => {
  void loseAnswers('/app/user/balance/query', 1)
  await openApp('/pages/mime/mime')
  await waitFor(() => expect(page().getByText(/^可用余额/).textContent).toMatch(/^\d/))
})
