/*
 * Pins down how the assistant's raw text becomes HTML with mended links, and how invitation
 * markers and unfinished ends are taken out of it.
 */
import { expect, test } from 'vitest'
import { invitationIdsIn, toHtml, withoutInvitationMarkers, withoutLooseEnd } from './markdown'

test.each([
  ['[官网](www.example.com)', '<a href="https://www.example.com">官网</a>'],
  ['[官网] (https://example.com/a?b=1) 见', '<a href="https://example.com/a?b=1">官网</a> 见'],
  ['[官网]https://example.com，见', '<a href="https://example.com">官网</a>，见'],
  ['[**订单**](/pagesOrder/orderDetail?orderId=1)', '<a href="/pagesOrder/orderDetail?orderId=1"><strong>订单</strong></a>'],
  ['[电话](tel:110)和[信](mailto:a@b.cn)', '<a href="tel:110">电话</a>和<a href="mailto:a@b.cn">信</a>'],
  ['[点我](javascript:alert(1))', '[点我](javascript:alert(1))'],
  ['[点我](weixin://x)', '[点我](weixin://x)'],
  ['<img src=x onerror=alert(1)>', '&lt;img src=x onerror=alert(1)&gt;'],
  ['https://example.com', 'https://example.com'],
  ['您好，\n**张先生**\n请稍候', '您好，<strong>张先生</strong>请稍候'],
  ['Welmo\nhelps', 'Welmo\nhelps'],
])('the assistant\'s text is shown with safe links only, and without HTML: %s', (text, html) => {
  // `render` wraps a single paragraph in `<p>` and ends it with a line break, so the rows hold
  // just the inner HTML.
  expect(toHtml(text)).toBe(`<p>${html}</p>\n`)
})

test('the ids of invitations are found in a text, and an unfinished link or code at its end is cut off', () => {
  // The marker needs digits right up to the bracket, so "8x" doesn't count, and the ids stay
  // strings in text order.
  expect(invitationIdsIn('请出示[QRCODE:ID:88]或[QRCODE:ID:9]，不是[QRCODE:ID:8x]')).toEqual(['88', '9'])
  expect(withoutInvitationMarkers('甲[QRCODE:ID:88]乙')).toBe('甲乙')
  // The last text stays whole because its address is closed.
  expect(['看[QRCODE:ID:8', '看[订单](/pagesOr', '看[订单](/pages)完'].map(withoutLooseEnd)).toEqual(['看', '看', '看[订单](/pages)完'])
})
