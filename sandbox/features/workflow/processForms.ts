/*
 * Supplies the forms of the sandbox, each with its fields, and the tree of steps that a process
 * follows. Small builders make fields, nodes and branches, the `models` list combines them, and
 * the grouped menu refers to models by their code. Other helpers find a model, flatten its tree
 * and choose branches from the values in a form; the endpoint that resolves conditions uses all
 * three in turn. Fields and nodes refer to each other by id as plain text, so renaming one means
 * changing the rules, conditions, scripts and `chooses` lists that mention it.
 */
import type {
  FormRecord, WflowConditionGroup, WflowFormEntry, WflowFormGroup, WflowFormItem, WflowModelDetail,
} from '../../../src/features/workflow/api/wflowForm.ts'
import type { WflowProcessNode } from '../../../src/features/workflow/api/wflowProcess.ts'
import { isConditionTrue } from '../../../src/features/workflow/conditions.ts'
import { Refusal, type Sandbox } from '../../http.ts'
import { sendPage } from '../../sites/webPage.ts'
import { leadersOf, leadersOfDepts, colleaguesWithRoles } from './organisation.ts'

/**
 * A model has two keys, such as 'leave' and 'leave:3'. The menu uses the short one to find the
 * long one.
 */
export type Model = WflowModelDetail & { code: string, processDefName: string }

/**
 * A field is editable ('E') unless another `perm` is given. Fields that start with 'H' stay hidden
 * until a rule of the form reveals them.
 */
const field = (
  id: string, name: string, title: string, props: WflowFormItem['props'] = {}, perm: WflowFormItem['perm'] = 'E',
): WflowFormItem => ({ id, name, title, perm, props })
/**
 * Some fields use this very object as their `props`, so changing the props of one field in place
 * would change the others too. Spread it into a new object to add something.
 */
const must = { required: true }

/**
 * Turns a flat list into nested `children`: the steps a, b, c become a with child b, which has
 * child c. Nodes that have a successor are copied, so shared nodes such as `start` and `leader`
 * can stand in several models. The list must not be empty, and a step's own `children` would be
 * overwritten, which is why branching nodes keep their branches in `branchs`.
 */
const chain = ([first, ...others]: WflowProcessNode[]): WflowProcessNode => others.length ? { ...first, children: chain(others) } : first
const node = (id: string, type: string, name: string, props: WflowProcessNode['props'] = {}): WflowProcessNode =>
  ({ id, type, name, props })
const start = node('root', 'ROOT', '发起人')
/**
 * The id has to be unique only within one model, since nodes are looked up inside the model of
 * their process.
 */
const leader = node('leader', 'APPROVAL', '主管审批', { assignedType: 'LEADER', leader: { level: 1, skipEmpty: true } })
/**
 * Ids and names are repeated from the table in organisation.ts and must agree with it.
 */
const [keeper, cashier, hr] = [['5', '刘管家'], ['7', '何收银'], ['206', '周岚']].map(([id, name]) => ({ id, name, type: 'user' }))

/**
 * The rest parameter makes `compareVal` a list even for a single value: 3 becomes [3].
 */
const condition = (field: string, fieldType: string, compare: string, ...compareVal: unknown[]): WflowConditionGroup =>
  ({ condition: { field, fieldType, compare, fixed: true, compareVal } })
/** If no condition is true, the process takes the branch without a condition. */
const branch = (id: string, name: string, steps: WflowProcessNode[], when?: WflowConditionGroup): WflowProcessNode =>
  ({ id, type: 'CONDITION', name, props: { when }, children: steps.length ? chain(steps) : undefined })

/**
 * Both outcomes are written out, so a field disappears again when its condition stops being true.
 * In the leave form, 3 days reveal `deputy`, and a change to 2 hides it. The targets should start
 * with 'H' to match the state before anything is entered.
 */
const showWhen = (when: WflowConditionGroup, ...targets: string[]) =>
  ({ condition: when, action: { with: [{ type: 'ENABLE' as const, targets }], other: [{ type: 'HIDE' as const, targets }] } })

// The server sends these functions as text, and the app runs them in the form.
const weeklyHours = `function execute(form) {
  var times = (form.shift || []).map(function (time) { return time.split(':')[0] * 60 + Number(time.split(':')[1]) })
  return times.length ? (form.days || []).length * ((times[1] - times[0] + 1440) % 1440) / 60 : 0
}`
/**
 * Rows of 3 × 20 and 1 × 50 give 110, and a form without rows gives 0. The names in this text are
 * the ids of the purchase form's table and columns, which the type checker can't compare.
 */
