/** The steps that a process will take for what a form says so far, with the people in them. */
import { isUnanswered } from '@/api/request'
import type { WflowOrgEntry } from './api/organisation'
import type { FormRecord } from './api/wflowForm'
import type * as processApi from './api/wflowProcess'
import type { AssigneeSettings, WflowProcessNode } from './api/wflowProcess'
import { asList } from '@/utils/shapes'

export interface WflowProcessStep {
  id: string
  /** That of its node. */
  type: string
  title: string
  desc: string
  users: WflowOrgEntry[]
  /** The starter says who stands here, or adds to those that do. */
  choice?: { multiple: boolean, required: boolean }
  /** Nobody knows what follows: nobody has answered for its conditions. */
  failed?: boolean
  branches?: { id: string, title: string, skipped: boolean, steps: WflowProcessStep[] }[]
  /** The branch that is taken. */
  active?: string
}

/** Whom the starter has chosen, by the id of the step. */
export type ProcessUsers = Record<string, WflowOrgEntry[]>

/** Who stands in a step now. */
export const chosenIn = ({ id, users, choice }: WflowProcessStep, chosen: ProcessUsers) => choice ? chosen[id] ?? users : users

export interface Start {
  processDefId: string
  starter: WflowOrgEntry
  deptId: string
  record: FormRecord
  /** Who knows the organisation. */
  ask: typeof processApi
}

export async function layOutProcess(root: WflowProcessNode | null | undefined, start: Start): Promise<WflowProcessStep[]> {
  const nodes: WflowProcessNode[] = []
  for (let node = root; node?.type; node = node.children) if (Object.hasOwn(stepsByType, node.type)) nodes.push(node)
  return Promise.all(nodes.map(async node => ({
    id: node.id, type: node.type, title: node.name ?? '', users: [], ...await describe(node, start),
  })))
}

/** A step that is set up wrongly leaves the others alone. */
async function describe(node: WflowProcessNode, start: Start): Promise<Details> {
  try {
    return await stepsByType[node.type]({ ...node, props: node.props ?? {} }, start)
  } catch (error) {
    console.warn(`at wflow/processSteps: step "${node.id}" can't be told`, error)
    return { desc: '' }
  }
}

type Details = Pick<WflowProcessStep, 'desc'> & Partial<WflowProcessStep>
type Describe = (node: WflowProcessNode, start: Start) => Promise<Details> | Details

const stepsByType: Record<string, Describe> = {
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
  CONCURRENTS: async (node, start) => ({ desc: '所有分支都将同时执行', ...await layOutBranches(node, start) }),
}

type People = Promise<WflowOrgEntry[]> | WflowOrgEntry[]
const idsOf = (entries: unknown) => asList<{ id: string }>(entries).map(({ id }) => id)
const namesOf = (entries: unknown) => asList<{ name: string }>(entries).map(({ name }) => name).join()

/** What a step says and who stands in it, by how its people are found. */
const assignees: Record<string, (settings: AssigneeSettings, start: Start, verb: string) => [desc: string, people?: People]> = {
  ASSIGN_USER: ({ assignedUser }, _start, verb) => [`指定${verb}人`, asList(assignedUser)],
  ASSIGN_LEADER({ assignedDept, deptProp }, { ask }, verb) {
    const deptIds = idsOf(assignedDept)
    if (deptProp?.type === 'ALL') return [`部门内所有人${verb}`, asList(assignedDept)]
    if (deptProp?.type !== 'ROLE') return [`部门负责人${verb}`, ask.getLeaderByDepts(deptIds)]
    return [`部门内角色[${namesOf(deptProp.roles)}]${verb}`, ask.getDeptUsersByRoles({ roleIds: idsOf(deptProp.roles), deptIds })]
  },
  SELF: (_settings, { starter }, verb) => [`发起人自己${verb}`, [starter]],
  SELF_SELECT: (_settings, _start, verb) => [`自选${verb}人`],
  LEADER_TOP: ({ leaderTop = {} }, { ask, deptId }, verb) => ['连续多级主管' + verb, ask.getUserLeaders({
    maxLevel: leaderTop.endCondition === 'TOP' ? 0 : leaderTop.endLevel, deptId, skipEmpty: leaderTop.skipEmpty,
  })],
  LEADER: ({ leader: { level = 1, skipEmpty } = {} }, { ask, deptId }, verb) => [
    (Number(level) === 1 ? '直接主管' : `第${level}级主管`) + verb,
    ask.getUserLeader({ level, deptId, skipEmpty }).then(user => user ? [user] : []),
  ],
  ROLE: ({ role }, { ask }, verb) => [`由角色[${namesOf(role)}]${verb}`, ask.getUsersByRoles(idsOf(role))],
  FORM_USER: ({ formUser = '' }, { record }, verb) => [`由表单字段内人员${verb}`, asList(record[formUser])],
  FORM_DEPT({ formDept = '' }, { ask, record }, verb) {
    const deptIds = idsOf(record[formDept])
    return [`由表单部门内主管${verb}`, deptIds.length ? ask.getLeaderByDepts(deptIds) : []]
  },
  OTHER_SELECT: (_settings, _start, verb) => [`由其他节点指定${verb}人`],
  REFUSE: () => ['流程此处将被自动驳回'],
}

