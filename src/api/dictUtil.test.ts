import { beforeEach, expect, test } from 'vitest'
import { sandbox } from '../../test/sandbox'
import { dictUtil } from './dictUtil'

const asked: string[] = []
let down = false
sandbox.get('/getAllDictByDictType', ({ query: { dictType } }) => {
  asked.push(dictType)
  if (down) throw new Error('down')
  return dictType === 'without_data' ? null : [{ dictValue: '1', dictLabel: '已通过' }, { dictValue: '2', dictLabel: '已驳回' }]
})

beforeEach(() => {
  down = false
  asked.length = 0
  dictUtil.clearAllDictCache()
})

test.each([
  ['approval_status', 1, '已通过'],
  ['approval_status', '2', '已驳回'],
  ['approval_status', 9, '未知'],
  ['without_data', 1, '未获取字典列表'],
])('in %s the value %s is "%s"', async (type, value, label) => {
  await Promise.all(['approval_status', 'without_data'].map(dictUtil.getDictByType))
  expect(dictUtil.dictTranslate(type, value)).toBe(label)
})

test('a label asks for its type by itself', async () => {
  expect(dictUtil.dictTranslate('approval_status', 1)).toBe('')
  await dictUtil.getApprovalStatusDict()
  expect(dictUtil.dictTranslate('approval_status', 1)).toBe('已通过')
  expect(asked).toEqual(['approval_status'])
})

test('a type is asked for once until it is cleared; tags for comments every time', async () => {
  await Promise.all([dictUtil.getYesNoDict(), dictUtil.getYesNoDict(), dictUtil.getIdentityDict()])
  await dictUtil.getYesNoDict()
  dictUtil.clearDictCache('yes_no')
  expect(dictUtil.getCachedDictTypes()).toEqual(['identity_dict'])
  await dictUtil.getYesNoDict()
  await dictUtil.commentTag()
  await dictUtil.commentTag()
  expect(asked.sort()).toEqual(['identity_dict', 'service_comment_tag', 'service_comment_tag', 'yes_no', 'yes_no'])
  expect(dictUtil.hasDictCache('service_comment_tag')).toBe(false)
})

test('a failed load gives an empty list and is tried again', async () => {
  down = true
  expect(await dictUtil.getBadgeTypeDict()).toEqual([])
  down = false
  expect(await dictUtil.getBadgeTypeDict()).toHaveLength(2)
})
