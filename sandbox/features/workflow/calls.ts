import type { Calls } from '../../listen.ts'

const page = { pageNo: 'number', pageSize: 'number', code: 'text' } as const
const step = '/wflow/process/step'

export const calls: Calls = {
  'GET /wflow/process/task/todoList': { query: page },
  'GET /wflow/process/task/idoList': { query: page },
  'GET /wflow/process/mySubmitted': { query: page },
  'GET /wflow/process/ccMe': { query: page },
  'GET /wflow/process/instance/count': {},
  'GET /wflow/process/progress/:instanceId/:nodeId': {},
  'GET /wflow/process/task/settings/:taskId': {},
  'GET /wflow/process/task/recall/nodes': { query: { instanceId: 'id', taskId: 'id' } },
  'POST /wflow/process/task/handler': {
    body: {
      instanceId: 'id', taskId: 'id', comment: 'record', formData: 'record', signature: 'text', action: 'text', updateSign: 'flag',
      targetNode: 'id', targetUser: 'id', otherNodeUsers: 'record',
    },
  },
  'GET /wflow/model/list/byUser': {},
  'GET /wflow/model/sub/group/list': {},
  'GET /wflow/model/detail/:code': {},
  'POST /wflow/process/start/:processDefId': { body: { deptId: 'id', formData: 'record', processUsers: 'record' } },
  [`GET ${step}/leader/level`]: { query: { level: 'number', deptId: 'id', skipEmpty: 'flag' } },
  [`GET ${step}/leader/to/level`]: { query: { maxLevel: 'number', deptId: 'id', skipEmpty: 'flag' } },
  [`POST ${step}/userByRoles`]: { body: 'list' },
  [`POST ${step}/deptLeader`]: { body: 'list' },
  [`POST ${step}/deptUserByRoles`]: { body: { roleIds: 'list', deptIds: 'list' } },
  [`POST ${step}/conditions/resolve`]: { body: { processDfId: 'id', conditionNodeId: 'id', multiple: 'flag', context: 'record' } },
  'POST /wflow/res': { files: { file: 'any', isImg: 'flag', isSign: 'flag' } },
  'GET /wflow/res/:id': { query: { name: 'text', isSign: 'flag' } },
  'GET /oa/org/tree': { query: { deptId: 'id', type: 'text' } },
  'GET /oa/org/tree/user/search': { query: { userName: 'text' } },
  'GET /oa/org/user/:id/detail': {},
  'GET /oa/org/user/:id/dept': {},
  'GET /oa/org/user/agent': {},
  'PUT /oa/org/user/agent': { body: { timeRange: 'list', user: 'record' } },
  'DELETE /oa/org/user/agent': {},
}
