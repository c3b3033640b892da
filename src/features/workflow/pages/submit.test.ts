/*
 * Sends the sandbox's "leave" form through the running app and checks which processes this
 * creates, including when an answer gets lost or the network fails. The tests share the changed
 * model, the list of processes and the signed-in user. A test that depends on certain fields
 * therefore sets them before it opens the form. The last test signs in as another user, so tests
 * that need the first user must stay above it.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, expect, test, vi } from 'vitest'
import { getInfo } from '@/api/account'
import { topPage } from '@/platform/pages'
import { processesOf } from '~/sandbox/features/workflow/processes'
import { findModel } from '~/sandbox/features/workflow/processForms'
import { dialogs, awaitNetworkError, ageLostAnswer, openApp, page, awaitPage, signIn, tap, type } from '~/test/app'
import { goOfflineAfter, loseAnswers, sandbox } from '~/test/sandbox'
import type { WflowFormItem } from '../api/wflowForm'
import type { WflowProcessNode } from '../api/wflowProcess'

/**
 * Read once and used by several tests: the sandbox adds new processes to this same array, at the
 * front, so the latest one is at index 0.
 */
const processes = processesOf(sandbox.world)
/**
 * The id is also the title, so messages name the id, as in "请填写reason".
 */
const field = (id: string, name: string, props = {}): WflowFormItem => ({ id, name, title: id, perm: 'E', props })

beforeAll(async () => {
  await openApp()
  await signIn('13800000006')
})

test('a form with fields of unknown types can be sent, and a lost answer starts no second process', async () => {
  // Changes the model in place, so the change lasts beyond this test. "Hologram" has no entry in
  // `fieldTypes` and must lead to a notice without blocking the form.
  Object.assign(findModel('leave')!, {
    formItems: [field('odd', 'Hologram'), field('days', 'NumberInput', { precision: 1 }), field('reason', 'TextInput', { required: true })],
    formConfig: undefined,
  })
  await openApp('/wflow/submit/submit')
  await tap('加班申请')
  await waitFor(() => dialogs().getByText('该流程还未发布'))
  await tap('请假申请')
  await waitFor(() => page().getByText('暂不支持该类型的字段'))
  await tap('提交流程')
  await waitFor(() => page().getByText('请填写reason'))

  const before = processes.length
  loseAnswers(`/start/${encodeURIComponent(findModel('leave')!.processDefId)}`, 1)
  await type('请输入内容', '照顾孩子')
  await type('请输入数值', '1.25')
  // Setting a value by event doesn't move the focus, so the test has to leave the field itself.
  // With a precision of 1, the record must hold 1.3 for the typed 1.25.
  fireEvent.blur(page().getByPlaceholderText('请输入数值'))
  await tap('提交流程')
  await tap('是的', dialogs)
  await waitFor(() => expect(topPage()!.path).toBe('wflow/submit/submit'))
  // Exactly one more, although the first answer never reached the app.
  expect(processes).toHaveLength(before + 1)
  expect(processes[0]).toMatchObject({ deptId: '11', record: { reason: '照顾孩子', days: 1.3 } })
  await waitFor(() => page().getByText('最近使用(1)'))
})

test('if a process was cancelled after its answer got lost, the same form starts a new process', async () => {
  const { processDefId } = Object.assign(findModel('leave')!, { formItems: [field('reason', 'TextInput')] })
  await openApp('/wflow/submit/InitiateProcess?code=leave')
  await type('请输入内容', '搬家')
  const send = async () => fireEvent.click(await page().findByRole('button', { name: '提交流程' }))
  // Gives all processes that already exist one fixed start time, so that only the process sent
  // below has a time of its own.
  for (const earlier of processes) earlier.startTime = '2026-01-05 09:00:00'
  const comeBack = goOfflineAfter(`/start/${encodeURIComponent(processDefId)}`)
  await send()
  await waitFor(() => dialogs().getByText('正在确认结果，请稍候'))
  await awaitNetworkError()
  comeBack()
  ageLostAnswer('wflow:leave')
  const [first] = processes
  // Cancels the process directly in the sandbox, so the page isn't told about it.
  first.result = 'CANCEL'
  await send()
  await awaitPage('wflow/submit/submit')
  expect(processes[0]).not.toBe(first)
})

test('the form opens the branch in which the user must still choose people', async () => {
  // Only the second branch has content. With the nesting below, `choice` sits in outer2 and then
  // inner2, so both levels must open on their second branch.
  const branches = (id: string, second: WflowProcessNode): WflowProcessNode =>
    ({ id, type: 'CONCURRENTS', branchs: [{ id: `${id}1`, type: 'CONCURRENT' }, { id: `${id}2`, type: 'CONCURRENT', children: second }] })
  const choice: WflowProcessNode = { id: 'choice', type: 'APPROVAL', name: '复核', props: { assignedType: 'SELF_SELECT' } }
  const leader: WflowProcessNode = { id: 'leader', type: 'APPROVAL', name: '主管', props: { assignedType: 'LEADER', leader: { level: 1 } } }
  const process = { ...leader, children: branches('outer', branches('inner', choice)) }
  Object.assign(findModel('leave')!, { formItems: [], formConfig: undefined, process })
  const asked = vi.fn()
  sandbox.get('/wflow/process/step/leader/level', asked)
  await openApp('/wflow/submit/InitiateProcess?code=leave')
  await tap('提交流程')
  await waitFor(() => dialogs().getByText('请按提示完成流程选项'))
  await waitFor(() => page().getByLabelText('为复核添加人员'))
  // The steps load twice: after the tap on the button, and when their tab opens.
  await waitFor(() => expect(asked.mock.calls.length).toBeGreaterThan(1))
  // This call only gives the app time to show the steps again.
  await getInfo()
  // Throws if the second load of the steps has closed the branch again.
  page().getByLabelText('为复核添加人员')
})

test('a user without a department is told so before they fill in the form', async () => {
  await signIn()
  await openApp('/wflow/submit/InitiateProcess?code=leave')
  await waitFor(() => page().getByText('您还没有所属部门，暂时不能发起流程'))
})
