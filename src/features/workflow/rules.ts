/** The rules of a form. They write into its record, and decide who may see and change its fields. */
import type { FieldPerm, FormRecord, WflowFormItem, WflowFormRule, WflowRuleAction } from './api/wflowForm'
import { isSame, holds } from './conditions.ts'
import { asList } from '../../utils/shapes.ts'

/** The user can type nothing into these fields. */
const displayOnly = ['CalcFormula', 'Description', 'OuterForm', 'WebIframe']
export const mustBeFilled = ({ name, perm, props }: WflowFormItem) =>
  perm === 'E' && Boolean(props?.required) && !displayOnly.includes(name)

interface FormState {
  record: FormRecord
  /** The permission of each field, by its id. */
  perms: Record<string, FieldPerm>
}

/** Returns the state after the rules. A part that they don't change stays the same object. */
type ApplyRules = (state: FormState) => FormState

/**
 * `first` holds the permissions with which the form came: a field that a rule shows again gets its own one back. A rule that fails
 * doesn't stop the others.
 */
export const simpleRules = (rules: WflowFormRule[], first: FormState['perms']): ApplyRules => state =>
  rules.reduce((current, rule) => {
    try {
      const actions = holds(rule.condition, current.record) ? rule.action.with : rule.action.other
      return (actions ?? []).reduce((next, one) => act(next, one, first), current)
    } catch (error) {
      console.warn('a rule was left out', error)
      return current
    }
  }, state)

const permAfter = {
  SHOW: (first?: FieldPerm) => first || 'E',
  HIDE: () => 'H',
  DISABLE: () => 'R',
  ENABLE: () => 'E',
} satisfies Record<string, (first?: FieldPerm) => FieldPerm>

function act({ record, perms }: FormState, { type, targets, value }: WflowRuleAction, first: FormState['perms']): FormState {
  const known = asList<string>(targets).filter(id => Object.hasOwn(perms, id))
  if (type === 'UPDATE') return { perms, record: withValues(record, Object.fromEntries(known.map(id => [id, value ?? null]))) }
  if (!Object.hasOwn(permAfter, type)) return { record, perms }
  return { record, perms: withValues(perms, Object.fromEntries(known.map(id => [id, permAfter[type](first[id])]))) }
}

/** Returns the same object if it already holds these values. That is how the rules come to an end. */
const withValues = <Values extends object>(values: Values, more: Partial<Values>): Values =>
  Object.entries(more).every(([key, value]) => isSame(values[key as keyof Values], value)) ? values : { ...values, ...more }
