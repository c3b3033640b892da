/*
 * Runs the submit page of one sandbox process inside the test app, and checks what scripts,
 * computed fields, remote options and drafts do to it. Each test puts its own fields, and often a
 * script, into a shared process model, then signs in and opens the page through `openForm`. After
 * typing or tapping, it reads the page, or submits and compares the record that the sandbox has
 * stored. Scripts and requests finish later than the action that starts them, so most checks wait
 * for a text to appear.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { expect, test } from 'vitest'
import type { WflowFormItem } from '@/features/workflow/api/wflowForm'
import { topPage } from '@/platform/pages'
import { processesOf } from '~/sandbox/features/workflow/processes'
import { findModel } from '~/sandbox/features/workflow/processForms'
import { readBody } from '~/sandbox/http'
import { dialogs, openApp, page, signIn, tap, type } from '~/test/app'
import { sandbox } from '~/test/sandbox'

/**
 * Shared by all tests here and changed in place, so what one test puts into it stays until
 * `openForm` replaces it.
 */
const model = findModel('leave')!
/**
 * The model has to change before the page opens. Without `ruleJs`, the assignment still writes a
 * config whose script is undefined, which removes the script of an earlier test. A second call
 * within one test acts as a new version of the same form.
 */
async function openForm(formItems: WflowFormItem[], ruleJs?: string) {
  Object.assign(model, { formItems, formConfig: { ruleJs } })
  await signIn('13800000006')
  await openApp('/wflow/submit/InitiateProcess?code=leave')
}
/**
 * Waits for the page that follows a successful submission, so it fails if the form refuses to go
 * on.
 */
async function submit() {
  await tap('提交流程')
  await waitFor(() => expect(topPage()!.path).toBe('wflow/submit/submit'))
}
/**
 * `props` comes last, so a caller can override `expanding`.
 */
const choice = (id: string, props: object, perm: WflowFormItem['perm'] = 'E'): WflowFormItem =>
  ({ id, name: 'SelectPlus', title: id, perm, props: { expanding: true, ...props } })

// "pear" has the value 2, and the formula's digits 1 and 0 are read together as 10, so the price
// is 2 * 10 = 20. The script returns early while no fruit is chosen, which keeps `size` hidden
// until the tap.
test('a script shows fields and fills them in while the user types', async () => {
  const options = ['apple', 'pear'].map((value, place) => ({ name: value, value: place + 1 }))
  await openForm([
    choice('fruit', { fixed: true, options }),
    choice('size', { fixed: true, options: [{ name: 'large', value: 'L' }] }, 'H'),
    {
      id: 'price', name: 'CalcFormula', title: 'price', perm: 'E',
      props: { explain: [{ symbol: 'formData.fruit[0]' }, '*', 1, 0], placeholder: '共 ' },
    },
  ], 'function doChange(form, fields) { if (!form.fruit) return; fields.get("size").perm = "E"; form.size = ["L"] }')
  // Waiting for "pear" first matters: on a page that is still empty, the check that "large" is
  // absent would prove nothing.
  await waitFor(() => page().getByText('pear'))
  expect(page().queryByText('large')).toBeNull()
  await tap('pear')
  await waitFor(() => page().getByText('共 20'))
  await waitFor(() => page().getByText('large'))
  await submit()
  // The record holds option values, not their names, and includes `size`, which only the script
  // has filled.
  expect(processesOf(sandbox.world)[0].record).toEqual({ fruit: [2], size: ['L'], price: 20 })
})

// The script adds 60 empty rows once. Its first line returns as soon as the table has rows, so
// later runs leave them alone.
test('a long table first shows 50 rows and the others after a tap, and a rating shows at most 100 stars', async () => {
  await openForm([
    { id: 'stars', name: 'Score', title: 'stars', perm: 'E', props: { max: 200_000 } },
    {
      id: 'table', name: 'TableList', title: 'table', perm: 'E',
      props: { columns: [{ id: 'word', name: 'TextInput', title: 'word', perm: 'E' }] },
    },
  ], `function doChange(form) {
    if ((form.table || []).length) return
    form.table = []
    while (form.table.length < 60) form.table.push({})
  }`)
  await waitFor(() => page().getByText('第 50 项'))
  expect([page().queryByText('第 51 项'), page().getAllByRole('radio').length]).toEqual([null, 100])
  await tap('显示更多，共 60 项')
  await waitFor(() => page().getByText('第 60 项'))
  // `getByText` throws if nothing matches, so this line is itself the check that rows can still be
  // added.
  page().getByText('+ 添加明细')
})

