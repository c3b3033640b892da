/*
 * Describes repairs and complaints as two values of one shape, so that code for both can take its
 * texts, form fields, list colours and the completing of an answer from the kind it is given. The
 * predicates at the end sort a record by its progress alone, whatever its kind.
 */
import type { NextStep } from '@/components/MeEmpty.vue'
import { feedbackStates, repairMethods, showTypes, type PropertyFeedback } from './api/propertyFeedback'

type Colors = Record<string, string>

type PropertyAnswer = Pick<PropertyFeedback, 'repairMethod' | 'isAssign'>

/** True if a worker visits the home. */
export const isVisit = ({ repairMethod }: PropertyAnswer) => repairMethod === repairMethods.visit

export interface FeedbackListStyle {
  empty: string
  next?: NextStep
  tabs?: boolean
  /**
   * Names the field whose value is looked up in colors. States without an entry there are left to
   * otherColor: a withdrawn repair, for example, has none in either list.
   */
  colorBy: 'approvalStatus' | 'repairProgress'
  colors: Colors
  otherColor: string
}

export interface FeedbackKind {
  showType: string
  /** The name of a dictionary. */
  types: string
  detail: string
  fields: [label: string, field: keyof PropertyFeedback, placeholder: string][]
  pictures: string
  parts: ('description' | 'mediaFile')[]
  complete: <Answer extends PropertyAnswer>(answer: Answer) => Partial<PropertyFeedback>
  cancelQuestion: string
  cancelled: string
  residentList: FeedbackListStyle
  staffList: FeedbackListStyle
}

const { inProgress, finished, withdrawn } = feedbackStates

export const repairs: FeedbackKind = {
  showType: showTypes.repair,
  types: 'repair_type',
  detail: '/pagespropertyServices/repairRequest/detail',
  fields: [
    ['报修小区', 'communityName', '请选择小区'], ['详细地址', 'address', '请输入详细地址'], ['报修类型', 'repairTypeName', '请选择报修类型'],
  ],
  pictures: '报修图片',
  parts: ['mediaFile', 'description'],
  // Keeps the assignee only for a visit with isAssign '1'. Otherwise the copy gets isAssign '0'
  // and a blank assignee, so a worker who was chosen before staff switched to another method
  // doesn't stay in the answer.
  complete: answer =>
    isVisit(answer) && answer.isAssign === '1' ? answer : { ...answer, isAssign: '0', assignUserId: '', assignUserName: '' },
  cancelQuestion: '确定取消报修吗？',
  cancelled: '取消报修成功',
  residentList: {
    empty: '暂无记录', next: ['去报修', '/pagespropertyServices/repairRequest/repairRequest'],
    colorBy: 'approvalStatus', colors: { [feedbackStates.new]: 'orange', [inProgress]: 'blue', [finished]: 'green' }, otherColor: 'red',
  },
  staffList: {
    empty: '暂无报修记录', tabs: true,
    colorBy: 'repairProgress', colors: { [feedbackStates.new]: 'blue', [inProgress]: 'orange', [finished]: 'green' }, otherColor: 'red',
  },
}

export const complaints: FeedbackKind = {
  showType: showTypes.complaint,
  types: 'feedback_type',
  detail: '/pagespropertyServices/feedBack/detail',
  fields: [
    ['反馈小区', 'communityName', '请选择小区'], ['联系方式', 'phone', '请输入联系方式'], ['反馈类型', 'repairTypeName', '请选择反馈类型'],
  ],
  pictures: '反馈图片',
  parts: ['description', 'mediaFile'],
  // Marks the answer as complete whatever isComplete was before; the object passed in stays
  // unchanged.
  complete: answer => ({ ...answer, isComplete: '1' }),
  cancelQuestion: '确定取消反馈吗？',
  cancelled: '取消反馈成功',
  residentList: {
    empty: '暂无反馈记录', next: ['我要反馈', '/pagespropertyServices/feedBack/feedBackRequest'], tabs: true,
    colorBy: 'repairProgress', colors: { [feedbackStates.new]: 'blue', [inProgress]: 'green' }, otherColor: 'red',
  },
  staffList: {
    empty: '暂无反馈记录', tabs: true,
    colorBy: 'repairProgress', colors: { [feedbackStates.new]: 'gray', [inProgress]: 'green' }, otherColor: 'blue',
  },
}

/**
 * Missing or empty progress counts as new, so such a record passes isNew and isOpen but not
 * isFinished.
 */
const hasProgress = (...values: string[]) => ({ repairProgress }: PropertyFeedback) => values.includes(repairProgress || feedbackStates.new)
export const isNew = hasProgress(feedbackStates.new)
export const isOpen = hasProgress(feedbackStates.new, inProgress)
export const isFinished = hasProgress(finished)
export const isWithdrawn = hasProgress(withdrawn)
/**
 * Overlaps with isOpen: a record in progress is both open and answered, while a withdrawn one is
 * neither.
 */
export const isAnswered = hasProgress(inProgress, finished)