const sumOfRows = `function execute(form) {
  return (form.rows || []).reduce(function (sum, row) { return sum + row.count * row.price }, 0)
}`
/**
 * `perm` is set in both cases, so removing the weekend days hides the field again. 周一 alone gives
 * 'H', and adding 周六 gives 'E'.
 */
const weekendNeedsBonus = `function doChange(form, fields) {
  var days = form.days || []
  fields.get('bonus').perm = days.indexOf('周六') < 0 && days.indexOf('周日') < 0 ? 'H' : 'E'
}`

/**
 * Steps after a branching node are its `children`, while alternatives stand in `branchs`, so both
 * ways through 'size' lead to 'pay'. The two limits differ: an expense of exactly 1000 skips the
 * finance review, but a purchase of exactly 5000 takes the longer way. The expense limit also
 * stands in the form rule for `largeReason`, so change both together. In the duty form, a shift
 * from 22:00 to 06:00 counts as (360 − 1320 + 1440) % 1440 = 480 minutes, so five days make 40
 * hours.
 */
const models: Model[] = [
  {
    code: 'leave', processDefId: 'leave:3', processDefName: '请假申请',
    formItems: [
      field('kind', 'SelectInput', '请假类型', { ...must, expanding: true, options: ['年假', '事假', '病假', '调休'] }),
      field('span', 'DateTimeRange', '请假时间', { ...must, format: 'yyyy-MM-dd HH:mm' }),
      field('days', 'NumberInput', '请假天数', { ...must, precision: 1, placeholder: '半天请填 0.5' }),
      field('reason', 'TextareaInput', '请假事由', { ...must, placeholder: '请说明请假原因' }),
      field('proof', 'ImageUpload', '病假证明', { ...must, maxNumber: 3, maxSize: 10, placeholder: '医院开具的证明' }, 'H'),
      field('deputy', 'UserPicker', '工作交接人', { ...must, placeholder: '三天及以上请选择交接人' }, 'H'),
    ],
    formConfig: {
      ruleType: 'SIMPLE',
      rules: [
        showWhen(condition('kind', 'SelectInput', 'EQ', '病假'), 'proof'),
        showWhen(condition('days', 'NumberInput', 'GT_EQ', 3), 'deputy'),
      ],
    },
    process: chain([start, leader, node('copy', 'CC', '抄送人事', { shouldAdd: true, assignedUser: [hr] })]),
  },
  {
    code: 'duty', processDefId: 'duty:1', processDefName: '值班安排',
    formItems: [
      field('month', 'DateTime', '值班月份', { ...must, format: 'yyyy-MM' }),
      field('days', 'MultipleSelect', '值班日', { ...must, expanding: true, options: ['周一', '周二', '周三', '周四', '周五', '周六', '周日'] }),
      field('shift', 'TimeRangePicker', '值班时段', must),
      field('handover', 'TimePicker', '交接时间'),
      field('areas', 'MultipleSelect', '巡查区域', { options: ['门岗', '地下车库', '配电房', '电梯机房', '儿童乐园'] }),
      field('people', 'UserPicker', '值班人员', { ...must, multiple: true }),
      field('hours', 'CalcFormula', '每周时长', { isPlus: true, jsCode: weeklyHours, precision: 1, placeholder: '合计（小时）：' }),
      field('bonus', 'SelectPlus', '周末补偿', {
        ...must, fixed: true, expanding: true, options: [{ name: '调休', value: '调休' }, { name: '加班工资', value: '加班工资' }],
      }, 'H'),
    ],
    formConfig: { ruleType: 'JS', ruleJs: weekendNeedsBonus },
    process: chain([start, leader, node('copy', 'CC', '抄送', { shouldAdd: true })]),
  },
  {
    code: 'trip', processDefId: 'trip:1', processDefName: '外出申请',
    formItems: [
      field('region', 'Provinces', '目的地区', must),
      field('place', 'Location', '外出地点', { ...must, placeholder: '请在地图上选择要去的地方' }),
      field('span', 'DateTimeRange', '外出时间', { ...must, format: 'yyyy-MM-dd HH:mm' }),
      field('reason', 'TextareaInput', '外出事由', { ...must, placeholder: '例如：到建材市场挑选地砖' }),
      field('links', 'ProcessIndex', '关联流程', { placeholder: '关联请假或采购流程' }),
      field('rules', 'WebIframe', '外出须知', { url: 'sandbox:/company/trips', height: 260 }),
    ],
    process: chain([start, leader]),
  },
  {
    code: 'expense', processDefId: 'expense:5', processDefName: '费用报销',
    formItems: [
      field('hint', 'Description', '填写说明', { placeholder: '票据请在费用发生后 30 天内提交；超过 1000 元需要财务复核。' }),
      field('kind', 'SelectInput', '费用类别', { ...must, options: ['交通', '餐饮', '办公用品', '客户接待', '其他'] }),
      field('date', 'DateTime', '发生日期', { ...must, format: 'yyyy-MM-dd' }),
      field('amount', 'AmountInput', '报销金额（元）', { ...must, precision: 2, showChinese: true }),
      field('purpose', 'TextInput', '费用用途', { ...must, placeholder: '例如：客户上门拜访' }),
      field('largeReason', 'TextareaInput', '大额说明', { ...must, placeholder: '超过 1000 元请说明原因' }, 'H'),
      field('bills', 'FileUpload', '票据附件', { maxNumber: 5, maxSize: 10, multiple: true }),
      field('sign', 'SignPanel', '报销人签字', must),
    ],
    formConfig: { ruleType: 'SIMPLE', rules: [showWhen(condition('amount', 'AmountInput', 'GT', 1000), 'largeReason')] },
    process: chain([start, leader, {
      ...node('size', 'CONDITIONS', '按金额'),
      branchs: [
        branch('large', '超过1000元', [
          node('review', 'APPROVAL', '财务复核', {
            assignedType: 'ROLE', role: [{ id: 'finance', name: '财务' }], mode: 'OR', sign: true, chooses: ['pay'],
          }),
        ], condition('amount', 'AmountInput', 'GT', 1000)),
        branch('small', '1000元以内', []),
      ],
    }, node('pay', 'TASK', '出纳付款', { assignedType: 'ASSIGN_USER', assignedUser: [cashier] })]),
  },
  {
    code: 'purchase', processDefId: 'purchase:2', processDefName: '采购申请',
    formItems: [
      field('rows', 'TableList', '采购明细', {
        ...must, maxSize: 20, columns: [
          field('goods', 'TextInput', '物品', { ...must, placeholder: '名称与型号' }),
          field('count', 'NumberInput', '数量', must),
          field('price', 'AmountInput', '单价（元）', { ...must, precision: 2 }),
        ],
      }),
      field('total', 'CalcFormula', '预计总价', { isPlus: true, jsCode: sumOfRows, precision: 2, placeholder: '¥' }),
      field('supplier', 'SelectPlus', '供应商', {
        http: { url: 'sandbox:/suppliers', method: 'GET', aftHandler: { rule: { source: 'data.rows', name: 'label', value: 'label' } } },
      }),
      field('until', 'DateTime', '期望到货日期', { format: 'yyyy-MM-dd' }),
      field('for', 'DeptPicker', '使用部门', must),
      field('urgent', 'Score', '紧急程度', { max: 5, showScore: true }),
      field('reason', 'TextareaInput', '采购理由', must),
    ],
    process: chain([start, {
      ...node('price', 'CONDITIONS', '按总价'),
      branchs: [
        branch('high', '5000元及以上', [
          node('head', 'APPROVAL', '使用部门主管', { assignedType: 'FORM_DEPT', formDept: 'for' }),
          {
            ...node('both', 'CONCURRENTS', '会签'),
            branchs: [
              {
                id: 'money', type: 'CONCURRENT', name: '财务',
                children: node('budget', 'APPROVAL', '预算审核', { assignedType: 'ASSIGN_USER', assignedUser: [cashier], sign: true }),
              },
              {
                id: 'people', type: 'CONCURRENT', name: '行政',
                children: node('store', 'APPROVAL', '库存确认', { assignedType: 'ASSIGN_USER', assignedUser: [keeper] }),
              },
            ],
          },
        ], condition('total', 'CalcFormula', 'GT_EQ', 5000)),
        branch('low', '5000元以下', [leader]),
      ],
    }, node('buyer', 'TASK', '采购办理', { assignedType: 'SELF_SELECT', selfSelect: { multiple: false } })]),
  },
]

