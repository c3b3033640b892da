/** Forms that the service defines, and the processes that they start. */
import type { WflowOrgEntry } from './organisation'
import { path, request, requestList, requestRecord } from '@/api/request'
import type { WflowProcessNode } from './wflowProcess'
import { readDesign } from '../designed'

/** "E" editable, "R" read-only, "H" hidden. */
export type FieldPerm = 'E' | 'R' | 'H'

/** A field of a form. Its value lies in the form's record under its id. */
export interface WflowFormItem {
  id: string
  /** What kind of field it is; a "SpanLayout" only lays out others. */
  name: string
  title: string
  perm: FieldPerm
  props?: {
    required?: boolean
    /** Of a "SpanLayout". */
    items?: WflowFormItem[]
    /** Of a "TableList". */
    columns?: WflowFormItem[]
    /** What else the kind of field reads. */
    [setting: string]: unknown
  }
}

export type FormRecord = Record<string, unknown>

export interface WflowCondition {
  field: string
  fieldType: string
  compare: string
  /** Compares with `compareVal` itself, otherwise with the field whose id is its first element. */
  fixed: boolean
  compareVal: unknown
}

/** All children must hold, or only one; without any its own condition must. */
export interface WflowConditionGroup {
  logic?: boolean
  children?: WflowConditionGroup[]
  condition?: WflowCondition
}

export interface WflowRuleAction {
  type: 'SHOW' | 'HIDE' | 'DISABLE' | 'ENABLE' | 'UPDATE'
  targets: string[]
  /** What "UPDATE" writes. */
  value?: unknown
}

export interface WflowFormRule {
  condition: WflowConditionGroup
  action: { with?: WflowRuleAction[], other?: WflowRuleAction[] }
}

export interface WflowFormConfig {
  /** "SIMPLE": the list of rules; anything else: the script. */
  ruleType?: string
  rules?: WflowFormRule[]
  ruleJs?: string
}

export interface WflowFormEntry {
  formId: string
  formName?: string
  /** The icon's name and the colour behind it, as JSON text. */
  logo?: string
  /** None until the form's process has been published. */
  processDefId?: string
}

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
  /** Whom the starter chose, by the node that they stand in. */
  processUsers: Record<string, WflowOrgEntry[]>
}

/** The forms that the user may start. */
export const listForms = () => requestList<WflowFormGroup>({ url: '/wflow/model/list/byUser', showErrorToast: false })
export const getFormModel = async (code: string) =>
  readDesign(await requestRecord<WflowModelDetail>({ url: path`/wflow/model/detail/${code}` }))
export const startProcess = (processDefId: string, data: WflowStartRequest) =>
  request({ url: path`/wflow/process/start/${processDefId}`, method: 'post', data, showErrorToast: false })
