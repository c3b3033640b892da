import { expect, test } from 'vitest'
import { path, requestRecord } from './request'

test.each([['7', 'of/7/end'], ['../me?a#b', 'of/..%2Fme%3Fa%23b/end'], ['..', 'of/-/end'], ['.', 'of/-/end']])(
  'an id that reads %s leads to no other endpoint', (id, address) => expect(path`of/${id}/end`).toBe(address))

test.each([undefined, ''])('nobody is asked for a record without an id: %s', id =>
  expect(requestRecord({ url: path`/test/${id}` })).rejects.toMatchObject({ msg: '记录不存在' }))
