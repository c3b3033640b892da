/*
 * Checks a list with mixed ids. Item 5 is its own parent, so no root leads to it and the result
 * lacks it.
 */
import { expect, test } from 'vitest'
import { listToTree } from './listToTree'

test('a flat list becomes a tree, whether ids are numbers or texts', () => {
  const list = [
    { id: 2, parentId: '1' }, { id: '1', parentId: 0 }, { id: 3, parentId: 1, children: [] }, { id: 4, parentId: 2 },
    { id: 5, parentId: 5 },
  ]
  expect(listToTree(list)).toEqual([
    { id: '1', parentId: 0, children: [{ id: 2, parentId: '1', children: [{ id: 4, parentId: 2 }] }, { id: 3, parentId: 1 }] },
  ])
})
