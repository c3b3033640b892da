/*
 * Takes snapshot reports through sending, changing and deleting, with the sandbox as the server.
 * The tests edit its records directly to play the property office or a second phone, then check
 * that the pages go by the server's latest state and not by what they loaded earlier. The sign-in
 * at the start serves both tests.
 */
import { waitFor } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import { back, topPage } from '@/platform/pages'
import { handleSnapshot, snapshotsOf } from '~/sandbox/features/repairs/snapshots'
import { collectToasts, dialogs, openApp, page, signIn, tap, type, uploadPicture } from '~/test/app'
import { loseAnswers, sandbox } from '~/test/sandbox'

const reports = snapshotsOf(sandbox.world)
const find = (id: string) => reports.find(report => report.id === id)!
const countButtons = () => document.querySelectorAll('.page.top .bottom-bar button').length

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('a report needs a picture and three characters; then the user sees it in their list, with the property office\'s answer', async () => {
  const before = reports.length
  await openApp('/pagesProperty/snap/snapReport')
  // Four characters with the spaces but only two without them, so this is too short once trimmed.
  await type('请输入问题描述', ' 灯坏 ')
  await tap('提交')
  // The missing picture is reported first; the length of the text is only checked once there is
  // one.
  await waitFor(() => page().getByText('请上传照片视频'))
  await uploadPicture('lamp.png')
  await waitFor(() => expect(page().queryByText('请上传照片视频')).toBeNull())
  await tap('提交')
  await waitFor(() => dialogs().getByText('问题描述不能少于3个字'))
  expect(reports).toHaveLength(before)

  // The report is stored but its reply is lost. The count of before + 1 shows that the form
  // neither gives up nor stores it twice.
  loseAnswers('/app/userCommunitySnapshot', 1)
  await type('请输入问题描述', '3 幢门口的路灯坏了')
  await tap('提交')
  await waitFor(() => expect(topPage()!.path).toBe('pagesProperty/snap/reportRecord'))
  expect(reports).toHaveLength(before + 1)
  expect(reports[0]).toMatchObject({ description: '3 幢门口的路灯坏了', communityId: '101', status: '0' })

  // Once the report is handled, its page must offer no buttons, even to its owner.
  handleSnapshot(sandbox.world, reports[0])
  await tap('3 幢门口的路灯坏了')
  await waitFor(() => page().getByText('受理情况'))
  expect(countButtons()).toBe(0)
})

test('residents can change their own report until the property office begins to handle it, and it stays in its community', async () => {
  await openApp('/pagesProperty/snap/snapPage')
  await tap('快递柜旁纸箱堆了两天，挡住了无障碍坡道')
  await waitFor(() => page().getByDisplayValue(/快递柜旁/))
  // Somebody else's report is shown without buttons and without the link to the user's own
  // records.
  expect([countButtons(), page().queryByText('提交记录')]).toEqual([0, null])
  await back()

  // Differs from community '101', which a new report gets, so a change that filled in the current
  // community would be noticed.
  const ownReport = Object.assign(find('5'), { communityId: '102' })
  await openApp('/pagesProperty/snap/reportRecord')
  await tap(/路灯不亮/)
  await type('请输入问题描述', '5 幢两盏路灯都不亮')
  ownReport.mediaFile = find('1').mediaFile // changed on another phone
  const toasts = collectToasts()
  loseAnswers('/app/userCommunitySnapshot', 1)
  await tap('修改')
  await waitFor(() => page().getByText('5 幢两盏路灯都不亮'))
  expect(toasts).toContain('修改成功')
  expect(toasts).not.toContain('网络异常，请检查网络')
  // The form loaded the old picture, but only the description was edited, so the newer picture has
  // to survive the save.
  expect(ownReport).toMatchObject({ communityId: '102', mediaFile: find('1').mediaFile })

  await tap('5 幢两盏路灯都不亮')
  await waitFor(() => page().getByText('删除'))
  // The page still shows its delete button, since it was loaded before this.
  handleSnapshot(sandbox.world, ownReport)
  // Would really remove the report if it were called, so the last check proves that the app
  // stopped before deleting.
  sandbox.delete('/app/userCommunitySnapshot/:id', () => void reports.splice(reports.indexOf(ownReport), 1))
  await tap('删除')
  await tap('确定', dialogs)
  await waitFor(() => dialogs().getByText('物业已受理，无法修改'))
  await waitFor(() => expect(countButtons()).toBe(0))
  expect(reports).toContain(ownReport)
})
