/*
 * Drives the app through its rendered pages to check how users sign up for neighbourhood
 * activities and check in at them. The app is opened and signed in once, before the first test; a
 * test that needs another user signs in again itself. The tests steer two things from outside: the
 * position that the phone reports, and the answers of the sandbox server, which they delay, lose,
 * refuse or rewrite. They then wait for texts on the page or in dialogs, because the app reacts
 * asynchronously.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import { back, push, refreshTopPage } from '@/platform/pages'
import { position, type Position } from '@/platform/position'
import { wait } from '@/platform/timers'
import { Refusal } from '~/sandbox/http'
import { neighborhoodActivities } from '~/sandbox/features/activities/neighborhoodActivities'
import { dialogs, awaitNetworkError, choosePictures, openApp, page, signIn, tap, type, uploadPicture } from '~/test/app'
import { delayAnswers, goOfflineAfter, loseAnswers, refusalPattern, rewriteAnswers, sandbox } from '~/test/sandbox'

const folder = '/pagesneighborhood'
/**
 * Clicks the main button of the sheet on the top page. The button is first awaited without its
 * loading state, because a click during an earlier send or upload wouldn't start a new one.
 */
const send = async () => {
  const button = '.page.top .form-sheet footer button:not(.van-button--loading)'
  await waitFor(() => expect(document.querySelector(button)).toBeTruthy())
  fireEvent.click(document.querySelector(button)!)
}

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('a participant checks in at the place of the activity, with a photo and their present position', async () => {
  // While this is undefined, `locate` rejects, which stands for a phone that finds no position.
  // Later steps assign it, and the same `locate` then reports the new value.
  let here: Position | undefined
  position.replace({
    isOn: async () => true, openSettings: async () => {}, locate: async () => here ?? Promise.reject(new Error('no satellite')),
  })
  await openApp(`${folder}/neighborhoodActivity/detail?id=n1`)
  await waitFor(() => page().getByText('已报名'))
  await tap('立即签到')
  await waitFor(() => dialogs().getByText('获取定位失败，请重试'))

  // The reported accuracy of 2000 metres leads to the warning about an error of 2.00km, next to
  // the distance of 932m. Neither keeps the sheet from opening.
  here = { longitude: 120.22, latitude: 30.2084, accuracy: 2000 }
  await tap('立即签到')
  await waitFor(() => page().getByText('距活动地点 932m，200m 内可签到'))
  page().getByText('定位不够精确，误差约2.00km，请确认手机设置中已允许使用精确位置')
  await send()
  await waitFor(() => dialogs().getByText('请上传签到照片'))
  await uploadPicture('here.png')
  await send()
  await waitFor(() => dialogs().getByText(refusalPattern('您距活动地点\\d+米，请到现场签到')))

  // The sheet is still open from the refused attempt, so the check-in succeeds only if sending
  // reads the position anew instead of reusing the one from when the sheet opened.
  here = { longitude: 120.2104, latitude: 30.2085 }
  await send()
  await waitFor(() => expect(page().getByRole<HTMLButtonElement>('button', { name: '已签到' }).disabled).toBe(true))
})

test('the sheet for checking in stays closed if the user has opened another page while the phone was looking for its position', async () => {
  let findPhone = () => {}
  // Hands the promise's `resolve` to the test, so that the position arrives exactly when
  // `findPhone` is called, after the other page has opened.
  const located = new Promise<Position>(resolve => (findPhone = () => resolve({ longitude: 120.2104, latitude: 30.2085 })))
  position.replace({ isOn: async () => true, openSettings: async () => {}, locate: () => located })
  await openApp(`${folder}/volunteer/detail?id=m1`)
  await tap('立即签到')
  await push(`${folder}/volunteer/record`)
  findPhone()
  // Nothing visible marks the moment when a sheet fails to open, so a fixed pause gives it the
  // chance to appear before the test looks for it.
  await wait(100)
  await back()
  await page().findByText('立即签到')
  expect(page().queryByText('活动签到')).toBeNull()
})

test('a participant who closes the sheet while their photo uploads, and then leaves, is still checked in', async () => {
  let here = { longitude: 120.2104, latitude: 30.2085 }
  position.replace({ isOn: async () => true, openSettings: async () => {}, locate: async () => here })
  await openApp(`${folder}/volunteer/detail?id=m1`)
  await tap('立即签到')
  await page().findByText('活动签到')
  // Holds back the answer to the upload until `letThrough` is called. The user can therefore send
  // and close the sheet while the photo is still on its way.
  const letThrough = delayAnswers('/oss/upload')
  choosePictures(['here.png'])
  await page().findByText('上传中')
  await send()
  fireEvent.click(document.querySelector('.page.top .form-sheet .van-popup__close-icon')!)
  await wait(100)
  // This place is more than 10 km from the first one. The check-in must use the position from the
  // time of sending; one read after the upload would be too far away.
  here = { longitude: 120.3, latitude: 30.3 }
  letThrough()
  await page().findByRole('button', { name: '已签到' })
})

