/*
 * Publishes a request for help with a points reward, and compares what the pages say with the
 * sandbox's own records. Refused tries come first and must leave those records alone; then one
 * request goes through although its reply is emptied.
 */
import { waitFor } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import { topPage } from '@/platform/pages'
import { helpsOf, neighborhoodHelp } from '../../../../sandbox/families/neighborhoodHelp'
import { pointsOf } from '../../../../sandbox/families/signIn'
import { Body } from '../../../../sandbox/http'
import { dialogs, enterPayPassword, openApp, page, signIn, tap, type } from '../../../../test/app'
import { sandbox } from '../../../../test/sandbox'

/**
 * Fetched once and measured again later, so the sandbox has to add to this same list.
 */
const { helps } = helpsOf(sandbox.world)
const points = (userId = '1') => pointsOf(sandbox.world).get(userId) ?? 0
const folder = '/pagesneighborhood/neighborhoodHelp'

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('a reward must be covered, and is set aside once, though the answer to the request is lost', async () => {
  const before = helps.length
  await openApp(`${folder}/list`)
  await tap('发布')
  await type(/详细描述/, '周末刷单，日结')
  await tap('发布')
  await dialogs().findByText('内容含有广告，请修改后再发布')
  await type(/详细描述/, '帮忙浇三天花')
  await tap('支付积分感谢')
  await waitFor(() => page().getByText('可用：1260积分'))
  // With 1260 points to spend, 1261 is the smallest whole reward that is too high.
  for (const [reward, mistake] of [['0', '请输入有效的积分数量'], ['2.5', '积分必须为整数'], ['1261', '积分不足']]) {
    await type('输入分值', reward)
    await tap('发布')
    await dialogs().findByText(mistake)
  }
  expect([helps.length, points()]).toEqual([before, 1260])

  // The service does what it is asked, and nobody hears of it.
  neighborhoodHelp({ ...sandbox, post: (path, handler) => sandbox.post(path, (call) => {
    // The handler still runs, so the request is stored and the points are taken before the reply
    // is emptied.
    handler(call)
    return new Body({ toJSON: () => null })
  }) })
  await type('输入分值', '1260')
  await tap('发布')
  await enterPayPassword()
  await dialogs().findByText('添加成功', {}, { timeout: 5000 })
  await waitFor(() => expect(topPage()!.path).toBe('pagesneighborhood/neighborhoodHelp/list'))
  // Exactly one more request and 1260 - 1260 = 0 points: trying again after the lost answer made
  // no second one.
  expect([helps.length, points()]).toEqual([before + 1, 0])
  neighborhoodHelp(sandbox)
}, 15000)