/**
 * `logo` is JSON text, not an object. A code without a model, such as 'overtime', still gets its
 * entry through the fallback for `processDefId`.
 */
const entry = (formId: string, formName: string, icon: string, background: string): WflowFormEntry => ({
  formId, formName, logo: JSON.stringify({ icon, background }),
  processDefId: models.find(({ code }) => code === formId)?.processDefId ?? '',
})
const groups: WflowFormGroup[] = [
  {
    id: '1', name: '考勤与人事',
    items: [
      entry('leave', '请假申请', 'calendar', '#4c87f3'), entry('duty', '值班安排', 'people', '#36a3f7'),
      entry('trip', '外出申请', 'travel', '#ff8705'), entry('overtime', '加班申请', 'clock', '#7b61ff'),
    ],
  },
  {
    id: '2', name: '财务与采购',
    items: [entry('expense', '费用报销', 'receipt', '#ff8705'), entry('purchase', '采购申请', 'shopping-cart', '#36c67d')],
  },
  { id: '3', name: '其他', items: [] },
]

/**
 * Accepts either key of a model. The result is undefined if neither matches, so callers have to
 * handle that.
 */
export const findModel = (id: string) => models.find(({ code, processDefId }) => code === id || processDefId === id)

/**
 * Lists a node, then everything in its branches, then the steps that follow. The expense model
 * gives root, leader, size, large, review, small, pay. Branches are included whether or not a
 * process takes them, and a missing node gives an empty list.
 */
