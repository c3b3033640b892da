/*
 * Runs the wedding pages in the whole app against a sandbox server. Each test opens the app and
 * signs in first, then delays, loses or rewrites single answers to see how the pages react. The
 * path from a work to the form, the submission and the list of appointments is covered in one go,
 * because the later steps need the data of the earlier ones.
 */
import { waitFor } from '@testing-library/dom'
import { expect, test } from 'vitest'
import { awaitReturn } from '@/platform/network'
import { store } from '@/store'
import { collectToasts, dialogs, openApp, page, signIn, tap } from '~/test/app'
import { delayAnswers, loseAnswers, rewriteAnswers, sandbox } from '~/test/sandbox'
import { submitWeddingAppointment } from '../api/wedding'

test('if the user taps the button for an appointment before the wedding service has loaded, the form opens after that', async () => {
  await openApp()
  await signIn()
  // The answer is held back until `letThrough` is called, so the tap comes while the service is
  // still unknown.
  const letThrough = delayAnswers('/wedding/communityConfig')
  await openApp('/pagesConvenient/wedding/wedding')
  await tap('咨询')
  letThrough()
  await waitFor(() => page().getByDisplayValue('直接预约'))
})

test('if the app can\'t find out whether a work is a favorite, the page loads again without a message', async () => {
  await openApp()
  await signIn()
  const toasts = collectToasts()
  const lost = loseAnswers('/favorite/check', 1)
  await openApp('/pagesConvenient/wedding/workDetail?id=1')
  await lost
  await awaitReturn()
  expect(toasts).toEqual([])
})

test('an appointment is made once, even if the answer gets lost; without a wedding service, a message says so', async () => {
  await openApp()
  await signIn()
  // This appointment skips the form and has no work, so the list must later show one entry with a
  // work and one without.
  await submitWeddingAppointment({
    customerName: '王晓梅', sex: '1', customerPhone: '13800000001', appointmentDate: '2027-05-01', orderSource: 'direct', remark: '',
    configId: null, workId: null,
  })
  await openApp('/pagesConvenient/wedding/wedding')
  await tap('江边草坪婚礼')
  await tap('收藏')
  await tap('立即预约')
  await waitFor(() => page().getByDisplayValue('作品咨询'))
  await tap('女')
  loseAnswers('/appointment/submit', 1)
  await tap('提交预约')
  await waitFor(() => dialogs().getByText('预约成功'))

  // The server sends midnight in China as UTC, so the date is one day earlier.
  rewriteAnswers('/appointment/myList', row => ({ ...row, appointmentDate: '2027-04-30T16:00:00.000+00:00' }))
  await openApp('/pagesConvenient/wedding/myAppointments')
  await page().findByText('作品名称：江边草坪婚礼')
  // One row comes from the direct call and one from the form. If the lost answer had led to a
  // second appointment, there would be three.
  expect(page().getAllByText('2027-05-01')).toHaveLength(2)
  expect(page().getAllByText('待处理')).toHaveLength(2)

  // This community has loaded but has no service, so the tap must give a message instead of the
  // form.
  store.SET_currentCommunity(sandbox.world.communities[3])
  await openApp('/pagesConvenient/wedding/wedding')
  await page().findByText('该小区暂无作品')
  await tap('咨询')
  await waitFor(() => dialogs().getByText('该小区未开通婚庆服务'))
})