async function describeAssignees(settings: AssigneeSettings = {}, start: Start, verb: string): Promise<Details> {
  const { assignedType = '', selfSelect } = settings
  if (!Object.hasOwn(assignees, assignedType)) return { desc: '' }
  const [desc, people = []] = assignees[assignedType](settings, start, verb)
  return {
    desc,
    // The user has heard of a failed look-up; the other steps are known all the same.
    users: await Promise.resolve(people).catch(() => []),
    choice: assignedType === 'SELF_SELECT' ? { multiple: Boolean(selfSelect?.multiple), required: true } : undefined,
  }
}

async function describeSubProcess({ name, props = {} }: WflowProcessNode, { starter, record, ask }: Start): Promise<Details> {
  const { type, value } = props.staterUser ?? {}
  const own = type === 'ROOT'
    ? starter
    : type === 'FORM' ? asList<WflowOrgEntry>(record[String(value)])[0] ?? { id: '', name: '请选人' } : value as WflowOrgEntry | undefined
  const groups = await ask.listSubProcesses().catch(() => [])
  const models = groups.flatMap(({ items }) => items ?? [])
  const model = models.find(({ procCode }) => procCode === String(props.subProcCode))
  return {
    title: `${name} [由${own?.name || '?'}发起]`,
    desc: model ? `调用子流程 [${model.procName}]` : '发起子流程',
    users: own?.name ? [own] : [],
  }
}

async function describeConditions(node: WflowProcessNode, start: Start, desc: string, multiple: boolean): Promise<Details> {
  const { ask, processDefId, record, deptId } = start
  try {
    const taken = await ask.getTrueConditions({
      processDfId: processDefId, conditionNodeId: node.id, multiple, context: { ...record, deptId },
    })
    return { desc, ...await layOutBranches(node, start, taken) }
  } catch (error) {
    // A service that refuses to say it judges by itself once the process is started.
    return { desc: '条件解析异常，渲染失败😢', failed: isUnanswered(error) }
  }
}

/** Branches that aren't taken can be looked at all the same. */
async function layOutBranches({ branchs }: WflowProcessNode, start: Start, taken?: string[]) {
  const branches = await Promise.all(asList<WflowProcessNode>(branchs).map(async ({ id, name = '', children }) =>
    ({ id, title: name, skipped: taken ? !taken.includes(String(id)) : false, steps: await layOutProcess(children, start) })))
  return { branches, active: (taken && branches.findLast(({ skipped }) => !skipped) || branches[0])?.id }
}

interface Unchosen {
  id: string
  /** The branches that lead to it, by the id of the step that they leave. */
  way: Record<string, string>
}

/** The first step for which the starter still has to choose somebody, or of which nobody knows whether they have to. */
export function findUnchosen(steps: WflowProcessStep[], chosen: ProcessUsers): Unchosen | undefined {
  for (const { id, choice, failed, branches = [] } of steps) {
    if (failed || (choice?.required && !chosen[id]?.length)) return { id, way: {} }
    for (const branch of branches) {
      const found = findUnchosen(branch.steps, chosen)
      if (found) return { ...found, way: { ...found.way, [id]: branch.id } }
    }
  }
}
