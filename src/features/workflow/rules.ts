/** What the rules of a form make of its record and of who may see and change its fields. */
import type { FieldPerm, FormRecord, WflowFormItem, WflowFormRule, WflowRuleAction } from './api/wflowForm'
import { isSame, holds } from './conditions.ts'
import { asList } from '../../utils/shapes.ts'

/** They take nothing from whoever fills in the form. */
const silent = ['CalcFormula', 'Description', 'OuterForm', 'WebIframe']
export const mustBeFilled = ({ name, perm, props }: WflowFormItem) => perm === 'E' && Boolean(props?.required) && !silent.includes(name)

interface FormState {
  record: FormRecord
  /** Of every field, by id. */
  perms: Record<string, FieldPerm>
}

/** Answers the state as the rules want it; a part that they leave alone is the same object. */
type ApplyRules = (state: FormState) => FormState

/**
 * `first` are the permissions with which the form came: a field that is shown again has its own back. A rule that is set up
 * wrongly leaves the others alone.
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

/** A record that already holds them stays as it is: so rules come to rest. */
const withValues = <Values extends object>(values: Values, more: Partial<Values>): Values =>
  Object.entries(more).every(([key, value]) => isSame(values[key as keyof Values], value)) ? values : { ...values, ...more }
