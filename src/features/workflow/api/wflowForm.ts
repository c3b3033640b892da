/** When a user sends a form, a process starts. */
import type { WflowOrgEntry } from './organisation'
import { path, request, requestList, requestRecord } from '@/api/request'
import type { WflowProcessNode } from './wflowProcess'
import { readDesign } from '../designed'
import type { fieldPerms } from '../rules'

export type FieldPerm = (typeof fieldPerms)[keyof typeof fieldPerms]

/** The field's value is in the form's record, under the field's id. */
export interface WflowFormItem {
  id: string
  /** The type of the field. */
  name: string
  title: string
  perm: FieldPerm
  props?: {
    required?: boolean
    /** The fields inside a "SpanLayout". */
    items?: WflowFormItem[]
    /** The columns of a "TableList". */
    columns?: WflowFormItem[]
    [setting: string]: unknown
  }
}

export type FormRecord = Record<string, unknown>

export interface WflowCondition {
  field: string
  fieldType: string
  compare: string
  /** True if `compareVal` is a value. If false, `compareVal` is a list with the id of the field to compare with. */
  fixed: boolean
  compareVal: unknown
}

/** If `logic` is true, all conditions must be met. Otherwise, one is enough. */
export interface WflowConditionGroup {
  logic?: boolean
  children?: WflowConditionGroup[]
  condition?: WflowCondition
}

export interface WflowRuleAction {
  type: 'SHOW' | 'HIDE' | 'DISABLE' | 'ENABLE' | 'UPDATE'
  targets: string[]
  value?: unknown
}

export interface WflowFormRule {
  condition: WflowConditionGroup
  /** The actions in `with` run if the condition is true, those in `other` if it is false. */
  action: { with?: WflowRuleAction[], other?: WflowRuleAction[] }
}

export interface WflowFormConfig {
  /** With "SIMPLE" the rules in `rules` apply. With any other type the script in `ruleJs` applies. */
  ruleType?: string
  rules?: WflowFormRule[]
  ruleJs?: string
}

export interface WflowFormEntry {
  formId: string
  formName?: string
  /** JSON text with the name of the icon and the colour behind it. */
  logo?: string
  /** Missing until the form's process has been published. */
  processDefId?: string
}

/** The app doesn't show the group with this id. */
export const hiddenGroup = '0'

export interface WflowFormGroup {
  id: string
  name: string
  items?: WflowFormEntry[]
}

export interface WflowModelDetail {
  processDefId: string
  processDefName?: string
  formItems: WflowFormItem[]
  formConfig?: WflowFormConfig
  process: WflowProcessNode
}

interface WflowStartRequest {
  deptId: string
  formData: FormRecord
  /** The people chosen for each step. The keys are the ids of the steps. */
  processUsers: Record<string, WflowOrgEntry[]>
}

export const listForms = () => requestList<WflowFormGroup>({ url: '/wflow/model/list/byUser', showErrorToast: false })
export const getFormModel = async (code: string) =>
  readDesign(await requestRecord<WflowModelDetail>({ url: path`/wflow/model/detail/${code}` }))
export const startProcess = (processDefId: string, data: WflowStartRequest) =>
  request({ url: path`/wflow/process/start/${processDefId}`, method: 'post', data, showErrorToast: false })
