/*
 * Applies a form's rules to its values and permissions. `simpleRules` hands the state from rule to
 * rule, so a later condition sees what earlier rules have written. `runAction` carries out one
 * action and returns a state, without changing the one it was given. `withValues` keeps the old
 * object if nothing differs, so a caller can tell by identity that no value changed.
 */
import type { FieldPerm, FormRecord, WflowFormItem, WflowFormRule, WflowRuleAction } from './api/wflowForm'
import { isSame, isConditionTrue } from './conditions.ts'
import { asList } from '../../utils/shapes.ts'

export const fieldPerms = { editable: 'E', readOnly: 'R', hidden: 'H' } as const

const displayOnly = ['CalcFormula', 'Description', 'OuterForm', 'WebIframe']
/**
 * A required field that is read-only or hidden needn't be filled.
 */
export const mustBeFilled = ({ name, perm, props }: WflowFormItem) =>
  perm === fieldPerms.editable && Boolean(props?.required) && !displayOnly.includes(name)

interface FormState {
  record: FormRecord
  perms: Record<string, FieldPerm>
}

type ApplyRules = (state: FormState) => FormState

/** `firstPerms` has the permissions that hidden fields get back when a rule shows them. */
export const simpleRules = (rules: WflowFormRule[], firstPerms: FormState['perms']): ApplyRules => state =>
  rules.reduce((current, rule) => {
    // If a rule throws, `current` goes on to the next rule, so the actions it had already run are
    // dropped too.
    try {
      const actions = isConditionTrue(rule.condition, current.record) ? rule.action.with : rule.action.other
      return (actions ?? []).reduce((next, action) => runAction(next, action, firstPerms), current)
    } catch (error) {
      console.warn('a rule was left out', error)
      return current
    }
  }, state)

/**
 * SHOW makes a field editable if it has no first permission; the other three ignore that argument.
 */
const permAfter = {
  SHOW: (firstPerm?: FieldPerm) => firstPerm || fieldPerms.editable,
  HIDE: () => fieldPerms.hidden,
  DISABLE: () => fieldPerms.readOnly,
  ENABLE: () => fieldPerms.editable,
} satisfies Record<string, (firstPerm?: FieldPerm) => FieldPerm>

function runAction(
  { record, perms }: FormState, { type, targets, value }: WflowRuleAction, firstPerms: FormState['perms'],
): FormState {
  // Targets without an entry in `perms` are dropped, for UPDATE as well, so a rule can't add
  // unknown fields to the record.
  const fieldIds = asList<string>(targets).filter(id => Object.hasOwn(perms, id))
  if (type === 'UPDATE') return { perms, record: withValues(record, Object.fromEntries(fieldIds.map(id => [id, value ?? null]))) }
  // The own-key check turns an unknown type, even "constructor", into an action that does nothing.
  if (!Object.hasOwn(permAfter, type)) return { record, perms }
  return { record, perms: withValues(perms, Object.fromEntries(fieldIds.map(id => [id, permAfter[type](firstPerms[id])]))) }
}

const withValues = <Values extends object>(values: Values, more: Partial<Values>): Values =>
  Object.entries(more).every(([key, value]) => isSame(values[key as keyof Values], value)) ? values : { ...values, ...more }
