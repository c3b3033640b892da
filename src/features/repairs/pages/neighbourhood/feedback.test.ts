/*
 * Follows one piece of neighbourhood feedback from the resident's form to the answer by staff,
 * using the real pages and the sandbox's server. The steps build on each other: the record sent
 * first is the one that staff then open, fail to save, save and read again. The test changes
 * records directly to play a colleague who works at the same time.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { expect, test } from 'vitest'
import { saveNeighborhoodFeedback } from '@/features/repairs/api/neighborhoodFeedback'
import { back, push, topPage } from '@/platform/pages'
import { neighborhoodFeedback, neighborhoodFeedbackOf } from '~/sandbox/features/repairs/neighborhoodFeedback'
import { Refusal } from '~/sandbox/http'
import { dialogs, openApp, page, signIn, tap, type, uploadPicture } from '~/test/app'
import { loseAnswers, sandbox } from '~/test/sandbox'

const records = neighborhoodFeedbackOf(sandbox.world)
const detail = '/pagesneighborhood/feedBackDetail/feedBackDetail?userType=worker&id='

test('a resident sends feedback, staff can handle it only once, and the page then shows the answer', async () => {
  await openApp()
  await signIn()
  await openApp('/pagesneighborhood/feedBackRequest/feedBackRequest')
  fireEvent.click(await waitFor(() => page().getByPlaceholderText('请选择社区')))
  await tap('滨江区')
  await tap('金桂花园')
  await tap('确认')
  await tap('请选择意见类型')
  await tap('噪音扰民')
  fireEvent.click(page().getAllByText('确认')[0])
  await type('请填写投诉描述', '广场舞音响太响')
  await uploadPicture('a.png')
  await tap('提交')
  await waitFor(() => expect(topPage()!.path).toBe('pagesneighborhood/feedBackRecord/feedBackRecord'))
  await waitFor(() => page().getByText('广场舞音响太响'))
  // The newest record comes first, so index 0 is the one just sent.
  expect(records[0]).toMatchObject({ communityName: '金桂花园', feedbackType: '3', phone: '13800000001' })
  await back()
  // Going back must show an empty form, or the same feedback could easily be sent twice.
  expect(page().getByPlaceholderText<HTMLInputElement>('请填写投诉描述').value).toBe('')
  await expect(saveNeighborhoodFeedback({ ...records[0], isComplete: '1' })).rejects.toMatchObject({ msg: '您没有处理权限' })

  await signIn('13800000005')
  await openApp()
  Object.assign(records[0], { isAssign: false })
  let sent: Record<string, unknown> = {}
  // Keeps what the page sends, then refuses it, so that the page stays open for a second try.
  sandbox.post('/app/neighborhoodFeedback/save', (call) => {
    sent = call.sent as typeof sent
    throw new Refusal('系统繁忙')
  })
  await push(detail + records[0].id)
  await waitFor(() => page().getByText('提交'))
  // Changed after the page has loaded. Nothing was typed here, so the page must send the
  // colleague's text and not the blank it started with.
  records[0].repairFeedback = '同事已联系领队'
  await tap('提交')
  await dialogs().findByText('系统繁忙')
  expect(sent.repairFeedback).toBe('同事已联系领队')
  expect([sent.id === undefined, sent.isAssign === '0']).toEqual([false, false])
  // Registers the sandbox's own handlers again in place of the refusing one.
  neighborhoodFeedback(sandbox)
  // The reply to the save is lost, yet the user must still end up on the home page.
  loseAnswers('/app/neighborhoodFeedback/save', 1)
  await tap('提交')
  await waitFor(() => expect(topPage()!.path).toBe('pages/home/home'))
  await openApp(detail + records[0].id)
  await waitFor(() => page().getByDisplayValue('同事已联系领队'))
  expect(page().queryByText('提交')).toBeNull()

  // A record with progress '3' can still be answered, which moves it to '2'.
  const answered = records.find(({ repairProgress }) => repairProgress === '3')!
  await openApp(detail + answered.id)
  await page().findByDisplayValue(answered.repairFeedback!)
  await tap('提交')
  await waitFor(() => expect(answered.repairProgress).toBe('2'))
})
