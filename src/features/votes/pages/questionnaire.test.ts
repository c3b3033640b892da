/*
 * Follows one questionnaire from the list to its web page, answers it twice as the same user, and
 * then withdraws it.
 */
import { waitFor } from '@testing-library/dom'
import { expect, test } from 'vitest'
import { back, topPage } from '@/platform/pages'
import { questionnairesOf } from '~/sandbox/features/votes/questionnaires'
import { openApp, page, signIn, tap } from '~/test/app'
import { sandbox } from '~/test/sandbox'

test('a questionnaire opens with its full address, counts each user once, and disappears from the list when it is withdrawn', async () => {
  await openApp()
  await signIn()
  await openApp('/pagesProperty/questionnaire/questionnaire')
  await waitFor(() => page().getByText('年度物业服务满意度调查'))
  expect(page().queryByText('国庆联欢节目征集')).toBeNull()

  await tap('小区停车位优化意见征集')
  await waitFor(() => expect(topPage()!.query.url).toMatch(/^http.*\/questionnaires\/1\?from=app&theme=orange#form$/))
  // Posts the form directly to the opened address. Both calls send the same cookie, so the second
  // choice is ignored and the answer still names the first.
  const send = async (choice: string) => (await fetch(topPage()!.query.url, {
    method: 'POST', body: new URLSearchParams({ choice }), headers: { cookie: 'phone=1' },
  })).text()
  await send('车位太窄')
  expect(await send('没有烦恼')).toContain('您的选择：车位太窄。每人计一次，已有 1 人参与')

  // Withdrawn while the list lies below the open questionnaire. On return the old entry is marked,
  // and a newly opened list leaves it out.
  questionnairesOf(sandbox.world).list[0].enabled = 'N'
  await back()
  await page().findByText('已不在此列表')
  await openApp('/pagesProperty/questionnaire/questionnaire')
  await page().findByText('儿童游乐区改造方案投票')
  expect(page().queryByText('小区停车位优化意见征集')).toBeNull()
})
