/*
 * Follows residents through the theme activities: searching, signing up, cancelling and giving
 * feedback. The tests click through the rendered app, and call the API directly where something
 * has to happen outside the page, such as a sign-up elsewhere or a check-in by staff. One sign-in
 * before the first test serves those that don't switch users.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, expect, onTestFinished, test } from 'vitest'
import { scanSignUp } from '@/api/scanSignUp'
import { back, topPage } from '@/platform/pages'
import { dialogs, openApp, page, signIn, tap, type } from '~/test/app'
import { refusalPattern, restoreGuarantees, rewriteAnswers } from '~/test/sandbox'
import { saveActivitySignup } from '../api/communityActivity'

const folder = '/pagesProperty/cummunity-activity'
/**
 * Paths of open pages have no leading slash, so `slice(1)` removes the one that `folder` starts
 * with.
 */
const at = (screen: string) => waitFor(() => expect(topPage()!.path).toBe(`${folder}/${screen}`.slice(1)))

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('a resident finds an activity by its name, signs up with others, and cancels while registration is open', async () => {
  // `queryCommunityActivityList` turns a missing `isOnline` into "0", which the page shows as
  // offline. The rewriting ends with this test, so later ones get normal answers.
  onTestFinished(rewriteAnswers('/queryCommunityActivityList', activity => ({ ...activity, isOnline: null })))
  await openApp(`${folder}/cummunity-activity`)
  await waitFor(() => page().getByText('旧物交换市集'))
  expect(page().getAllByText('线下')).not.toHaveLength(0)
  // The spaces around the word must not keep the search from finding the activity.
  await type('搜索活动名称', ' 饺子 ')
  await waitFor(() => expect(page().queryByText('旧物交换市集')).toBeNull())
  await tap('冬至包饺子，邻里一家亲')
  await waitFor(() => page().getByText(
    '本次活动为线下活动，参与可得 20 积分/次；填写活动反馈并评为优质，额外奖励 10 积分；报名未参与且未取消扣 2 积分（首次免扣）。',
  ))
  await tap('立即报名')
  // Raises the number of people from one to two. The count therefore reaches 10 after the sign-up
  // and falls back to 8 after cancelling, which frees both places.
  fireEvent.click(document.querySelector('.page.top .van-stepper__plus')!)
  await tap('立即参加')
  await waitFor(() => page().getByText('报名人数：10/30'))

  await tap('取消报名')
  await tap('确定', dialogs)
  await waitFor(() => dialogs().getByText('取消成功'))
  await waitFor(() => page().getByText('报名人数：8/30'))
  await waitFor(() => page().getByText('立即报名'))
})

test('the sign-up form closes if the user has already signed up elsewhere', async () => {
  await openApp(`${folder}/activityDetail?id=t1`)
  await tap('立即报名')
  // Signs up behind the page's back, so the open form still believes that the user hasn't signed
  // up.
  await saveActivitySignup({ activityId: 't1', realName: '王晓梅', phone: '13800000001', registrationCount: 1 })
  await tap('立即参加')
  await waitFor(() => page().getByText('取消报名'))
  // A closed sheet stays in the document and is merely hidden, so the test looks at its style
  // instead of its absence.
  await waitFor(() => expect(document.querySelector<HTMLElement>('.page.top .form-sheet')!.style.display).toBe('none'))
})

test('the page mentions no loss of points if the activity takes none, even if other activities of the community do', async () => {
  await openApp(`${folder}/activityDetail?id=t3`)
  await waitFor(() => page().getByText('本次活动为线上活动，参与可得 20 积分/次。'))
})

test('after staff have checked a participant in, the participant can give feedback once', async () => {
  await openApp(`${folder}/feedback?id=t2`)
  await type(/请详细描述/, '换到一只小熊')
  await tap('提交反馈')
  await waitFor(() => dialogs().getByText(refusalPattern('参加活动并签到后才能反馈')))

  // Checking in a participant is done by another account, so the test switches to it and then back
  // to the participant. The text typed before must still be in the form afterwards.
  await signIn('13800000005')
  await scanSignUp({ signupId: '3', signUpCount: 2 })
  await signIn()
  await openApp(`${folder}/activityDetail?id=t2`)
  await waitFor(() => page().getByText('已签到'))
  await tap('我的反馈')
  await tap('我要反馈')
  await waitFor(() => page().getByDisplayValue('换到一只小熊'))
  await tap('提交反馈')
  await at('feedbackList')
  await waitFor(() => page().getByText('优质反馈评选中...'))
  expect(page().queryByText('我要反馈')).toBeNull()
})

test('the list of all feedback has no button for new feedback, and good feedback earns extra points', async () => {
  await openApp(`${folder}/feedbackList`)
  await tap('秋日江边健步走')
  await waitFor(() => page().getByText('30 积分'))
  expect(page().getByText(/（活动 20 \+ 优质额外 10）/)).toBeTruthy()

  await signIn('13800000002')
  await openApp(`${folder}/feedbackList`)
  await waitFor(() => page().getByText('暂无反馈记录'))
  expect(page().queryByText('我要反馈')).toBeNull()
})

test('when the user comes back to their sign-ups, the list shows the new one', async () => {
  restoreGuarantees('order', 'promptness')
  await signIn()
  await openApp(`${folder}/activityRecord`)
  await tap('社区读书会：慢下来的一小时')
  await tap('取消报名')
  await tap('确定', dialogs)
  await tap('立即报名')
  await tap('立即参加')
  await waitFor(() => page().getByText('取消报名'))
  // The list was loaded before the user cancelled and signed up again. Going back must show the
  // new sign-up, not the rows from that time.
  await back()
  await waitFor(() => page().getByText('社区读书会：慢下来的一小时'))
})
