/*
 * Opens the "leave" form with the fields that a test needs, uses them like a user, and compares
 * the page with the record that the sandbox stores. The model is shared and changed in place, so
 * each test sets its fields before it opens the page. Most steps wait for the page, because it
 * updates only after an event. A few records and requests are made without the page, to get values
 * that its inputs wouldn't produce.
 */
import { fireEvent, waitFor, within } from '@testing-library/dom'
import { beforeAll, expect, test, vi } from 'vitest'
import { startProcess as sendForm, type WflowFormItem } from '@/features/workflow/api/wflowForm'
import { phoneMap } from '@/platform/map'
import { topPage } from '@/platform/pages'
import { processesOf, startProcess, userOf } from '~/sandbox/features/workflow/processes'
import { findModel } from '~/sandbox/features/workflow/processForms'
import { dialogs, openApp, page, signIn, tap, type } from '~/test/app'
import { sandbox } from '~/test/sandbox'

const field = (id: string, name: string, props = {}): WflowFormItem => ({ id, name, title: id, perm: 'E', props })
/**
 * Also clears the rules that an earlier test may have left in `formConfig`. A test that needs
 * rules must set them after this call and open the page again.
 */
async function openForm(...formItems: WflowFormItem[]) {
  Object.assign(findModel('leave')!, { formItems, formConfig: undefined })
  await openApp('/wflow/submit/InitiateProcess?code=leave')
}
/**
 * Searches labels only, since the same text may occur elsewhere, and returns the whole field, so
 * its text includes both the title and the value.
 */
const fieldOf = (title: string) => page().getByText(title, { selector: 'label' }).closest('.van-field')!

beforeAll(async () => {
  await openApp()
  await signIn('13800000006')
})

test('a process is linked once, and only in the field that has opened the list', async () => {
  await openForm(field('first', 'ProcessIndex'), field('second', 'ProcessIndex', { placeholder: '关联采购' }))
  // The button's text comes from the placeholder of the second field, so this always opens the
  // list from there. It takes the first entry each time, which makes the second call a duplicate.
  const choose = async () => {
    await tap('+ 关联采购')
    await tap(/^我发起的/)
    fireEvent.click((await page().findAllByText('选择'))[0])
    await waitFor(() => expect(topPage()!.path).toBe('wflow/submit/InitiateProcess'))
  }
  await choose()
  await waitFor(() => expect(fieldOf('second').textContent).toContain('提交的 - 请假申请'))
  // Both fields are of the same type, so a choice that isn't tied to the field that opened the
  // list would show up here too.
  expect(fieldOf('first').textContent).not.toContain('请假申请')
  await choose()
  await waitFor(() => dialogs().getByText('不要重复添加哦'))
  fireEvent.click(page().getByLabelText('移除请假申请'))
  await waitFor(() => expect(fieldOf('second').textContent).not.toContain('请假申请'))
})

test('a place is stored in WGS-84 and shown in the coordinates of the app\'s maps, and without a position no map opens', async () => {
  const openPlace = vi.fn(async () => {})
  // Replaces the phone's map. The chosen position is in the coordinates of the app's maps, not in
  // WGS-84.
  phoneMap.replace({ choosePlace: async () => ({ name: '建材市场', address: '江南大道1号', longitude: 120.21, latitude: 30.21 }), openPlace })
  await openForm(field('place', 'Location'))
  await tap('请选择位置')
  await waitFor(() => page().getByText('建材市场 (江南大道1号)'))
  await tap('提交流程')
  await waitFor(() => expect(topPage()!.path).toBe('wflow/submit/submit'))
  const [process] = processesOf(sandbox.world)
  // Three digits allow a difference of less than 0.0005. The unconverted latitude 30.21 is 0.0024
  // away from 30.2124, so it would fail.
  expect(process.record.place).toMatchObject({ lat: expect.closeTo(30.2124, 3), lng: expect.closeTo(120.2053, 3) })

  await openApp(`/wflow/instance/instancePreview?instanceId=${process.id}`)
  await tap('建材市场 (江南大道1号)')
  await waitFor(() => expect(openPlace).toHaveBeenCalledOnce())
  // The way back must lead to the chosen position again, here to within 0.000005 degrees.
  expect(openPlace.mock.lastCall).toMatchObject([{ latitude: expect.closeTo(30.21, 5), longitude: expect.closeTo(120.21, 5) }, undefined])

  // Starts the process directly in the sandbox, because the form wouldn't yield a place with such
  // coordinates.
  const odd = startProcess(
    sandbox.world, findModel('leave')!, userOf('6'), { deptId: '11', formData: { place: { name: '某处', lat: null, lng: '<b>' } } },
  )
  await openApp(`/wflow/instance/instancePreview?instanceId=${odd.id}`)
  await tap('某处')
  await waitFor(() => dialogs().getByText('打开地图异常'))
  // Still the one call from the first process, so the second tap has opened no map.
  expect(openPlace).toHaveBeenCalledOnce()
})