// `why` becomes required only once `word` has text, so the form has to judge it by the props that
// the script has just set.
test('a field that a script makes required at the last moment still has to be filled in', async () => {
  await openForm(
    [
      { id: 'word', name: 'TextInput', title: 'word', perm: 'E' },
      { id: 'why', name: 'TextInput', title: 'why', perm: 'E', props: { placeholder: 'why' } },
    ],
    'function doChange(form, fields) { fields.get("why").props = { placeholder: "why", required: Boolean(form.word) } }',
  )
  await type('请输入内容', 'typed')
  // Clicks directly instead of calling `submit`, which would wait for a page that must not open
  // yet.
  fireEvent.click(page().getByText('提交流程'))
  await waitFor(() => dialogs().getByText('请按提示完成表单'))
  await type('why', 'because')
  await submit()
})

// "X" is no permission, a script may not change a field's name, 5 is no entry of the list, and 7
// is no field. The value for `other` is the one change that can apply.
test('if a script makes impossible changes to a form, only its other changes apply', async () => {
  await openForm(
    [
      { id: 'word', name: 'TextInput', title: 'word', perm: 'E' },
      { id: 'other', name: 'TextInput', title: 'other', perm: 'E', props: { placeholder: 'other' } },
    ],
    `function doChange(form, fields) {
      fields.get("other").perm = "X"
      fields.get("word").name = "WebIframe"
      form.other = "filled"
      $items.push(5, ["word", 7])
    }`,
  )
  await waitFor(() => expect(page().getByPlaceholderText<HTMLInputElement>('other').value).toBe('filled'))
  // Typing works only if `word` is still a text input and hasn't become a "WebIframe".
  await type('请输入内容', 'kept')
  await submit()
  expect(processesOf(sandbox.world)[0].record).toEqual({ word: 'kept', other: 'filled' })
})

// "3." counts as 3, so the sums are 2 + 3 = 5, but the input must keep the dot or the user could
// never type a decimal. The id `constructor` is also a name that every plain object inherits, and
// its input must be empty rather than show the inherited function.
test('a sum follows the typed numbers, even if its field is hidden, and a field may have any id', async () => {
  const number = (id: string): WflowFormItem => ({ id, name: 'NumberInput', title: id, perm: 'E', props: { placeholder: id } })
  const sum = (id: string, perm: WflowFormItem['perm']): WflowFormItem =>
    ({
      id, name: 'CalcFormula', title: id, perm,
      props: { explain: [{ symbol: 'formData.a' }, '+', { symbol: 'formData.b' }], placeholder: `${id}=` },
    })
  await openForm([
    number('a'), number('b'), sum('read', 'R'), sum('hidden', 'H'), { id: 'constructor', name: 'TextInput', title: 'maker', perm: 'E' },
  ])
  await type('a', '2')
  await type('b', '3.')
  await waitFor(() => page().getByText('read=5'))
  const textIn = (placeholder: string) => page().getByPlaceholderText<HTMLInputElement>(placeholder).value
  expect([textIn('b'), textIn('请输入内容')]).toEqual(['3.', ''])
  await submit()
  expect(processesOf(sandbox.world)[0].record).toEqual({ a: 2, b: 3, read: 5, hidden: 5 })
})

test('the form stays usable with computed fields that change each other without end', async () => {
  // `|| 0` gives the formula a start while the other field is empty. A field that reads itself
  // becomes 1, then 2, and so on.
  const next = (id: string, other: string): WflowFormItem =>
    ({
      id, name: 'CalcFormula', title: id, perm: 'E',
      props: { explain: [{ symbol: `(formData.${other} || 0)` }, '+', 1], placeholder: `${id}=` },
    })
  // Three kinds of loops: a field that reads itself, two that read each other, and one that takes
  // turns with the script through `rule`, which is no field of the form.
  await openForm([
    { id: 'word', name: 'TextInput', title: 'word', perm: 'E' }, next('self', 'self'), next('one', 'other'), next('other', 'one'),
    next('ruled', 'rule'),
  ], 'function doChange(form) { form.rule = (form.ruled || 0) + 1 }')
  // Computed fields wait until the user changes something, so this text starts the loops. Values
  // that still change in the final run become NaN.
  await type('请输入内容', 'a')
  await waitFor(() => page().getByText('self=NaN'))
  await tap('流程步骤')
  await waitFor(() => page().getByText('流程结束'))
})

