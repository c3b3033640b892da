/** The rules of a form. They write into its record, and decide who may see and change its fields. */
import type { FieldPerm, FormRecord, WflowFormItem, WflowFormRule, WflowRuleAction } from './api/wflowForm'
import { isSame, holds } from './conditions.ts'
import { asList } from '../../utils/shapes.ts'

/** The user can't type anything into fields of these types. */
const displayOnly = ['CalcFormula', 'Description', 'OuterForm', 'WebIframe']
export const mustBeFilled = ({ name, perm, props }: WflowFormItem) =>
  perm === 'E' && Boolean(props?.required) && !displayOnly.includes(name)

interface FormState {
  record: FormRecord
  /** The permission of each field, by its id. */
  perms: Record<string, FieldPerm>
}

/**
 * Applies the rules to the state of a form and returns the new state. If the rules change nothing in a part of it, that part stays the same
 * object.
 */
type ApplyRules = (state: FormState) => FormState

/**
 * Applies the simple rules of a form. `first` holds the permissions before any rule has changed them: a field that a rule hides and another
 * shows gets this permission back. If a rule fails, the others still run.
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

/**
 * Adds values to an object. If the object already has them, the same object comes back: it shows that the rules change nothing any more.
 */
const withValues = <Values extends object>(values: Values, more: Partial<Values>): Values =>
  Object.entries(more).every(([key, value]) => isSame(values[key as keyof Values], value)) ? values : { ...values, ...more }