test('the settings of a form apply, even if the server writes them as numbers, texts or null', async () => {
  // Mixes numbers, texts and null where the app's own types expect something else: the id 1 must
  // match "formData[1]" and the rule's field 1, and both 1 and "1" must count as true. The rule
  // shows `why` for amounts above 1000 and hides it otherwise; null targets must do no harm.
  Object.assign(findModel('leave')!, {
    formItems: [
      { id: 1, name: 'AmountInput', title: '金额', perm: 'E', props: { required: 1, precision: '2', options: null } },
      { id: 'why', name: 'TextInput', title: '大额说明', perm: 'E', props: { required: '1', placeholder: '请说明原因' } },
      { id: 'rules', name: 'Description', title: '须知', perm: 'E', props: { required: 1, placeholder: '请据实填写' } },
      {
        id: 'double', name: 'CalcFormula', title: '两倍', perm: 'E',
        props: { required: 0, isPlus: 0, jsCode: null, explain: [{ symbol: 'formData[1]' }, '+', { symbol: 'formData[1]' }] },
      },
    ],
    formConfig: {
      ruleType: null, ruleJs: null, rules: [{
        condition: {
          logic: 0, children: null, condition: { field: 1, fieldType: 'AmountInput', compare: 'GT', fixed: 1, compareVal: ['1000'] },
        },
        action: {
          with: [{ type: 'SHOW', targets: ['why'] }], other: [{ type: 'HIDE', targets: ['why'] }, { type: 'HIDE', targets: null }],
        },
      }],
    },
  })
  await openApp('/wflow/submit/InitiateProcess?code=leave')
  await type('请输入金额', '900')
  await waitFor(() => page().getByText('计算结果：1800'))
  // 900 isn't above 1000, so the explanation stays hidden, while the formula already gives 900 +
  // 900 = 1800.
  expect(page().queryByText('大额说明')).toBeNull()
  await type('请输入金额', '1200')
  await tap('提交流程')
  // At 1200 the rule shows the field, and its `required: '1'` now stops the form.
  await page().findByText('请填写大额说明')
  await type('请说明原因', '两场活动')
  await tap('提交流程')
  await waitFor(() => expect(topPage()!.path).toBe('wflow/submit/submit'))
  // The description is marked as required but has no value, so it neither blocks the form nor
  // appears in the record. The formula's 2400 is stored with it.
  expect(processesOf(sandbox.world)[0].record).toEqual({ 1: 1200, why: '两场活动', double: 2400 })
})

test('a tap on the label of a time range opens only one picker', async () => {
  await openForm(field('span', 'DateTimeRange', { format: 'yyyy-mm-dd hh:mm' }))
  // A browser passes a click on a label on to its input, so a single tap can reach the field
  // twice.
  fireEvent.click(await page().findByText('span', { selector: 'label' }))
  await page().findByText('下一步')
  expect(page().getAllByText('下一步')).toHaveLength(1)
})

test('a time range keeps its start when the user chooses the end again, even if the server writes the times with a "T"', async () => {
  const sent = vi.fn()
  sandbox.get('/oa/org/user/agent', () => ({ timeRange: ['2026-12-28T09:00:00', '2026-12-28T12:00:00'], user: { id: '5', name: '刘管家' } }))
  sandbox.put('/oa/org/user/agent', ({ body }) => void sent(body))
  await openApp('/wflow/my/UserAgent')
  // The page shows the end without the "T" and without seconds, although the answer contains both.
  fireEvent.click(await page().findByText('2026-12-28 12:00'))
  await tap('下一步')
  await tap('确认')
  await tap('提交')
  // The start must come back unchanged except for the "T", which becomes a space.
  await waitFor(() => expect(sent.mock.lastCall).toMatchObject([{ timeRange: ['2026-12-28 09:00:00', '2026-12-28 12:00:00'] }]))
})

