/*
 * Drives the page of a process instance through the app against a sandbox server: comments,
 * decisions, sending back, cancelling, drafts and uploads. A test starts a process directly in the
 * sandbox's world, opens its page and acts as the user would. Many then read the result from the
 * same process object, so that the server's data is checked as well as the screen. Along the way a
 * test may lose, delay, rewrite or refuse answers, or change the process as another person would.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, expect, onTestFinished, test } from 'vitest'
import { lifecycle } from '@/platform/lifecycle'
import { pressBack, topPage } from '@/platform/pages'
import { wait } from '@/platform/timers'
import { processesOf, startProcess, userOf, type Process } from '~/sandbox/features/workflow/processes'
import { findModel } from '~/sandbox/features/workflow/processForms'
import { processTasks } from '~/sandbox/features/workflow/processTasks'
import { Refusal } from '~/sandbox/http'
import { awaitPage, choosePictures, collectToasts, dialogs, openApp, page, signIn, tap, type } from '~/test/app'
import { delayAnswers, loseAnswers, refusalPattern, rewriteAnswers, sandbox } from '~/test/sandbox'

const { world } = sandbox
const begin = (code: string, formData = {}, chosen = {}) =>
  startProcess(world, findModel(code)!, userOf('208'), { deptId: '11', formData, processUsers: chosen })
const open = ({ id }: Process, nodeId?: string) =>
  openApp(`/wflow/instance/instancePreview?instanceId=${id}${nodeId ? `&nodeId=${nodeId}` : ''}`)
const resultsOf = ({ tasks }: Process) =>
  tasks.map(({ name, result, comment }) => [name, result ?? '', comment!.map(({ text }) => text).join()])

/**
 * A closed sheet stays in the document with display none, so waiting for its removal would not
 * work.
 */
const sheetCloses = () => waitFor(() =>
  expect(document.querySelector('.page.top .action-form')?.closest<HTMLElement>('.van-popup')?.style.display).toBe('none'))

beforeAll(async () => {
  await openApp()
  await signIn('13800000005')
})

test('a comment and a decision are each sent once, even if the user taps twice and the answers get lost', async () => {
  const process = begin('leave', { reason: '搬家' })
  await open(process)
  const confirmTwice = async () => {
    const button = await page().findByText('确 认')
    // No await stands between the two clicks, so the page can't render a disabled button in time.
    for (let taps = 0; taps < 2; taps++) fireEvent.click(button)
  }
  // One lost answer is for the comment, the other for the decision.
  loseAnswers('/task/handler', 2)
  await tap('评论')
  await type('评论内容', '请补充日期')
  await confirmTwice()
  await waitFor(() => page().getByText('刘管家（添加了评论）'))
  await sheetCloses()
  sandbox.get('/wflow/process/task/settings/:taskId', () => null)
  await tap('同意')
  await type('审批意见', '好的')
  await confirmTwice()
  await waitFor(() => expect(topPage()!.path).toBe('wflow/workspace/workspace'))
  // Each entry appears once, so neither the double taps nor the lost answers led to a second one.
  expect(resultsOf(process)).toEqual([['主管审批', 'agree', '好的'], ['评论', 'comment', '请补充日期'], ['抄送人事', '', '']])
})

test('the user reads why their comment was refused, even if an older comment has the same text', async () => {
  const process = begin('leave', { reason: '搬家' })
  // The text equals the one typed below, so a check by text alone would take this older comment
  // for the new one.
  const comment = [{ id: 'older', text: '收到', user: userOf('5'), createTime: process.startTime }]
  process.tasks.push({ ...process.tasks[0], taskId: '', name: '意见', result: 'comment', finishTime: process.startTime, comment })
  sandbox.post('/wflow/process/task/handler', () => Promise.reject(new Refusal('评论已关闭')))
  await open(process)
  await tap('评论')
  await type('评论内容', '收到')
  await tap('确 认')
  await waitFor(() => dialogs().getByText('评论已关闭'))
  // getByText throws if nothing matches, so this checks that the title of the sheet is still there
  // after the refusal.
  page().getByText('添加评论')
})