test('typed text comes back in a new version of the form, except in a field whose type has changed', async () => {
  const field = (id: string, name: string, props = {}): WflowFormItem => ({ id, name, title: id, perm: 'E', props })
  const length = field('length', 'CalcFormula', { explain: [{ symbol: '(formData.changed || "").length' }], placeholder: 'length=' })
  await openForm([field('same', 'TextInput', { placeholder: 'first' }), field('changed', 'TextInput', { placeholder: 'second' }), length])
  await type('first', 'kept')
  await type('second', 'gone')
  // Shows that "gone" has reached the record, so there is something to lose when the form opens
  // again.
  await page().findByText('length=4')
  // `new` now stands first, so the text must find its field by id and not by place. `changed`
  // keeps its id but is now a date, so its text is dropped and the length falls from 4 to 0.
  await openForm([
    field('new', 'TextInput'), field('same', 'TextInput', { placeholder: 'first' }), field('changed', 'DateTime', { format: 'yyyy-MM-dd' }),
    length,
  ])
  await waitFor(() => expect(page().getByPlaceholderText<HTMLInputElement>('first').value).toBe('kept'))
  page().getByText('请选择日期')
  await page().findByText('length=0')
})

test('options can load from another server, and scripts can change the request and read the answer', async () => {
  const asked: unknown[] = []
  let calls = 0
  sandbox.site('/stock', async (request, response) => {
    // Drops the connection of whichever request comes first, so one of the three fields fails and
    // the other two get an answer.
    if (!calls++) return response.destroy()
    asked.push([request.method, request.headers['x-page'], request.headers.authorization, await readBody(request)])
    // The null row tests both ways of reading: the rule leaves it out, while the script counts it
    // and shows "共2".
    response.end(JSON.stringify({ code: 0, rows: [{ label: '打印纸', id: 7 }, null] }))
  })
  // `missing()` throws after the handler has changed the page and the header, and both changes
  // must still be sent. The parameter without a name must not be.
  const http = {
    url: 'sandbox:/stock', method: 'post', params: [{ name: 'page', value: '1' }, { name: '', value: 'x' }],
    preHandler: 'function preHandler(ctx) { ctx.params.page = 2; ctx.headers["x-page"] = "2"; missing() }',
  }
  await openForm([
    choice('byRule', { http: { ...http, aftHandler: { rule: { source: 'data.rows', name: 'label', value: 'id' } } } }),
    choice('byScript', {
      http: { ...http, aftHandler: 'function aftHandler(rsp) { return [{ name: "共" + rsp.data.rows.length, value: rsp.statusCode }] }' },
    }),
    choice('none', { http: { ...http, aftHandler: { rule: { source: 'data.constructor' } } } }),
  ])
  await waitFor(() => dialogs().getByText(/^请求http数据源发生异常:\{"errMsg":/))
  await tap('重新加载选项')
  await waitFor(() => page().getByText('打印纸'))
  await waitFor(() => page().getByText('共2'))
  await waitFor(() => page().getByText('无选项😢，请检查设置'))
  // The undefined entry means that no authorization header goes to the other server.
  expect(asked[0]).toEqual(['POST', '2', undefined, { page: '2' }])
})

// The first request fails, so the reader sees the values as chosen, "2、1". After the reload the
// names follow the order of the options instead: value 1, then value 2.
test('a reader sees the names of the chosen options, and their values only if the names can\'t be loaded', async () => {
  let calls = 0
  sandbox.site('/stock', (_request, response) => {
    if (!calls++) return response.destroy()
    response.end(JSON.stringify([{ name: '打印纸', value: 1 }, { name: '订书机', value: 2 }]))
  })
  // With an empty rule, the answer itself is the list, and its entries are read by `name` and
  // `value`.
  const http = { url: 'sandbox:/stock', method: 'get', aftHandler: { rule: {} } }
  await openForm([choice('goods', { http, multiple: true }, 'R')], 'function doChange(form) { form.goods = [2, 1] }')
  await page().findByText('2、1')
  await tap('重新加载选项')
  await page().findByText('打印纸、订书机')
})
