/*
 * Checks volunteer services in the rendered app: signing up with a valid phone number, finding the
 * sign-up in the user's own list, and showing a QR code while the activity goes on. Both tests
 * share one sign-in.
 */
import { waitFor } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import { dialogs, openApp, page, signIn, tap, type } from '~/test/app'

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('a user signs up as a volunteer only once, and finds the activity in the list of their sign-ups', async () => {
  await openApp('/pagesProperty/volunteer/list')
  await tap('楼道清洁小队招募')
  await waitFor(() => page().getByText('+ 15积分/小时'))
  await waitFor(() => page().getByText('报名未参与未取消扣 2 积分(首次免扣)'))
  await tap('立即报名')
  // Seven digits are too few for a mobile number, so the form must complain and stay open for the
  // correction.
  await type('请输入联系方式', '1380000')
  await tap('立即参加')
  await waitFor(() => dialogs().getByText('请输入正确的手机号'))
  await type('请输入联系方式', '13800000001')
  await tap('立即参加')
  await waitFor(() => dialogs().getByText('报名成功'))
  // The disabled button is what keeps the user from signing up a second time.
  expect((await page().findByRole<HTMLButtonElement>('button', { name: '已报名' })).disabled).toBe(true)
  expect(page().getByText('报名人数：9/12')).toBeTruthy()

  await openApp('/pagesProperty/volunteer/record')
  await tap('楼道清洁小队招募')
  await waitFor(() => page().getByText('已报名'))
})

test('while the activity goes on, a volunteer can show a QR code to check in', async () => {
  await openApp('/pagesProperty/volunteer/detail?id=v2')
  await tap('立即签到')
  await waitFor(() => page().getByAltText('二维码'))
})