test('a user signs up as a volunteer, and finds the activity in the list of their sign-ups', async () => {
  await openApp(`${folder}/volunteer/list`)
  await tap('独居老人送餐')
  await tap('立即报名')
  await type('请输入姓名', '王晓梅')
  const count = document.querySelector<HTMLInputElement>('.page.top .van-stepper__input')!
  // The list later shows 5 of 10 places taken after this user signs up alone, so 4 were taken
  // before and 6 are free. The field therefore cuts 25 down to 6.
  fireEvent.input(count, { target: { value: '25' } })
  expect(count.value, 'before the field loses focus').toBe('6')
  fireEvent.input(count, { target: { value: '1' } })
  fireEvent.blur(count)
  // Loading the activity now never finishes, so the label that follows the sign-up must come from
  // the app's own knowledge and not from a fresh answer.
  sandbox.get('/app/neighborhoodActivity/:id', () => new Promise(() => {}))
  await tap('立即参加')
  await waitFor(() => page().getByText('已报名'))
  // Registers the usual handlers again, because the detail page opened below needs a real answer
  // in place of the one that never comes.
  neighborhoodActivities(sandbox)
  await openApp(`${folder}/volunteer/record`)
  await tap('独居老人送餐')
  await waitFor(() => page().getByText('报名人数：5/10'))
  page().getByText('已报名')
})

test('if too few places are left for several people, the user can still sign up alone; if none is left, the form closes', async () => {
  await signIn('13800000002')
  // The rewriting function reads this variable for each answer. With a limit of 10, the value 9
  // leaves one place and the form stays open; 10 leaves none and the form closes.
  let registrationCount = 9
  sandbox.post('/app/neighborhoodActivity/saveSignup', () => { throw new Refusal('报名人数已满') })
  rewriteAnswers('/app/neighborhoodActivity/m2', activity => ({ ...activity, registrationCount }))
  await openApp(`${folder}/volunteer/detail?id=m2`)
  await tap('立即报名')
  await tap('立即参加')
  await page().findByText('报名人数：9/10')
  await dialogs().findByText(refusalPattern('报名人数已满'))
  await page().findByText('立即参加')
  registrationCount = 10
  await tap('立即参加')
  await waitFor(() => expect(page().queryByText('立即参加')).toBeNull())
})

test('if the answer to a sign-up gets lost, the app finds out that it succeeded, and doesn\'t send it again', async () => {
  await openApp(`${folder}/neighborhoodActivity/detail?id=n2`)
  await tap('立即报名')
  let signupCount = 0
  let signUpStatus = '0'
  // The status changes to "1" only 1.5 seconds after the request arrives, so an early look at the
  // activity still finds "0". The app has to keep asking before it can report success.
  sandbox.post('/app/neighborhoodActivity/saveSignup', () => {
    signupCount++
    setTimeout(() => (signUpStatus = '1'), 1500)
  })
  rewriteAnswers('/app/neighborhoodActivity/n2', activity => ({ ...activity, signUpStatus }))
  const lost = loseAnswers('/saveSignup', 1)
  await tap('立即参加')
  await lost
  await dialogs().findByText('正在确认结果，请稍候')
  await page().findByText('已报名')
  await dialogs().findByText('报名成功')
  expect(signupCount).toBe(1)
})

test('if the user signs up again after a lost answer, they are still signed up only once', async () => {
  await signIn('13800000002')
  let signupCount = 0
  sandbox.post('/app/neighborhoodActivity/saveSignup', () => void signupCount++)
  // The number of sign-ups received doubles as the status: 0 means not signed up, and 1 means
  // signed up. The app can thus discover on the second attempt that the first one arrived.
  rewriteAnswers('/app/neighborhoodActivity/m2', activity => ({ ...activity, signUpStatus: String(signupCount) }))
  await openApp(`${folder}/volunteer/detail?id=m2`)
  await tap('立即报名')
  const goOnline = goOfflineAfter('/saveSignup')
  await tap('立即参加')
  await awaitNetworkError()
  await page().findByText('网络异常，请检查网络')
  goOnline(false)
  await tap('立即参加')
  await dialogs().findByText('报名成功')
  goOnline()
  expect(signupCount).toBe(1)
})

test('the page still shows a new sign-up if the server answers with the old state', async () => {
  neighborhoodActivities(sandbox)
  await signIn('13800000002')
  let loadCount = 0
  rewriteAnswers('/app/neighborhoodActivity/n2', (activity) => {
    loadCount++
    // The server claims "0" even after the sign-up, as a server with outdated data would.
    return { ...activity, signUpStatus: '0' }
  })
  await openApp(`${folder}/neighborhoodActivity/detail?id=n2`)
  await tap('立即报名')
  await tap('立即参加')
  await page().findByText('已报名')
  // Remembering the count proves that the refresh has really loaded the activity again; without
  // it, the last check could pass on the page as it was before.
  const before = loadCount
  refreshTopPage()
  await waitFor(() => expect(loadCount).toBeGreaterThan(before))
  await wait(100)
  page().getByText('已报名')
})
