/*
 * Holds a small fixed company and answers questions about it, both for the endpoints and for code
 * that needs leaders, holders of a role or deputies. Departments form a tree through `parentId`,
 * and colleagues list the departments they belong to. Lookups filter these tables and turn the
 * colleagues found into short entries, in an order that follows the tables or the ids given. The
 * tables stay as they are, while the deputy settings are kept per world and can be replaced or
 * deleted by their owner.
 */
import dayjs from 'dayjs'
import type { WflowAgentSetting, WflowOrgEntry, WflowUserDetail } from '../../../src/features/workflow/api/organisation.ts'
import { Refusal, type Sandbox } from '../../http.ts'
import { perWorld, type World } from '../../world.ts'
import { addStaffMenus } from '../../ground/mine.ts'

interface Dept {
  id: string
  name: string
  /** "0" means the company. */
  parentId: string
  /**
   * A colleague's id. The leader need not be a member: colleague 5 leads department 11 but is
   * listed only in 10 and 12.
   */
  leader: string
}

interface Colleague {
  id: string
  name: string
  woman: boolean
  /**
   * Ids of departments. The list is empty for the director, who stands above them all.
   */
  depts: string[]
  /**
   * Keys of `roleNames`, through which the detail call finds the names to show.
   */
  roles: string[]
  entryDate: string
  phone: string
}

const roleNames: Record<string, string> = {
  manager: '经理', finance: '财务', hr: '人事', service: '客服', housekeeping: '家政', engineer: '工程',
}
const depts = ([
  ['10', '服务运营部', '0', '5'], ['11', '家政组', '10', '5'], ['12', '客服组', '10', '202'],
  ['20', '工程维保部', '0', '203'], ['21', '水电组', '20', '204'], ['22', '园林组', '20', '203'],
  ['30', '综合管理部', '0', '206'], ['31', '财务组', '30', '7'], ['32', '人事行政组', '30', '206'],
] as const).map(([id, name, parentId, leader]): Dept => ({ id, name, parentId, leader }))
const director = '201'

/** Some colleagues also have an account in the app, with the same id. */
const colleagues = ([
  ['201', '沈航', '0', [], 'manager', '2016-03-01'], ['5', '刘管家', '0', ['10', '12'], 'manager,service', '2018-06-11'],
  ['6', '孙阿姨', '1', ['11'], 'housekeeping', '2021-09-01'], ['208', '郑秀兰', '1', ['11'], 'housekeeping', '2022-02-14'],
  ['202', '方敏', '1', ['12'], 'service', '2019-04-08'], ['209', '宋佳', '1', ['12'], 'service', '2023-07-03'],
  ['203', '梁国强', '0', ['20', '22'], 'manager,engineer', '2017-10-16'], ['204', '吴建军', '0', ['21'], 'engineer', '2020-05-06'],
  ['205', '马腾', '0', ['21'], 'engineer', '2024-03-18'], ['206', '周岚', '1', ['30', '32'], 'manager,hr', '2017-01-09'],
  ['7', '何收银', '1', ['31'], 'finance', '2020-11-02'], ['207', '蒋文', '0', ['31'], 'finance', '2021-12-20'],
] as const).map(([id, name, sex, deptIds, roles, entryDate]): Colleague => ({
  id, name, woman: sex === '1', depts: [...deptIds], roles: roles.split(','), entryDate, phone: `1390571${id.padStart(4, '0')}`,
}))

export const colleagueOf = (id: string) => colleagues.find(colleague => colleague.id === id)
const toEntry = ({ id, name }: Colleague): WflowOrgEntry => ({ id, name, avatar: '', type: 'user' })
/**
 * Gives a list with one entry or none, so that `flatMap` drops ids that belong to no colleague.
 */
const entryOf = (id: string) => colleagues.filter(colleague => colleague.id === id).map(toEntry)
const findDept = (id: string) => depts.find(dept => dept.id === id)

/** Lists the leaders of the department and of all levels above, without the user. */
export function leadersOf(deptId: string, userId: string) {
  const ids: string[] = []
  // The climb ends at "0", because no department has that id. A loop in the `parentId` values
  // would keep it running forever.
  for (let dept = findDept(deptId); dept; dept = findDept(dept.parentId)) ids.push(dept.leader)
  // The set drops repeated leaders but keeps the lowest level first, which matters because callers
  // use the position as the level. Department 22 gives 203, 203 and 201, so the result is 203,
  // 201. An unknown department leaves only the director.
  return [...new Set([...ids, director])].filter(id => id !== userId).flatMap(entryOf)
}
/**
 * Unlike `leadersOf`, this looks at the given departments only and doesn't add the director.
 * Unknown departments contribute nothing.
 */
