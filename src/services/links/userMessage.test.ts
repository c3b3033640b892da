/*
 * Checks how the time of a message reads in a preview and in a list, and then which page or notice
 * each kind of message target leads to.
 */
import { waitFor } from '@testing-library/dom'
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import { topPage } from '@/platform/pages'
import { dialogs, openApp, signIn } from '~/test/app'
import { formatMessageTime, openMessageLink } from './userMessage'

beforeAll(() => signIn())

describe('the time of a message', () => {
  // Months count from 0, so this is 15 June 2026, 00:05. Only `Date` is faked, so real timers keep
  // running.
  beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 5, 15, 0, 5), toFake: ['Date'] }))
  afterEach(() => void vi.useRealTimers())

  // The first time lies 30 seconds ahead and still counts as just now. On 8 June, 00:10 is five
  // minutes short of seven days and gives 6 days, while 00:05 is exactly seven days ago and gives
  // the date.
  test.each([
    ['2026-06-15 00:05:30', '刚刚', '00:05'],
    ['2026-06-14 23:50:00', '15分钟前', '06-14 23:50'],
    ['2026-06-14 22:35:00', '1小时前', '06-14 22:35'],
    ['2026-06-08 00:10:00', '6天前', '06-08 00:10'],
    ['2026-06-08 00:05:00', '06-08 00:05', '06-08 00:05'],
    ['2025-12-31 08:00:00', '2025-12-31 08:00', '2025-12-31 08:00'],
    ['昨天', '', ''],
    [undefined, '', ''],
  ])('%s is "%s" in a preview and "%s" in a list', (time, preview, list) => {
    expect([formatMessageTime(time), formatMessageTime(time, 'list')]).toEqual([preview, list])
  })
})

// An address that is encoded as a whole gets decoded, but one that merely carries an encoded
// address in `next` must stay as it is. Links to the app's own site open the page after the "#",
// or the home page if there is none.
test.each([
  ['https%3A%2F%2Fa.example%2Fx%3Fid%3D1', 'pagesSub/webview/commonwebview', { url: 'https://a.example/x?id=1', title: '活动' }],
  ['https://a.example/x?next=https%3A%2F%2Fb.example%2F%3Fa%3D1%26b%3D2', 'pagesSub/webview/commonwebview', {
    url: 'https://a.example/x?next=https%3A%2F%2Fb.example%2F%3Fa%3D1%26b%3D2',
  }],
  ['www.a.example/x', 'pagesSub/webview/commonwebview', { url: 'https://www.a.example/x' }],
  ['pages/mime/mime?from=message', 'pages/mime/mime', {}],
  [`${location.origin}/?from=singlemessage#/pagesSub/healthdiet/detail/detail?id=1`, 'pagesSub/healthdiet/detail/detail', { id: '1' }],
  [`${location.origin}/`, 'pages/home/home', {}],
  [' pagesSub/healthdiet/detail/detail?id=1', 'pagesSub/healthdiet/detail/detail', { id: '1' }],
])('a message that leads to %s opens %s', async (path, route, query) => {
  await openApp('/pagesSub/healthdiet/healthdiet')
  await openMessageLink({ path, title: '活动' })
  expect(topPage()).toMatchObject({ path: route, query })
})

// The phone number appears without its dash, as it is passed to the dialler.
test.each([
  ['', '该消息暂不支持跳转'],
  ['/pages/auth/sso-login?a=1', '缺少 APP ID，无法 SSO 跳转'],
  ['tel:0571-86660110', '057186660110'],
])('a message that leads to "%s" says "%s"', async (path, text) => {
  await openApp('/pagesSub/healthdiet/healthdiet')
  await openMessageLink({ path })
  await waitFor(() => dialogs().getByText(text))
})
