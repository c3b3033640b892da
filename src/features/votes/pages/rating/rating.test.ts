/*
 * Rates a property company through the page and then tries again. Both attempts are in one test
 * because the second needs the rating that the first one stored.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import { topPage } from '@/platform/pages'
import { store } from '@/store'
import { dialogs, openApp, page, signIn, tap } from '~/test/app'
import { refusalPattern, sandbox } from '~/test/sandbox'

const scoring = '/pagesProperty/propertyRate/scoring'
/**
 * Clicks the first star each time. Only the horizontal position differs, which matters where half
 * stars can be chosen.
 */
const giveStars = (clientX: number) => fireEvent.click(document.querySelector('.page.top .van-rate__item')!, { clientX })

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('a user rates the company of the chosen community once a month, and then sees its place in the ranking', async () => {
  // Must come before the page opens, because the form shows the company of the current community.
  store.SET_currentCommunity(sandbox.world.communities[1])
  await openApp(scoring)
  await waitFor(() => page().getByDisplayValue('金桂物业管理有限公司'))
  await tap('提交')
  await waitFor(() => page().getByText('请选择评分'))
  giveStars(0)
  await tap('提交')
  await waitFor(() => dialogs().getByText('评价成功'))
  await waitFor(() => expect(`/${topPage()!.path}`).toBe('/pagesProperty/propertyRate/rank'))
  await waitFor(() => page().getByText('第4名'))

  // This falls into the same month, so the server refuses it, and the form stays open instead of
  // moving on to the ranking.
  await openApp(scoring)
  giveStars(1)
  await tap('提交')
  await waitFor(() => dialogs().getByText(refusalPattern('您本月已评过分，下月再来吧')))
  expect(`/${topPage()!.path}`).toBe(scoring)
})
