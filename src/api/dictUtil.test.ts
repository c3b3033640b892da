/*
 * Tests the cache of dictionaries against a sandbox server that notes each type it is asked for.
 * `loadedTypes` thus shows whether a call reached the server or was answered from the cache.
 */
import { beforeEach, expect, test } from 'vitest'
import { sandbox } from '~/test/sandbox'
import { dictUtil } from './dictUtil'

const loadedTypes: string[] = []
let isServerDown = false
sandbox.get('/getAllDictByDictType', ({ query: { dictType } }) => {
  loadedTypes.push(dictType)
  if (isServerDown) throw new Error('down')
  // Null stands for a dictionary without entries. It must lead to "未获取字典列表", not to "未知".
  return dictType === 'without_data' ? null : [{ dictValue: '1', dictLabel: '已通过' }, { dictValue: '2', dictLabel: '已驳回' }]
})

// The cache and these variables outlive a single test, so each test starts by emptying them.
beforeEach(() => {
  isServerDown = false
  loadedTypes.length = 0
  dictUtil.clearAllDictCache()
})

test.each([
  ['approval_status', 1, '已通过'],
  ['approval_status', '2', '已驳回'],
  ['approval_status', 9, '未知'],
  ['without_data', 1, '未获取字典列表'],
])('in the dictionary %s, the value %s has the label "%s"', async (type, value, label) => {
  await Promise.all(['approval_status', 'without_data'].map(dictUtil.getDictByType))
  expect(dictUtil.dictTranslate(type, value)).toBe(label)
})

test('the first search for a label loads its dictionary', async () => {
  // The label is empty while the load runs. The next line joins that load, so the server is asked
  // just once.
  expect(dictUtil.dictTranslate('approval_status', 1)).toBe('')
  await dictUtil.getApprovalStatusDict()
  expect(dictUtil.dictTranslate('approval_status', 1)).toBe('已通过')
  expect(loadedTypes).toEqual(['approval_status'])
})

test('a dictionary loads only once, until it is removed from the cache; the tags for comments load every time', async () => {
  await Promise.all([dictUtil.getYesNoDict(), dictUtil.getYesNoDict(), dictUtil.getIdentityDict()])
  await dictUtil.getYesNoDict()
  dictUtil.clearDictCache('yes_no')
  expect(dictUtil.getCachedDictTypes()).toEqual(['identity_dict'])
  await dictUtil.getYesNoDict()
  await dictUtil.commentTag()
  await dictUtil.commentTag()
  // Sorted, because parallel calls may arrive in any order. "yes_no" is there twice: for the first
  // load, and for the one after its removal.
  expect(loadedTypes.sort()).toEqual(['identity_dict', 'service_comment_tag', 'service_comment_tag', 'yes_no', 'yes_no'])
  expect(dictUtil.hasDictCache('service_comment_tag')).toBe(false)
})

test('if a dictionary can\'t be loaded, its list is empty, and the next call tries again', async () => {
  isServerDown = true
  expect(await dictUtil.getBadgeTypeDict()).toEqual([])
  isServerDown = false
  expect(await dictUtil.getBadgeTypeDict()).toHaveLength(2)
})