test('a web page inside a form gets no access to the app, even if it comes from the app\'s own address', async () => {
  await openForm(
    field('script', 'WebIframe', { url: 'javascript:alert(1)' }), field('own', 'WebIframe', { url: `${location.origin}/a`, height: 120 }),
    field('outside', 'WebIframe', { url: 'https://example.com/' }),
  )
  await waitFor(() => page().getByText('无法打开这个地址'))
  // Keeps the order of the titles, so the first result belongs to the app's own address and the
  // second to the other site.
  const rights = await waitFor(() => ['own', 'outside'].map(title => fieldOf(title).querySelector('iframe')!.getAttribute('sandbox')))
  // A frame from the app's own address that kept its origin could reach into the page around it. A
  // page from elsewhere has a different origin, so it may keep it.
  expect(rights.map(text => /allow-same-origin/.test(text!))).toEqual([false, true])
  expect(fieldOf('script').querySelector('iframe')).toBeNull()
})

/**
 * Returns the title of each visible row with single spaces, and adds " !" if the row carries the
 * mark for missing data, as in "第 2 项 !".
 */
const rowsShown = () => page().queryAllByText(/^第 \d+ 项/).map(title =>
  title.textContent!.trim().replace(/\s+/g, ' ') + (title.querySelector('[role=img]') ? ' !' : ''))

test('table rows are filled in one after another, keep their marks when another row is deleted, and come back with the draft', async () => {
  // The price is required but read-only, so the user can't fill it in. It must not make a row
  // count as incomplete.
  const columns = [
    field('goods', 'TextInput', { required: true }), { ...field('price', 'NumberInput', { required: true }), perm: 'R' as const },
  ]
  const formItems = [field('rows', 'TableList', { required: true, maxSize: 2, columns })]
  // Rows count from 1. A new row appears with a delay, and `expect.fail` throws until its input
  // exists, so `waitFor` tries again.
  const write = async (row: number, text: string) => {
    const input = await waitFor(() => page().getAllByPlaceholderText('请输入内容')[row - 1] ?? expect.fail())
    fireEvent.input(input, { target: { value: text } })
  }
  await openForm(...formItems)
  await tap('提交流程')
  await waitFor(() => page().getByText('请填写rows'))

  await tap('+ 添加明细')
  await waitFor(() => expect(rowsShown()).toEqual(['第 1 项']))
  await tap('+ 添加明细')
  await waitFor(() => dialogs().getByText('请完成之前的数据'))
  // The tap has added no row but marked the one that is incomplete.
  await waitFor(() => expect(rowsShown()).toEqual(['第 1 项 !']))
  await write(1, '打印纸')
  await tap('+ 添加明细')
  await waitFor(() => expect(rowsShown()).toEqual(['第 1 项', '第 2 项']))
  await tap('提交流程')
  await waitFor(() => page().getByText('请完成数据项'))
  expect(rowsShown()).toEqual(['第 1 项', '第 2 项 !'])
  fireEvent.click(page().getAllByText('删除')[0])
  const question = await waitFor(() => dialogs().getByText('确定要删除当前表格行数据吗？').closest<HTMLElement>('.van-dialog')!)
  fireEvent.click(within(question).getByText('确定'))
  // The complete first row is gone and the marked one has moved up to number 1. Its mark belongs
  // to the row, not to the number.
  await waitFor(() => expect(rowsShown()).toEqual(['第 1 项 !']))

  await write(1, '硒鼓')
  await tap('+ 添加明细')
  await write(2, '墨盒')
  await tap('+ 添加明细')
  await waitFor(() => dialogs().getByText('已达到限制行数'))
  await openForm(...formItems)
  // Nothing was sent, so these rows come from the draft.
  await waitFor(() => expect(rowsShown()).toEqual(['第 1 项 硒鼓', '第 2 项 墨盒']))

  // Meanwhile the office has replaced a column.
  await openForm(field('rows', 'TableList', { columns: [field('unit', 'TextInput'), columns[0]] }))
  await waitFor(() => expect(rowsShown()).toHaveLength(2))
  await tap('提交流程')
  await waitFor(() => expect(topPage()!.path).toBe('wflow/submit/submit'))
  // The values of the removed column are dropped, and the new column is null in the rows from the
  // draft.
  expect(processesOf(sandbox.world)[0].record.rows).toEqual([{ goods: '硒鼓', unit: null }, { goods: '墨盒', unit: null }])
  // Calls the request function directly, without the page and its checks. An empty text counts as
  // missing in a required column.
  const incomplete = sendForm('leave', { deptId: '11', processUsers: {}, formData: { rows: [{ goods: '' }] } })
  await expect(incomplete).rejects.toMatchObject({ msg: '请填写goods' })
})