export const leadersOfDepts = (ids: string[]) => [...new Set(ids.flatMap(id => findDept(id)?.leader ?? []))].flatMap(entryOf)
/**
 * One matching role and one matching department are enough. Without `deptIds` the whole company is
 * searched, but an empty list matches nobody. Departments below the given ones don't count.
 */
export const colleaguesWithRoles = (roleIds: string[], deptIds?: string[]) =>
  colleagues.filter(({ roles }) => roles.some(role => roleIds.includes(role)))
    .filter(({ depts }) => !deptIds || depts.some(dept => deptIds.includes(dept))).map(toEntry)
const membersOf = (deptId: string) => colleagues.filter(({ depts }) => depts.includes(deptId)).map(toEntry)
/**
 * Goes down through all levels. A colleague appears once for each department they belong to: for
 * department 10, colleague 5 comes from 10 itself and again from 12.
 */
export const peopleIn = (deptId: string): WflowOrgEntry[] =>
  [...membersOf(deptId), ...depts.filter(({ parentId }) => parentId === deptId).flatMap(({ id }) => peopleIn(id))]

/** The keys are the ids of the absent colleagues. */
const agentsOf = perWorld(() => new Map<string, WflowAgentSetting>())

/**
 * Returns the user unless a deputy is set and the current time lies in the period, both ends
 * included.
 */
export function deputyOf(world: World, user: WflowOrgEntry) {
  const { timeRange = [], user: deputy } = agentsOf(world).get(user.id) ?? {}
  // In this format the order of the text is the order in time, so strings can be compared
  // directly. The stored period has to use the same format.
  const now = dayjs().format('YYYY-MM-DD HH:mm:ss')
  return deputy && timeRange[0] <= now && now <= timeRange[1] ? deputy : user
}

export function organisation({ world, get, put, delete: remove }: Sandbox) {
  const agents = agentsOf(world)
  for (const role of ['property', 'housekeeping', 'cashier'] as const) {
    addStaffMenus(world, role, [
      ['发起流程', 'note-pencil', '/wflow/submit/submit'],
      ['工作区', 'tray', '/wflow/workspace/workspace'],
      ['通讯录', 'address-book', '/wflow/contacts/contacts'],
      ['审批代理', 'handshake', '/wflow/my/UserAgent'],
    ])
  }

  get('/oa/org/tree', ({ user, query: { deptId, type } }): WflowOrgEntry[] => {
    if (!user || type === 'role') return Object.entries(roleNames).map(([id, name]) => ({ id, name, type: 'role' }))
    // The company level "0" has no row, so the director counts as its leader. The next line lists
    // the director there, since no department has them as a member.
    const leader = findDept(deptId)?.leader ?? director
    const people = deptId === '0' ? entryOf(director) : membersOf(deptId)
    return [
      ...depts.filter(({ parentId }) => parentId === deptId).map(({ id, name }) => ({ id, name, type: 'dept' })),
      ...type === 'dept' ? [] : people.map(person => ({ ...person, isLeader: person.id === leader })),
    ]
  })
  // An empty name is part of every name, so it lists everyone.
  get('/oa/org/tree/user/search', ({ user, query }) =>
    user && colleagues.filter(({ name }) => name.includes(query.userName)).map(toEntry))
  get('/oa/org/user/:id/detail', ({ user, params }): WflowUserDetail => {
    const found = user && colleagueOf(params.id)
    if (!found) throw new Refusal('人员不存在')
    const { name, woman, roles, entryDate, phone } = found
    // `sex` is true for men. The `!` relies on the departments of each colleague being in the
    // table.
    return {
      username: name, avatar: '', roles: roles.map(role => roleNames[role]), entryDate, sex: !woman, phone,
      depts: found.depts.map(id => findDept(id)!.name),
    }
  })
  // A user who is no colleague gets an empty list, not a refusal.
  get('/oa/org/user/:id/dept', ({ user }) => (colleagueOf(user.userId)?.depts ?? []).map(id => ({ id, name: findDept(id)!.name })))

  get('/oa/org/user/agent', ({ user }) => agents.get(user.userId) ?? null)
  put('/oa/org/user/agent', ({ user, body: { timeRange, user: deputy } }) => {
    if (!colleagueOf(deputy?.id)) throw new Refusal('代理人不存在')
    if (deputy.id === user.userId) throw new Refusal('不能设置自己为代理人')
    // The negation also refuses a missing period, because comparing undefined with undefined gives
    // false. Equal start and end are refused as well.
    if (!(timeRange?.[0] < timeRange?.[1])) throw new Refusal('代理时间段不正确')
    // Each user has one setting, so a new one replaces the old. `deputyOf` reads the same map.
    agents.set(user.userId, { timeRange, user: deputy })
  })
  remove('/oa/org/user/agent', ({ user }) => void agents.delete(user.userId))
}
