/*
 * Declares the endpoints for approval tasks, form models, the choice of approvers, uploaded files
 * and the organisation. Each key is a method and a path, and its value gives the kinds of the
 * input fields and the names of the answer's fields. Several answers are put together from shared
 * text fragments, so adding a name to a fragment changes each endpoint that uses it.
 */
import type { Calls } from '../../callSpec.ts'

/**
 * Without `as const`, the kinds would widen to plain `string`.
 */
const page = { pageNo: 'number', pageSize: 'number', code: 'text' } as const
/**
 * processForms.ts builds its paths from an equal constant, so change both together.
 */
const step = '/wflow/process/step'

/**
 * Answer names are a flat list without nesting. `user ${person}` therefore names the object and,
 * right after it, the fields inside it.
 */
const person = 'id name avatar'
/**
 * `records` and `total` belong to the page around the entries, the other names to the entries or
 * to objects inside them.
 */
const entry = `records total instanceId nodeId processDefName owner|staterUser id name avatar createTime|startTime formAbstracts type
  value finishTime isFuture`
/** The decision is in `result` or in `taskResult`, depending on the server's version. */
const task = `${entry} result|taskResult`
/**
 * Unlike `task`, this has no second name for the decision.
 */
const process = `${entry} result`

/**
 * Parameter names in a path may differ from those in the handlers: `:instanceId` of the progress
 * call is `:id` in processTasks.ts. The position in the path is what has to agree.
 */
export const calls: Calls = {
  'GET /wflow/process/task/todoList': { query: page, answer: task },
  'GET /wflow/process/task/idoList': { query: page, answer: task },
  'GET /wflow/process/mySubmitted': { query: page, answer: process },
  'GET /wflow/process/ccMe': { query: page, answer: process },
  'GET /wflow/process/instance/count': { answer: 'todo mySubmited cc' },
  'GET /wflow/process/progress/:instanceId/:nodeId': {
    answer: `instanceId processDefName staterUser ${person} status result finishTime formItems formConfig formData progress nodeId nodeType
      user startTime comment text attachments url isImage createTime signature taskId approvalMode isFuture operationPerm agree refuse
      complete transfer recall afterAdd show alisa externSetting enableCancel`,
  },
  'GET /wflow/process/task/settings/:taskId': { answer: `enableSign chooseUsers nodeId nodeName user ${person}` },
  'GET /wflow/process/task/recall/nodes': { query: { instanceId: 'id', taskId: 'id' }, answer: 'nodeId nodeName' },
  'POST /wflow/process/task/handler': {
    body: {
      instanceId: 'id', taskId: 'id', comment: 'record', formData: 'record', signature: 'text', action: 'text', updateSign: 'flag',
      targetNode: 'id', targetUser: 'id', otherNodeUsers: 'record',
    },
  },
  'GET /wflow/model/list/byUser': { answer: 'id name items formId formName logo processDefId' },
  'GET /wflow/model/sub/group/list': { answer: 'items procCode procName' },
  'GET /wflow/model/detail/:code': { answer: 'processDefId formItems process formConfig' },
  'POST /wflow/process/start/:processDefId': { body: { deptId: 'id', formData: 'record', processUsers: 'record' } },
  [`GET ${step}/leader/level`]: { query: { level: 'number', deptId: 'id', skipEmpty: 'flag' }, answer: person },
  [`GET ${step}/leader/to/level`]: { query: { maxLevel: 'number', deptId: 'id', skipEmpty: 'flag' }, answer: person },
  [`POST ${step}/userByRoles`]: { body: 'list', answer: person },
  [`POST ${step}/deptLeader`]: { body: 'list', answer: person },
  [`POST ${step}/deptUserByRoles`]: { body: { roleIds: 'list', deptIds: 'list' }, answer: person },
  [`POST ${step}/conditions/resolve`]: { body: { processDfId: 'id', conditionNodeId: 'id', multiple: 'flag', context: 'record' } },
  'POST /wflow/res': { files: { file: 'any', isImg: 'flag', isSign: 'flag' } },
  'GET /wflow/res/:id': { query: { name: 'text', isSign: 'flag' } },
  'GET /oa/org/tree': { query: { deptId: 'id', type: 'text' }, answer: `${person} type isLeader` },
  'GET /oa/org/tree/user/search': { query: { userName: 'text' }, answer: `${person} type` },
  'GET /oa/org/user/:id/detail': { answer: 'username avatar roles entryDate sex phone depts' },
  'GET /oa/org/user/:id/dept': { answer: 'id name' },
  'GET /oa/org/user/agent': { answer: `timeRange user ${person} type` },
  'PUT /oa/org/user/agent': { body: { timeRange: 'list', user: 'record' } },
  'DELETE /oa/org/user/agent': {},
}
