import { expect, test } from 'vitest'
import { path } from './request'

test.each([['7', 'of/7/end'], ['../me?a#b', 'of/..%2Fme%3Fa%23b/end'], ['..', 'of/-/end'], ['.', 'of/-/end']])(
  'an id that reads %s leads to no other endpoint', (id, address) => expect(path`of/${id}/end`).toBe(address))