test('the user can refuse a task even if its settings can\'t be loaded', async () => {
  const process = begin('leave', { reason: '搬家' })
  sandbox.get('/wflow/process/task/settings/:taskId', () => Promise.reject(new Refusal('系统繁忙')))
  await open(process)
  await tap('同意')
  await page().findByText('重新加载')
  // Agreeing waits for settings that can't be loaded, so the user closes this sheet and refuses
  // instead.
  await pressBack()
  await sheetCloses()
  await tap('拒绝')
  await tap('确 认')
  await waitFor(() => expect(topPage()!.path).toBe('wflow/workspace/workspace'))
  expect(process.tasks[0].result).toBe('refuse')
})

test('if the server has refused twice to send the settings of a task, the user can agree without them', async () => {
  const process = begin('leave', { reason: '搬家' })
  let refusals = 0
  sandbox.get('/wflow/process/task/settings/:taskId', () => {
    refusals++
    throw new Refusal('节点配置不存在')
  })
  await open(process)
  await tap('同意')
  await page().findByText('重新加载')
  expect(process.tasks[0].result ?? '').toBe('')
  // waitFor repeats this block until the task is agreed. Each round taps the confirm buttons it
  // finds, and queryAllByText gives an empty list while there are none.
  await waitFor(() => {
    for (const button of page().queryAllByText('确 认')) fireEvent.click(button)
    expect(process.tasks[0].result).toBe('agree')
  })
  // useDemands throws on the first two refusals and gives empty settings on the third.
  expect(refusals).toBeGreaterThan(1)
  await waitFor(() => expect(topPage()!.path).toBe('wflow/workspace/workspace'))
})

test('a colleague who agrees without a comment doesn\'t stop the user\'s decision', async () => {
  const process = begin('leave', { reason: '搬家' })
  await open(process)
  await tap('同意')
  const [ownTask] = process.tasks
  const time = ownTask.startTime
  // useSeenInstance leaves out comments without a text or an attachment, so this one doesn't make
  // the user read the process again.
  const comment = [{ id: 'silent', text: '', attachments: [], user: userOf('7'), createTime: time }]
  process.tasks.push({ ...ownTask, taskId: 'silent', user: userOf('7'), result: 'agree', finishTime: time, comment })
  await tap('确 认')
  await waitFor(() => expect(topPage()!.path).toBe('wflow/workspace/workspace'))
  expect(ownTask.result).toBe('agree')
})

test('a user with two tasks decides on the opened one, and a task that is over can\'t be decided again', async () => {
  await signIn('13800000007')
  const process = begin('purchase', { total: 9000, for: [{ id: '31', name: '财务组' }] }, { store: [userOf('7')], buyer: [userOf('6')] })
  await open(process)
  await tap('评论')
  await type('评论内容', '已看过')
  await tap('确 认')
  await waitFor(() => page().getByText('何收银（添加了评论）'))
  await sheetCloses()
  page().getByText('¥9000')
  await tap('同意')
  await tap('确 认')
  await waitFor(() => expect(topPage()!.path).toBe('wflow/workspace/workspace'))

  await open(process, 'store')
  await tap('拒绝')
  await waitFor(() => page().getByText('处理节点：'))
  expect(page().getByText('库存确认', { selector: '.action-form *' }).closest('[aria-pressed]')?.getAttribute('aria-pressed')).toBe('true')
  const task = process.tasks.find(({ nodeId }) => nodeId === 'store')!
  // The sheet is already open, so the page still believes that the task can be decided.
  task.finishTime = '2026-12-24 00:00:00'
  await tap('确 认')
  await waitFor(() => dialogs().getByText(refusalPattern('该任务已处理完毕')))
  await sheetCloses()
  // taskIdFor falls back on the user's first open task if the node has none, so this makes sure
  // that the refusal didn't reach another task.
  expect(process.tasks.find(({ nodeId }) => nodeId === 'budget')).toMatchObject({ result: null, finishTime: null })
  expect(processesOf(world)[0].result).toBe('RUNNING')
})

