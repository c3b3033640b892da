/*
 * Checks how queries are read, extended and cleaned, above all in addresses with a route after
 * "#".
 */
import { expect, test } from 'vitest'
import { appendUrlQuery, buildQueryString, getQueryValue, parseQueryString, stripMpBridgeQuery } from './urlQuery'

// A second "#" belongs to the last value and gets encoded. `JSON.parse` makes "__proto__" an
// ordinary key, which an object literal wouldn't.
test.each([
  ['https://a.cn/p', { x: 1 }, 'https://a.cn/p?x=1'],
  ['https://a.cn/p?x=1&y=2', { x: '3', z: 0 }, 'https://a.cn/p?x=3&y=2&z=0'],
  ['pages/a?x=1#/b', { userPhone: 'f0' }, 'pages/a?x=1#/b?userPhone=f0'],
  ['https://a.cn/#/b?to=%2Fc%3Fd#e', { k: 'a&b=c#d e/é' }, 'https://a.cn/#/b?to=%2Fc%3Fd%23e&k=a%26b%3Dc%23d%20e%2F%C3%A9'],
  ['https://a.cn/p?empty=&=no&flag', { x: 1 }, 'https://a.cn/p?x=1'],
  ['https://a.cn/p?bad=%E4%&x=1', { y: 2 }, 'https://a.cn/p?bad=%25E4%25&x=1&y=2'],
  ['https://a.cn/p?empty=', { x: '', y: undefined, z: null }, 'https://a.cn/p?empty='],
  ['https://a.cn/p?__proto__=1&constructor=2', JSON.parse('{ "__proto__": 3 }'), 'https://a.cn/p?__proto__=3&constructor=2'],
  ['', { x: 1 }, ''],
])('adds to %s the values %o', (address, values, result) => expect(appendUrlQuery(address, values)).toBe(result))

// With a "#", an `mp_code` before it stays, since only the route's query is changed.
test.each([
  ['https://a.cn/p?mp_code=1&x=2&outTradeNo=3', 'https://a.cn/p?x=2'],
  ['https://a.cn/p?mp_code=1#/b?mp_pay_status=fail&mp_pay_msg=no&mp_request_id=4', 'https://a.cn/p?mp_code=1#/b'],
  ['https://a.cn/p?mp_code=1#/b', 'https://a.cn/p?mp_code=1#/b'],
  ['https://a.cn/p', 'https://a.cn/p'],
  ['', ''],
])('removes WeChat\'s answer from %s', (address, result) => expect(stripMpBridgeQuery(address)).toBe(result))

test('a query keeps the order of its keys and the last value of each', () => {
  // "b" keeps its first place though its value comes last, and "2" doesn't move to the front as it
  // would in a plain object. Only the first "=" separates.
  expect([...parseQueryString('?b=1&2=two&a=x=y&b=%E4%BD%A0')]).toEqual([['b', '你'], ['2', 'two'], ['a', 'x=y']])
  expect(buildQueryString([['b', '你'], ['2', 0], ['none', undefined]])).toBe('b=%E4%BD%A0&2=0')
  expect(getQueryValue('call?from=1&phoneNumber=0571%2D8666#x', 'phoneNumber')).toBe('0571-8666')
  // The key must follow "?" or "&" directly.
  expect(getQueryValue('call?myphoneNumber=1', 'phoneNumber')).toBe('')
})