export const allNodes = (node?: WflowProcessNode | null): WflowProcessNode[] =>
  node ? [node, ...(node.branchs ?? []).flatMap(allNodes), ...allNodes(node.children)] : []

/**
 * Chooses the branches for the values in `record`. With the node 'size', an amount of 1500 takes
 * 'large'; 800 meets no condition and takes 'small'.
 */
export function takenBranches({ type, branchs = [] }: WflowProcessNode, record: FormRecord) {
  // Concurrent branches all run, so their conditions are not looked at.
  if (type === 'CONCURRENTS') return branchs
  // A branch without a condition is left out here, so that it can't win over one whose condition
  // is true.
  const matching = branchs.filter(({ props }) => props?.when && isConditionTrue(props.when as WflowConditionGroup, record))
  // At most one branch serves as the fallback. If there is none, the result is empty.
  if (!matching.length) return branchs.filter(({ props }) => !props?.when).slice(0, 1)
  // Except for 'INCLUSIVES', the order of the branches is their priority, because only the first
  // match counts.
  return type === 'INCLUSIVES' ? matching : matching.slice(0, 1)
}

/**
 * These texts are put into the page as HTML, so characters such as `<` would have to be written as
 * entities.
 */
const tripRules = [
  ['出发前', '至少提前半天提交申请，主管同意后再出发；当天急事请先电话说明。'],
  ['在途中', '保持手机畅通，改变去处时在本流程下评论。'],
  ['回来后', '一周内提交费用报销，并关联这份申请；公交、地铁实报实销。'],
]

export function processForms({ get, post, site }: Sandbox) {
  // The `rules` field of the trip form shows this page, so the path must agree with the field's
  // `url`.
  site('/company/trips', (_request, response) => sendPage(response, '外出须知', tripRules.map(([title, text]) =>
    `<section class="card"><strong>${title}</strong><br><small>${text}</small></section>`).join('')))

  // If nobody is signed in, reading `user` throws an error, and the call is refused.
  get('/wflow/model/list/byUser', ({ user }) => user && groups)
  get('/wflow/model/sub/group/list', () => [])
  get('/wflow/model/detail/:code', ({ user, params }) => {
    const model = user && findModel(params.code)
    if (!model) throw new Refusal('表单不存在')
    return model
  })

  const step = '/wflow/process/step'
  // Levels count from 1, starting with the nearest leader other than the user. For user 204 in
  // department 21, level 1 is 203, level 2 is 201 and level 3 gives null.
  get(`${step}/leader/level`, ({ user, query }) => leadersOf(query.deptId, user.userId)[Number(query.level) - 1] ?? null)
  // If `maxLevel` is missing or 0, `|| undefined` makes `slice` return all levels. With NaN or 0
  // as the end, it would return none.
  get(`${step}/leader/to/level`, ({ user, query }) =>
    leadersOf(query.deptId, user.userId).slice(0, Number(query.maxLevel) || undefined))
  // The body itself is the list of role ids. The user is not left out of the result, unlike in the
  // two calls above.
  post(`${step}/userByRoles`, ({ user, body }) => user && colleaguesWithRoles(body))
  post(`${step}/deptLeader`, ({ user, body }) => user && leadersOfDepts(body))
  // A colleague needs both a matching role and a matching department.
  post(`${step}/deptUserByRoles`, ({ user, body }) => user && colleaguesWithRoles(body.roleIds, body.deptIds))
  post(`${step}/conditions/resolve`, ({ user, body: { processDfId, conditionNodeId, context } }) => {
    // `conditionNodeId` is the node that holds the branches, not one of the branches. Flattening
    // the tree also finds nodes nested in other branches. An unknown model gives an empty list and
    // so ends in the same refusal.
    const branching = user && allNodes(findModel(processDfId)?.process).find(({ id }) => id === conditionNodeId)
    if (!branching) throw new Refusal('流程节点不存在')
    // The answer holds the ids of branches, for example ['large'], not the steps inside them.
    return takenBranches(branching, context).map(({ id }) => id)
  })
}