test('a long table isn\'t sent with an incomplete row, even if that row doesn\'t show yet', async () => {
  const goods = field('goods', 'TextInput', { required: true })
  // Index 54 is row 55, which lies beyond the 50 rows that show at first.
  const rows = Array.from({ length: 60 }, (_, place) => ({ goods: place === 54 ? null : '灯管' }))
  const action = { with: [{ type: 'UPDATE', targets: ['rows'], value: rows }] }
  const condition = { condition: { field: 'word', fieldType: 'TextInput', compare: 'EQ', fixed: true, compareVal: ['fill'] } }
  await openForm(field('word', 'TextareaInput', { placeholder: 'word' }), field('rows', 'TableList', { columns: [goods] }))
  // Must follow `openForm`, which clears the rules. The page is then opened again to load them.
  Object.assign(findModel('leave')!, { formConfig: { ruleType: 'SIMPLE', rules: [{ condition, action }] } })
  await openApp('/wflow/submit/InitiateProcess?code=leave')
  await type('word', 'fill')
  await waitFor(() => expect(rowsShown()).toHaveLength(50))
  await tap('提交流程')
  await waitFor(() => page().getByText('请完成数据项'))
  // The table has extended from 50 to 55 rows, just far enough to show the row that stops the
  // form.
  expect(rowsShown().at(-1)).toBe('第 55 项 !')
})

test('in a locked table, unlocked columns can be changed until a rule locks them in all rows', async () => {
  const goods = field('goods', 'TextInput', { required: true })
  // The table itself is read-only, but its column keeps the permission "E".
  const formItems = [
    field('word', 'TextareaInput', { placeholder: 'word' }), { ...field('rows', 'TableList', { columns: [goods] }), perm: 'R' as const },
  ]
  const when = (word: string) => ({ condition: { field: 'word', fieldType: 'TextInput', compare: 'EQ', fixed: true, compareVal: [word] } })
  // The null entry in the first rule's list must not become a row, so three entries give two rows.
  const rules = [
    { condition: when('fill'), action: { with: [{ type: 'UPDATE', targets: ['rows'], value: [null, { goods: null }, { goods: '灯管' }] }] } },
    { condition: when('lock'), action: { with: [{ type: 'DISABLE', targets: ['goods'] }] } },
  ]
  Object.assign(findModel('leave')!, { formItems, formConfig: { ruleType: 'SIMPLE', rules } })
  await openApp('/wflow/submit/InitiateProcess?code=leave')
  await type('word', 'fill')
  await waitFor(() => expect(rowsShown()).toEqual(['第 1 项', '第 2 项 灯管']))
  // The lock of the table still prevents adding and deleting rows.
  expect([page().queryByText('删除'), page().queryByText('+ 添加明细')]).toEqual([null, null])
  await tap('提交流程')
  await waitFor(() => page().getByText('请完成数据项'))
  expect(rowsShown()).toEqual(['第 1 项 !', '第 2 项 灯管'])

  await type('word', 'lock')
  // Row 1 no longer shows its empty column, while row 2 still shows its value.
  await waitFor(() => expect(fieldOf('rows').textContent).toContain('rows第 1 项第 2 项goods灯管'))
  await tap('提交流程')
  // The empty column in row 1 is still required, but nobody can fill it in now, so it no longer
  // stops the form.
  await waitFor(() => expect(topPage()!.path).toBe('wflow/submit/submit'))
})
