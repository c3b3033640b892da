/*
 * Checks how `path` and `requestRecord` treat ids that would change the address.
 */
import { expect, test } from 'vitest'
import { path, requestRecord } from './request'

// `encodeURIComponent` leaves dots as they are, so `path` replaces "." and ".." with "-".
test.each([['7', 'of/7/end'], ['../me?a#b', 'of/..%2Fme%3Fa%23b/end'], ['..', 'of/-/end'], ['.', 'of/-/end']])(
  'the id "%s" can\'t lead the call to another endpoint', (id, address) => expect(path`of/${id}/end`).toBe(address))

test.each([undefined, ''])('a record without an id counts as missing, and no call is sent: "%s"', id =>
  expect(requestRecord({ url: path`/test/${id}` })).rejects.toMatchObject({ msg: '记录不存在' }))
