/*
 * Turns the tree of process nodes into the list of steps shown to the starter, and finds the first
 * step that still keeps the process from starting. `layOutProcess` follows the chain of children
 * and lets the entry in `stepsByType` describe each node, with requests to the server where people
 * or conditions are needed. Steps with branches call `layOutProcess` again for each branch, so the
 * result is nested like the process. Failures stay within their step, so the others still appear.
 * `findUnchosen` walks the same nested steps together with the people chosen so far.
 */
import { isUnanswered } from '@/api/failures'
import type { WflowOrgEntry } from './api/organisation'
import type { FormRecord } from './api/wflowForm'
import type * as processApi from './api/wflowProcess'
import type { AssigneeSettings, WflowProcessNode } from './api/wflowProcess'
import { asList } from '@/utils/shapes'

export interface WflowProcessStep {
  id: string
  type: string
  title: string
  desc: string
  users: WflowOrgEntry[]
  /** Present if the starter chooses the people of this step, or may add some. */
  choice?: { multiple: boolean, required: boolean }
  /** True if the app couldn't find out which branch follows, because the server didn't answer. */
  failed?: boolean
  branches?: { id: string, title: string, skipped: boolean, steps: WflowProcessStep[] }[]
  /** The id of the branch whose steps are visible. */
  active?: string
}

/** The keys are the ids of the steps. */
export type ProcessUsers = Record<string, WflowOrgEntry[]>

/**
 * An empty list in `chosen` counts as a choice, so the starter can remove everyone whom the
 * definition suggests. The suggested people return only if there is no entry at all.
 */
export const peopleOfStep = ({ id, users, choice }: WflowProcessStep, chosen: ProcessUsers) => choice ? chosen[id] ?? users : users

export interface StartDetails {
  processDefId: string
  starter: WflowOrgEntry
  deptId: string
  record: FormRecord
  api: typeof processApi
}

export async function layOutProcess(root: WflowProcessNode | null | undefined, start: StartDetails): Promise<WflowProcessStep[]> {
  const nodes: WflowProcessNode[] = []
  // Nodes of an unknown type give no step, but the loop still goes on to their children.
  // `Object.hasOwn` keeps a type such as "constructor" from finding an inherited function.
  for (let node = root; node?.type; node = node.children) if (Object.hasOwn(stepsByType, node.type)) nodes.push(node)
  // The steps are described at the same time, and `Promise.all` keeps them in the order of the
  // process. The details come last, so they can replace the title and the empty list of users.
  return Promise.all(nodes.map(async node => ({
    id: node.id, type: node.type, title: node.name ?? '', users: [], ...await describeStep(node, start),
  })))
}

async function describeStep(node: WflowProcessNode, start: StartDetails): Promise<Details> {
  try {
    // Without `await`, a rejected promise would leave the function before `catch` sees it, and a
    // single step would make the whole layout fail.
    return await stepsByType[node.type]({ ...node, props: node.props ?? {} }, start)
  } catch (error) {
    console.warn(`at wflow/processSteps: step "${node.id}" can't be described`, error)
    return { desc: '' }
  }
}

type Details = Pick<WflowProcessStep, 'desc'> & Partial<WflowProcessStep>
type DescribeStep = (node: WflowProcessNode, start: StartDetails) => Promise<Details> | Details

const stepsByType: Record<string, DescribeStep> = {
  ROOT: (_node, { starter }) => ({ desc: `${starter.name} 将发起本流程`, users: [starter] }),
  APPROVAL: ({ props }, start) => describeAssignees(props, start, '审批'),
  TASK: ({ props }, start) => describeAssignees(props, start, '办理'),
  CC: ({ props }) => ({
    desc: props?.shouldAdd ? '可添加抄送人' : '流程将会抄送到他们',
    users: asList(props?.assignedUser),
    choice: props?.shouldAdd ? { multiple: true, required: false } : undefined,
  }),
  SUBPROC: describeSubProcess,
  CONDITIONS: (node, start) => describeConditions(node, start, '只执行第一个满足条件的分支', false),
  INCLUSIVES: (node, start) => describeConditions(node, start, '满足条件的分支均会执行', true),
  // Asks the server nothing: without a list of taken branches, none is skipped.
  CONCURRENTS: async (node, start) => ({ desc: '所有分支都将同时执行', ...await layOutBranches(node, start) }),
}

type People = Promise<WflowOrgEntry[]> | WflowOrgEntry[]
const idsOf = (entries: unknown) => asList<{ id: string }>(entries).map(({ id }) => id)
const namesOf = (entries: unknown) => asList<{ name: string }>(entries).map(({ name }) => name).join()

/**
 * Gives the text and the people separately, so that a failed request costs only the people and the
 * text remains. Types without people leave out the second part.
 */