test('a process goes back to its starter, who corrects the form, sends it again and cancels it', async () => {
  const process = startProcess(
    world, findModel('leave')!, userOf('6'),
    { deptId: '11', formData: { kind: '病假', span: ['2026-12-28 09:00:00', '2026-12-29 18:00:00'], days: 2, reason: '搬家' } },
  )
  await open(process)
  await tap('更多')
  await tap('退回', dialogs)
  await tap('确 认')
  await waitFor(() => dialogs().getByText('请选择回退节点'))
  await tap('发起人')
  await tap('确 认')
  await waitFor(() => expect(topPage()!.path).toBe('wflow/workspace/workspace'))

  await signIn('13800000006')
  await open(process)
  await type('请说明请假原因', '搬到新家')
  // The server's record changes while the reason is unsent. After the page has opened again, the
  // user can discard the draft, which brings back the server's reason.
  process.record = { ...process.record, days: 1 }
  await open(process)
  await tap('放弃修改')
  await waitFor(() => expect(page().getByPlaceholderText<HTMLTextAreaElement>('请说明请假原因').value).toBe('搬家'))
  await type('请说明请假原因', '搬到新家')
  // The upload is held back until the form has been confirmed. If the form were sent at once, its
  // record would lack proof.png.
  const letThrough = delayAnswers('/wflow/res')
  choosePictures(['proof.png'])
  await waitFor(() => page().getByText('上传中'))
  await tap('重新提交')
  await tap('确 认')
  letThrough()
  await waitFor(() => expect(process.record).toMatchObject({ reason: '搬到新家', proof: [{ name: 'proof.png' }] }))
  await waitFor(() => expect(topPage()!.path).toBe('wflow/workspace/workspace'))
  await open(process)
  await tap('更多')
  await tap('撤销', dialogs)
  await tap('确 认')
  await waitFor(() => expect(process.result).toBe('CANCEL'))
  // Sending the form again completes the correction and begins a second approval, which is still
  // without a result when the process is cancelled.
  expect(process.tasks.map(({ name, result }) => [name, result ?? ''])).toEqual([
    ['主管审批', 'recall'], ['修改申请', 'complete'], ['主管审批', ''], ['撤销流程', ''],
  ])
})

test('a computed value comes back together with the user\'s unsent changes', async () => {
  const process = begin('leave', { count: 1, total: 3 })
  // The formula is count times 3, so typing 5 gives 15, while the server's record says 3.
  const explain = [{ symbol: 'formData.count' }, '*', 3]
  // rewriteAnswers returns a function that runs when the test ends, so that later tests get the
  // plain answers.
  onTestFinished(rewriteAnswers(`/wflow/process/progress/${process.id}/null`, instance => ({
    ...instance,
    formItems: [
      { id: 'count', name: 'NumberInput', title: '数量', perm: 'E', props: { placeholder: '数量' } },
      { id: 'total', name: 'CalcFormula', title: '总价', perm: 'R', props: { explain, placeholder: '¥' } },
    ],
    formConfig: null,
  })))
  await open(process)
  await type('数量', '5')
  await page().findByText('¥15')
  await open(process)
  await page().findByText('放弃修改')
  // The draft holds count but not the read-only total, so 15 has to be computed again from the
  // restored 5.
  await page().findByText('¥15')
})

test('an unsent opinion is still there after the sheet was closed, and after the user has signed in again', async () => {
  const process = begin('leave', { reason: '搬家' })
  await open(process)
  const opinion = () => page().findByPlaceholderText<HTMLTextAreaElement>('审批意见')
  await tap('同意')
  await type('审批意见', '材料齐全，请人事留意交接')
  // Each action has its own draft: the sheet for refusing begins empty, and the opinion returns
  // with the sheet for agreeing.
  for (const [button, text] of [['拒绝', ''], ['同意', '材料齐全，请人事留意交接']]) {
    await pressBack()
    await sheetCloses()
    await tap(button)
    expect((await opinion()).value).toBe(text)
  }
  sandbox.post('/wflow/process/task/handler', () => Promise.reject(new Refusal('登录状态已过期', 401)))
  await tap('确 认')
  await tap('去登录', dialogs)
  await awaitPage('pagesSub/login/login')
  // This registers the sandbox's own task handlers again, in place of the one that answers with
  // 401.
  processTasks(sandbox)
  await signIn('13800000005')
  await tap('确 认')
  await waitFor(() => expect(resultsOf(process)[0]).toEqual(['主管审批', 'agree', '材料齐全，请人事留意交接']))
})

test.each([
  ['the user closes its sheet', () => pressBack(), false],
  ['somebody else decides the task', async ([task]: Process['tasks']) => {
    task.finishTime = '2026-12-24 00:00:00'
    // Hiding and showing the app makes the page load the process again, so it learns of the other
    // decision.
    lifecycle.emit('hide')
    lifecycle.emit('show')
  }, true],
])('a decision isn\'t sent if %s while a file uploads', async (_, close, isTold) => {
  const process = begin('leave', { reason: '搬家' })
  await open(process)
  await tap('同意')
  const letThrough = delayAnswers('/wflow/res')
  // The page's form can have a file input too, so the test picks the one in the sheet.
  choosePictures(['note.png'], document.querySelector('.page.top .action-form input[type=file]')!)
  await tap('确 认')
  await page().findByText('上传中', { selector: 'footer *' })
  const toasts = collectToasts()
  await close(process.tasks)
  await sheetCloses()
  letThrough()
  await page().findByText('note.png', { selector: 'a' })
  await wait(2100) // A message about the upload would wait until the user has read the previous one.
  expect([process.tasks[0].result ?? '', toasts.includes('上传成功')]).toEqual(['', false])
  // Number turns the flag into the expected count: no message if the user closed the sheet, one if
  // somebody else's decision closed it.
  expect(dialogs().queryAllByText('审批同意未提交')).toHaveLength(Number(isTold))
})

test('an upload goes on when the process is loaded again', async () => {
  const process = begin('leave')
  // The counter changes the avatar's address with each answer, so the test can see when the
  // process has been loaded again.
  let loaded = 0
  onTestFinished(rewriteAnswers(`/wflow/process/progress/${process.id}/null`, instance => ({
    ...instance,
    staterUser: { ...instance.staterUser, avatar: `https://files.example/face.png?sign=${++loaded}` },
    formItems: [{ id: 'proof', name: 'ImageUpload', title: '照片', perm: 'E', props: {} }],
    formConfig: null,
  })))
  await open(process)
  await waitFor(() => page().getByText('照片'))
  choosePictures(['one.png'])
  await page().findByText('上传中')
  await waitFor(() => expect(page().queryByText('上传中')).toBeNull())
  const letThrough = delayAnswers('/wflow/res')
  choosePictures(['two.png'])
  await page().findByText('上传中')
  const before = document.querySelector('.page.top .instance-header img')!.getAttribute('src')
  lifecycle.emit('hide')
  lifecycle.emit('show')
  await waitFor(() => expect(document.querySelector('.page.top .instance-header img')!.getAttribute('src')).not.toBe(before))
  letThrough()
  await waitFor(() => expect(page().queryByText('上传中')).toBeNull())
  // Both pictures are there, because useInstanceForm keeps the form in use: the avatar isn't part
  // of its comparison.
  expect(document.querySelectorAll('.page.top .van-uploader__preview')).toHaveLength(2)
})