const assignees: Record<string, (settings: AssigneeSettings, start: StartDetails, verb: string) => [desc: string, people?: People]> = {
  ASSIGN_USER: ({ assignedUser }, _start, verb) => [`指定${verb}人`, asList(assignedUser)],
  ASSIGN_LEADER({ assignedDept, deptProp }, { api }, verb) {
    const deptIds = idsOf(assignedDept)
    if (deptProp?.type === 'ALL') return [`部门内所有人${verb}`, asList(assignedDept)]
    if (deptProp?.type !== 'ROLE') return [`部门负责人${verb}`, api.getLeaderByDepts(deptIds)]
    return [`部门内角色[${namesOf(deptProp.roles)}]${verb}`, api.getDeptUsersByRoles({ roleIds: idsOf(deptProp.roles), deptIds })]
  },
  SELF: (_settings, { starter }, verb) => [`发起人自己${verb}`, [starter]],
  SELF_SELECT: (_settings, _start, verb) => [`自选${verb}人`],
  // With "TOP", `maxLevel` is 0 whatever `endLevel` says.
  LEADER_TOP: ({ leaderTop = {} }, { api, deptId }, verb) => ['连续多级主管' + verb, api.getUserLeaders({
    maxLevel: leaderTop.endCondition === 'TOP' ? 0 : leaderTop.endLevel, deptId, skipEmpty: leaderTop.skipEmpty,
  })],
  // `Number` lets a level stored as the text "1" count as the first level too. If there is no such
  // leader, the list is empty.
  LEADER: ({ leader: { level = 1, skipEmpty } = {} }, { api, deptId }, verb) => [
    (Number(level) === 1 ? '直接主管' : `第${level}级主管`) + verb,
    api.getUserLeader({ level, deptId, skipEmpty }).then(user => user ? [user] : []),
  ],
  ROLE: ({ role }, { api }, verb) => [`由角色[${namesOf(role)}]${verb}`, api.getUsersByRoles(idsOf(role))],
  FORM_USER: ({ formUser = '' }, { record }, verb) => [`由表单字段内人员${verb}`, asList(record[formUser])],
  FORM_DEPT({ formDept = '' }, { api, record }, verb) {
    const deptIds = idsOf(record[formDept])
    // No request is sent while the form field is empty.
    return [`由表单部门内主管${verb}`, deptIds.length ? api.getLeaderByDepts(deptIds) : []]
  },
  OTHER_SELECT: (_settings, _start, verb) => [`由其他节点指定${verb}人`],
  REFUSE: () => ['流程此处将被自动驳回'],
}

async function describeAssignees(settings: AssigneeSettings = {}, start: StartDetails, verb: string): Promise<Details> {
  const { assignedType = '', selfSelect } = settings
  // An unknown type gives an empty text instead of an error, and inherited names such as
  // "constructor" count as unknown.
  if (!Object.hasOwn(assignees, assignedType)) return { desc: '' }
  const [desc, people = []] = assignees[assignedType](settings, start, verb)
  return {
    desc,
    // If this call fails, the app has already shown a message.
    users: await Promise.resolve(people).catch(() => []),
    choice: assignedType === 'SELF_SELECT' ? { multiple: Boolean(selfSelect?.multiple), required: true } : undefined,
  }
}

async function describeSubProcess({ name, props = {} }: WflowProcessNode, { starter, record, api }: StartDetails): Promise<Details> {
  const { type, value } = props.staterUser ?? {}
  // Takes the first person in the form field. While it is empty, the placeholder has a name but an
  // empty id, so it is shown like a person.
  const fromForm = () => asList<WflowOrgEntry>(record[String(value)])[0] ?? { id: '', name: '请选人' }
  // Apart from "ROOT" and "FORM", `value` is itself the person, not the id of a field.
  const fixedOrFromForm = () => type === 'FORM' ? fromForm() : value as WflowOrgEntry | undefined
  const subStarter = type === 'ROOT' ? starter : fixedOrFromForm()
  // If the list can't be loaded, no model is found and the step gets its general text.
  const groups = await api.listSubProcesses().catch(() => [])
  const models = groups.flatMap(({ items }) => items ?? [])
  const model = models.find(({ procCode }) => procCode === String(props.subProcCode))
  return {
    title: `${name} [由${subStarter?.name || '?'}发起]`,
    desc: model ? `调用子流程 [${model.procName}]` : '发起子流程',
    users: subStarter?.name ? [subStarter] : [],
  }
}

async function describeConditions(node: WflowProcessNode, start: StartDetails, desc: string, multiple: boolean): Promise<Details> {
  const { api, processDefId, record, deptId } = start
  try {
    // `deptId` comes after the record, so it wins over a form field with the same id.
    const taken = await api.getTrueConditions({
      processDfId: processDefId, conditionNodeId: node.id, multiple, context: { ...record, deptId },
    })
    return { desc, ...await layOutBranches(node, start, taken) }
  } catch (error) {
    // No branches are returned here. `failed` is set only if the server gave no answer, and then
    // `findUnchosen` stops at this step.
    return { desc: '条件解析异常，渲染失败😢', failed: isUnanswered(error) }
  }
}

/** `taken` has the ids of the branches that the process takes. Without `taken`, the process takes all branches. */
async function layOutBranches({ branchs }: WflowProcessNode, start: StartDetails, taken?: string[]) {
  const branches = await Promise.all(asList<WflowProcessNode>(branchs).map(async ({ id, name = '', children }) =>
    ({ id, title: name, skipped: taken ? !taken.includes(String(id)) : false, steps: await layOutProcess(children, start) })))
  // The last taken branch is active, so b3 if b1 and b3 are taken. If none is taken, or all are,
  // it is the first, and without branches it is undefined.
  return { branches, active: (taken && branches.findLast(({ skipped }) => !skipped) || branches[0])?.id }
}

interface Unchosen {
  id: string
  /** The branches that lead to this step. Each key is the id of a step, each value the id of one of its branches. */
  way: Record<string, string>
}

/**
 * Searches in the order of the process and enters a step's branches before going on to the next
 * step. Skipped branches are searched too, so their required people must also be chosen.
 */
export function findUnchosen(steps: WflowProcessStep[], chosen: ProcessUsers): Unchosen | undefined {
  for (const { id, choice, failed, branches = [] } of steps) {
    // An empty list of people counts as not chosen. Steps where people are optional never stop the
    // search.
    if (failed || (choice?.required && !chosen[id]?.length)) return { id, way: {} }
    for (const branch of branches) {
      const found = findUnchosen(branch.steps, chosen)
      // Each level adds its own step on the way back, so a step inside branch b2 of "one" gets the
      // way `{ one: 'b2' }`.
      if (found) return { ...found, way: { ...found.way, [id]: branch.id } }
    }
  }
}
